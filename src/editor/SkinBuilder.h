#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Command.h"
#include "core/IDisconnect.h"
#include "core/NamedAttributes.h"
#include "editor/EditorFrame.h"
#include "editor/Forward.h"

namespace Nexel::Runtime {
class INamedObjectsFactory;
}

namespace Nexel::Audio::Plugin {

/// Turns a skin file into a running skin, with those objects of the instance and the editor that it refers to.
class CSkinBuilder {
public:
    using CExpose = std::function<void(AppEngine::ISkinModel& model, const AppEngine::ISkinModelExposure& usedNames)>;

    /// `exposeEditor` adds the editor's own actions and values.
    CSkinBuilder(SEditorFrame& frame, CExpose exposeEditor);
    ~CSkinBuilder();

    // After the frame has got its connections, and before it loses them; both without a skin.
    void Connect();
    void Disconnect();

    void SetSkinConstant(const char* name, const char* value) { m_skinConstants.SetAttribute(name, value); }
    void SetHostedMode(bool hosted) { m_hosted = hosted; }
    /// Fires on the editor's thread. Null when the instance has no MIDI.
    const IConstMIDICCMessage* GetLastMIDIMessage() const;

    // No command of the present skin may be running.
    bool BuildSkin(const Core::CCharString& path);
    void RemoveSkin();

private:
    void ExposeControlSetups(const AppEngine::ISkinModelExposure& usedNames);
    /// Lets skins load plug-ins of other makers.
    void RegisterPluginLoader();
    /// Something that is saved and that others change, such as a MIDI binding.
    void NotifyModelChanged();
    void ClearInputFollowDefaults();
    void ClearOutputFollowDefaults();

    SEditorFrame& m_frame;
    const CExpose m_exposeEditor;
    Containers::CNamedAttributes m_skinConstants;
    bool m_hosted = false;
    Core::TCommand<CSkinBuilder> m_modelChangeRelay{this, &CSkinBuilder::NotifyModelChanged};
    Core::TCommand<CSkinBuilder> m_inputDefaultsOff{this, &CSkinBuilder::ClearInputFollowDefaults};
    Core::TCommand<CSkinBuilder> m_outputDefaultsOff{this, &CSkinBuilder::ClearOutputFollowDefaults};
    /// Where plug-ins that the skin loads find what the user prefers; null without a model.
    std::unique_ptr<Runtime::INamedObjectsFactory> m_hostedPreferences;
    std::unique_ptr<CConstMIDICCMessageTimerProxy> m_lastMIDIMessage;
    /// Made for the present skin, with what each of them has open.
    std::vector<std::unique_ptr<DataModel::Objects::IConstAction>> m_controlSetups;
    std::vector<Core::IDisconnect*> m_openSetups;
};

}
