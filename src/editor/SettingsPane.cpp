#include "editor/SettingsPane.h"

#include <algorithm>

#include "datamodel/CaptureValueWrapper.h"
#include "SkinEngine/widgets/SystemControls.h"

namespace Nexel::Audio::Plugin {

namespace {

constexpr int kScrollBarWidth = 16;

}

CSettingsPane::CSettingsPane(Core::TIValue<bool>* useGlobal) : CWidgetEventsTarget(m_nativeEventsHandler), m_useGlobal(useGlobal) {
    // The tabs put it where it belongs.
    SetShouldNotMoveWhileResize(true);
    if (!useGlobal)
        return;
    auto param = std::make_unique<DataModel::TCaptureValueWrapper<double>>(
        useGlobal, &Core::TIConstValue<bool>::GetValue, &Core::TIValue<bool>::SetValue, &useGlobal->GetValueChangedEvent());
    param->GetWritableInfo() = DataModel::Objects::CParamInfo(0, 0, 1, 0, "", "", "");
    m_useGlobalParam = std::move(param);
    useGlobal->GetValueChangedEvent().AddListener(m_onUseGlobal);
}

CSettingsPane::~CSettingsPane() {
    if (m_useGlobal)
        m_useGlobal->GetValueChangedEvent().RemoveListener(&m_onUseGlobal);
}

bool CSettingsPane::OnCreate(const GUI::IEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event))
        return false;
    m_sheet.Create(static_cast<GUI::IWidget&>(*this));
    SetContent(&m_sheet, false);
    {
        Layout::CGroupLayoutCell column(0, 0, 15, 12, 5, Layout::CGroupLayoutCell::Vertical);
        CreateControls(column);
        m_sheet.LayOut(column);
        m_contentSize = m_sheet.GetSize();
    }
    FillWithSheet();
    SetHasVerticalScroller(true);
    SetHasHorizontalScroller(true);
    return true;
}

void CSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    ClearSheet();
}

void CSettingsPane::OnSize(const GUI::ISizeEvent& event) {
    CWidgetEventsTarget::OnSize(event);
    FillWithSheet();
}

void CSettingsPane::FillWithSheet() {
    Core::C2DSize size = GetSize();
    // A bar for one direction must not be the reason for another one.
    if (m_contentSize.height > size.height)
        size.width -= kScrollBarWidth;
    if (m_contentSize.width > size.width)
        size.height -= kScrollBarWidth;
    m_sheet.SetSize({std::max(size.width, m_contentSize.width), std::max(size.height, m_contentSize.height)});
}

void CSettingsPane::Close() {
    SetContent(nullptr, false);
    ClearSheet();
}

void CSettingsPane::ClearSheet() {
    m_boundControls.clear();
    m_sheet.Clear();
    ReleaseSources();
}

void CSettingsPane::AddUseGlobalBox(const char* label, Layout::IGroupLayoutCell& column) {
    if (!m_useGlobal)
        return;
    Layout::CGroupLayoutCell& row = AddGroup(column, Layout::CGroupLayoutCell::Horizontal, 5, AlignedTo(Layout::EHAlign::Left));
    auto& box = m_sheet.AddControl<DataModel::GUIWidgets::CGUISysParamCheckBox>(*m_useGlobalParam);
    box.Invalidate();
    AddToCell(row, box);
    m_sheet.AddLabel(label, *CreateDialogFont(false), row);
}

void CSettingsPane::BindEnabledToGlobal(Core::IEnable& control) {
    if (!m_useGlobal)
        return;
    m_boundControls.push_back(&control);
    control.SetEnabled(!m_useGlobal->GetValue());
}

void CSettingsPane::UpdateEnabled() {
    for (Core::IEnable* control : m_boundControls)
        control->SetEnabled(!m_useGlobal->GetValue());
}

}
