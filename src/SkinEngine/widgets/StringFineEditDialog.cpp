#include "SkinEngine/widgets/StringFineEditDialog.h"

#include "gui/layout/WidgetLayoutCell.h"

namespace Nexel::DataModel::GUIWidgets {

using Layout::CGroupLayoutCell;

CGUISysStringFineEditDialog::CGUISysStringFineEditDialog(ICaptureString& string)
    : CWidgetEventsTarget(m_nativeEventsHandler), m_string(string) {
    m_box.GetReturnEventProvider().AddListener(m_onReturn);
    SetCloseOnEscape(true);
}

CGUISysStringFineEditDialog::~CGUISysStringFineEditDialog() {
    DestroySystemObject();
}

bool CGUISysStringFineEditDialog::OnCreate(const GUI::IEvent&) {
    GUI::IWidget* content = GetContentWidget();
    if (!content)
        return false;
    m_typed.SetValue(m_string.GetValue());
    if (!m_box.Create(*content))
        return false;
    GUI::CWidgetLayoutCell root(*content, 10, 10, 0, CGroupLayoutCell::Vertical);
    GUI::CWidgetLayoutCell box(m_box, 0, 0, 0, CGroupLayoutCell::Vertical);
    root.AddCell(&box, {}, false);
    root.SetAutoSize(true);
    root.Place({});
    m_box.SetFocus(true);
    m_box.SelectText();
    return true;
}

void CGUISysStringFineEditDialog::Accept() {
    m_string.BeginCapture();
    m_string.SetValue(m_typed.GetValue());
    m_string.EndCapture();
    DestroySystemObject();
}

}
