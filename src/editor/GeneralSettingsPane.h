#pragma once

#include "core/IValue.h"
#include "datamodel/ICaptureValue.h"
#include "editor/SettingsPane.h"

namespace Nexel::Audio::Plugin {

struct SGeneralSettings {
    DataModel::TICaptureValue<const char*>& skinFile;
    /// Not for the settings of all presets. While it is on, there is no skin to choose.
    Core::TIValue<bool>* useGlobalSkin = nullptr;
    /// In Hz. Not for the settings of one preset.
    Core::TIValue<double>* outputRefreshRate = nullptr;
};

/// The page for the skin, and for how often the editor is told of new outputs.
class CGeneralSettingsPane : public CSettingsPane {
public:
    /// The objects must outlive it.
    explicit CGeneralSettingsPane(const SGeneralSettings& settings);
    ~CGeneralSettingsPane() override;

private:
    void CreateControls(Layout::CGroupLayoutCell& column) override;
    void BrowseSkinFile();

    SGeneralSettings m_settings;
    /// None without a rate.
    std::unique_ptr<DataModel::ICaptureParam> m_refreshRate;
    Core::TCommand<CGeneralSettingsPane> m_onBrowse{this, &CGeneralSettingsPane::BrowseSkinFile};
};

}
