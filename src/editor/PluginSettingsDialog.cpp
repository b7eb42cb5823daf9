#include "editor/PluginSettingsDialog.h"

#include "core/IDataStream.h"

namespace Nexel::Audio::Plugin {

using Layout::CGroupLayoutCell;

namespace {

constexpr Core::C2DSize kTabsSize{700, 540};
constexpr Core::C2DSize kPaneSize{685, 510};

}

CPluginSettingsDialog::CPluginSettingsDialog(const SPluginSettings& settings)
    : CWidgetEventsTarget(m_nativeEventsHandler),
      m_generalPane(settings.general),
      m_inputPane(settings.inputs, EMIDIDirection::Input),
      m_outputPane(settings.outputs, EMIDIDirection::Output),
      m_hasInputs(settings.inputs.settings.GetCount() > 0),
      m_hasOutputs(settings.outputs.settings.GetCount() > 0) {
    m_okButton.GetClickEventProvider().AddListener(m_onOk);
    m_cancelButton.GetClickEventProvider().AddListener(m_onCancel);
    SetCloseOnEscape(true);
}

CPluginSettingsDialog::~CPluginSettingsDialog() {
    DestroySystemObject();
}

bool CPluginSettingsDialog::RunModal() {
    m_accepted = false;
    CWindow::RunModal();
    return m_accepted;
}

bool CPluginSettingsDialog::OnCreate(const GUI::IEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event) || !m_sheet.Create(static_cast<GUI::IWindow&>(*this)))
        return false;
    GUI::IWidget& sheet = m_sheet;
    m_tabs.Create(sheet);
    const auto addPage = [&](CSettingsPane& pane, const char* label) {
        pane.SetSize(kPaneSize);
        m_tabs.AddTab(pane, label);
    };
    addPage(m_generalPane, "General");
    if (m_hasInputs)
        addPage(m_inputPane, "Control Input");
    if (m_hasOutputs)
        addPage(m_outputPane, "Control Output");
    m_tabs.SetSize(kTabsSize);
    m_okButton.Create(sheet);
    m_okButton.SetText("Ok");
    m_cancelButton.Create(sheet);
    m_cancelButton.SetText("Cancel");

    CGroupLayoutCell root(0, 0, 4, 4, 4, CGroupLayoutCell::Vertical);
    AddToCell(root, m_tabs);
    CGroupLayoutCell& buttons = AddGroup(root, CGroupLayoutCell::Horizontal, 5, AlignedTo(Layout::EHAlign::Right));
    buttons.SetHMargin(2);
    buttons.SetVMargin(2);
    AddToCell(buttons, m_okButton);
    AddToCell(buttons, m_cancelButton);
    m_sheet.LayOut(root);
    return true;
}

void CPluginSettingsDialog::OnDestroy(const GUI::IEvent& event) {
    m_tabs.RemoveAllTabs();
    CWidgetEventsTarget::OnDestroy(event);
}

void CPluginSettingsDialog::OnOk() {
    // A text that is still being typed counts, too.
    m_okButton.SetFocus(true);
    m_accepted = true;
    DestroySystemObject();
}

bool CPluginSettingsDialog::Serialize(Serialization::IWriteDataStream& stream) const {
    stream.WriteInt("v", 0);
    stream.WriteInt("tab", m_tabs.GetSelectedTab());
    return true;
}

bool CPluginSettingsDialog::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 0, tab = 0;
    if (stream.ReadInt("v", version) && stream.ReadInt("tab", tab))
        m_tabs.SelectTab(tab);
    return true;
}

}
