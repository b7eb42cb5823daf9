#include "editor/GeneralSettingsPane.h"

#include <memory>

#include "core/FilePath.h"
#include "datamodel/CaptureValueWrapper.h"
#include "gui/osx/Button.h"
#include "gui/osx/FileDialog.h"
#include "gui/osx/TextEditBoxBase.h"
#include "SkinEngine/widgets/SystemControls.h"

namespace Nexel::Audio::Plugin {

using Layout::CGroupLayoutCell;

CGeneralSettingsPane::CGeneralSettingsPane(const SGeneralSettings& settings)
    : CSettingsPane(settings.useGlobalSkin), m_settings(settings) {
    Core::TIValue<double>* rate = settings.outputRefreshRate;
    if (!rate)
        return;
    auto param = std::make_unique<DataModel::TCaptureValueWrapper<double>>(rate, &Core::TIConstValue<double>::GetValue,
                                                                           &Core::TIValue<double>::SetValue);
    param->GetWritableInfo() = DataModel::Objects::CParamInfo(2, 1, 500, 20, "", "", "");
    m_refreshRate = std::move(param);
}

CGeneralSettingsPane::~CGeneralSettingsPane() {
    Close();
}

void CGeneralSettingsPane::CreateControls(CGroupLayoutCell& column) {
    const auto left = AlignedTo(Layout::EHAlign::Left);
    const std::unique_ptr<Graphics::IFont> font = CreateDialogFont(false);

    AddUseGlobalBox("Use global skin", column);
    AddGroup(column, CGroupLayoutCell::Vertical, 0);
    m_sheet.AddLabel("Skin file path:", *font, column, left);

    CGroupLayoutCell& pathRow = AddGroup(column, CGroupLayoutCell::Horizontal, 10, left);
    auto& path = m_sheet.AddControl<GUI::Widgets::CTextEditBoxBase>(m_settings.skinFile);
    path.SetSize({450, 20});
    AddToCell(pathRow, path);
    BindEnabledToGlobal(path);
    auto& browse = m_sheet.AddControl<GUI::Widgets::CButton>();
    browse.SetText("Browse...");
    browse.GetClickEventProvider().AddListener(m_onBrowse);
    AddToCell(pathRow, browse);
    BindEnabledToGlobal(browse);

    if (!m_refreshRate)
        return;
    AddGroup(column, CGroupLayoutCell::Vertical, 0);
    CGroupLayoutCell& rateRow = AddGroup(column, CGroupLayoutCell::Horizontal, 5, left);
    m_sheet.AddLabel("Output data refresh rate:", *font, rateRow);
    auto& rate = m_sheet.AddControl<DataModel::GUIWidgets::CGUISysParamTextEditBox>(*m_refreshRate);
    rate.GetViewer().GetConverter().SetValueFormat("%.0f");
    rate.GetViewer().GetConverter().SetContent("{value}");
    rate.SetSize({40, 20});
    AddToCell(rateRow, rate);
    m_sheet.AddLabel("Hz", *font, rateRow);
}

void CGeneralSettingsPane::BrowseSkinFile() {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetFilter("Skin Files (*.xml)", "*.xml");
    const char* current = m_settings.skinFile.GetValue();
    if (current && System::CFilePath::Exists(current))
        dialog.SetInitialFileName(current);
    char* chosen = nullptr;
    const bool confirmed = dialog.Show(this, chosen) && chosen;
    const std::unique_ptr<char[]> path(chosen);
    if (confirmed)
        m_settings.skinFile.SetValue(path.get());
}

}
