#pragma once

#include <memory>
#include <vector>

#include "audio/IMIDICCMessage.h"
#include "core/IVector.h"
#include "datamodel/ICaptureObject.h"
#include "editor/MIDICCColumns.h"
#include "editor/SettingsPane.h"

namespace Nexel::Audio::Plugin {

struct SMIDICCSettings {
    /// Setting i belongs to parameter i.
    const Containers::IConstVector<DataModel::IConstCaptureParam>& params;
    Containers::IVector<IMIDICCSetting>& settings;
    /// What the user moved last: the source for learning a binding. It fires on the dialog's thread.
    const IConstMIDICCMessage& lastMessage;
    /// Whether the plug-in's default bindings count in place of these; null when these are the default ones.
    Core::TIValue<bool>* useDefaults = nullptr;
};

/// The page with the MIDI bindings of all parameters, one row for each, below a row that sets them all at once.
class CMIDICCSettingsPane : public CSettingsPane {
public:
    /// The objects must outlive it.
    CMIDICCSettingsPane(const SMIDICCSettings& settings, EMIDIDirection direction);
    ~CMIDICCSettingsPane() override;

private:
    class CRow;
    struct SAllParameters;

    void CreateControls(Layout::CGroupLayoutCell& column) override;
    void ReleaseSources() override;
    /// Only one row learns at a time.
    void OnLearnChanged(const CRow& changed);

    SMIDICCSettings m_settings;
    EMIDIDirection m_direction;
    std::vector<std::unique_ptr<CRow>> m_rows;
    std::unique_ptr<SAllParameters> m_allParameters;
};

}
