#include "gui/DropDownDialog.h"

#include <algorithm>

#include "graphics/TextDrawer.h"
#include "gui/layout/WidgetLayoutCell.h"

namespace Nexel::GUI::Dialogs {

using Layout::CGroupLayoutCell;
using Layout::CLayoutOptions;

namespace {

/// Border and arrow.
constexpr int kListDecorationWidth = 40;

}

CDropDownDialog::CDropDownDialog() : CWidgetEventsTarget(m_nativeEventsHandler) {
    m_defaultButtonManager.AddButton(&m_okButton);
    m_defaultButtonManager.AddButton(&m_cancelButton);
    m_okButton.GetClickEventProvider().AddListener(m_onOk);
    m_cancelButton.GetClickEventProvider().AddListener(m_onCancel);
    SetCloseOnEscape(true);
}

CDropDownDialog::~CDropDownDialog() {
    m_defaultButtonManager.Clear();
}

void CDropDownDialog::SetMessage(const char* text) {
    m_message.GetText().SetValue(text);
}

void CDropDownDialog::AddItem(const char* text) {
    m_items.emplace_back(text ? text : "");
}

bool CDropDownDialog::DoModal(int& index) {
    m_accepted = false;
    m_selected = -1;
    RunModal();
    index = m_selected;
    return m_accepted;
}

void CDropDownDialog::Close(bool accepted) {
    m_accepted = accepted;
    m_selected = m_list.GetSelectedItem();
    DestroySystemObject();
}

bool CDropDownDialog::OnCreate(const IEvent&) {
    IWidget* content = GetContentWidget();
    if (!content)
        return false;
    m_list.Create(*content);
    for (const std::string& item : m_items)
        m_list.AddItem(item.c_str());
    m_list.SelectItem(0);
    m_okButton.Create(*content);
    m_cancelButton.Create(*content);
    m_messageAdapter.Create(*content);
    m_defaultButtonManager.SetDefaultButton(&m_okButton);
    m_okButton.SetText("Ok");
    m_cancelButton.SetText("Cancel");
    LayOut(*content);
    CenterWindow(*this);
    m_list.SetFocus(true);
    return true;
}

void CDropDownDialog::LayOut(IWidget& content) {
    CWidgetLayoutCell root(content, 20, 10, 5, CGroupLayoutCell::Vertical);
    CWidgetLayoutCell message(m_messageAdapter, 0, 0, 0, CGroupLayoutCell::Vertical);
    CWidgetLayoutCell list(m_list, 0, 0, 0, CGroupLayoutCell::Vertical);
    CGroupLayoutCell gap(0, 0, 0, 0, 0, CGroupLayoutCell::Vertical);
    CGroupLayoutCell buttons(0, 0, 0, 0, 10, CGroupLayoutCell::Horizontal);
    CWidgetLayoutCell ok(m_okButton, 0, 0, 0, CGroupLayoutCell::Vertical);
    CWidgetLayoutCell cancel(m_cancelButton, 0, 0, 0, CGroupLayoutCell::Vertical);

    // The list is as wide as the dialog, which must be wide enough for the longest text.
    int longest = 0;
    for (const std::string& item : m_items)
        longest = std::max(longest, Graphics::MeasureTextSize(item.c_str(), &m_message.GetGraphics().GetFont()).width);
    list.SetMinimumSize({longest + kListDecorationWidth, -1});
    CLayoutOptions fullWidth;
    fullWidth.SetWidth(1.0f);
    CLayoutOptions atTheRight;
    atTheRight.SetHAlign(Layout::EHAlign::Right);
    root.AddCell(&message, {}, false);
    root.AddCell(&list, fullWidth, false);
    root.AddCell(&gap, {}, false);
    root.AddCell(&buttons, atTheRight, false);
    buttons.AddCell(&ok, {}, false);
    buttons.AddCell(&cancel, {}, false);
    root.SetAutoSize(true);
    root.Place({});
}

}
