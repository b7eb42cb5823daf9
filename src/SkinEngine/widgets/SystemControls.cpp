#include "SkinEngine/widgets/SystemControls.h"

#include <algorithm>

namespace Nexel::DataModel::GUIWidgets {

void CGUISysParamCheckBox::Invalidate() {
    CCheckBoxBase::Invalidate();
    const bool checked = m_control.GetParam().GetValue() > 0.5;
    if (checked != IsChecked())
        SetChecked(checked);
}

void CGUISysParamCheckBox::OnClick() {
    const bool checked = IsChecked();
    m_control.BeginCapture();
    if (m_control.IsEnabled())
        m_control.GetParam().SetValue(checked ? 1.0 : 0.0);
    m_control.EndCapture();
    Invalidate();
}

void CGUISysParamDropDownList::Refresh() {
    if (const int count = GetItemCount(); count > 0)
        SelectItem(static_cast<int>(m_control.GetPosition() * (count - 1) + 0.5));
}

void CGUISysParamDropDownList::OnSelect(int index) {
    m_control.SetPosition(double(index) / std::max(GetItemCount() - 1, 1));
}

}
