#pragma once

#include "core/CallbackHelper.h"
#include "core/Holder.h"
#include "datamodel/ParamTextViewer.h"
#include "datamodel/ParamViewer.h"
#include "datamodel/StringViewer.h"
#include "gui/osx/CheckBoxBase.h"
#include "gui/osx/DropDownListWidgetBase.h"
#include "gui/osx/TextEditBoxBase.h"
#include "gui/osx/TooltipBase.h"

// The controls of the platform, tied to the model. `GetViewer` is what ties them: connect it to choose what is shown; its gesture is
// that of the user.

namespace Nexel::DataModel::GUIWidgets {

/// Ticked while the value is above 0.5; sets 1 or 0.
class CGUISysParamCheckBox : public GUI::Widgets::CCheckBoxBase, private GUI::IButtonEventsHandler {
public:
    explicit CGUISysParamCheckBox(ICaptureParam& param) : m_control(param) {}

    Controls::CParamControl& GetViewer() { return m_control; }
    GUI::IButtonEventsHandler& GetEventsHandler() override { return *this; }

    /// Also brings the tick up to date.
    void Invalidate() override;

private:
    void OnClick() override;

    Controls::CParamControl m_control;
    Core::TCommand<CGUISysParamCheckBox> m_onPosition{this, &CGUISysParamCheckBox::Invalidate};
    CoreUtilities::CCallbackHelper m_positionListener{m_control.GetPositionChangeEvent(), &m_onPosition};
};

/// Items stand for positions that lie evenly between the first and the last one. After adding them comes `Refresh`.
class CGUISysParamDropDownList : public GUI::Widgets::CDropDownListWidgetBase, private GUI::IDropDownListEventsHandler {
public:
    explicit CGUISysParamDropDownList(ICaptureParam& param) : m_control(param) {}

    Controls::CParamControl& GetViewer() { return m_control; }
    GUI::IDropDownListEventsHandler& GetEventsHandler() override { return *this; }

    /// Shows the item of the parameter's value.
    void Refresh();

private:
    void OnBeginSelect() override { m_control.BeginCapture(); }
    void OnSelect(int index) override;
    void OnEndSelect() override { m_control.EndCapture(); }

    Controls::CParamControl m_control;
    Core::TCommand<CGUISysParamDropDownList> m_onPosition{this, &CGUISysParamDropDownList::Refresh};
    CoreUtilities::CCallbackHelper m_positionListener{m_control.GetPositionChangeEvent(), &m_onPosition};
};

/// A text box over a text of the model. What is typed counts when editing ends, unless told otherwise.
template <class TControl>
class TSysTextEditBox : private Core::THolder<TControl>, public GUI::Widgets::CTextEditBoxBase {
public:
    template <class TSource>
    explicit TSysTextEditBox(TSource& source) : Core::THolder<TControl>(source), CTextEditBoxBase(this->GetHeld()) {
        SetChangeOnType(false);
    }

    TControl& GetViewer() { return this->GetHeld(); }
};

/// The viewer's converter says how the value is written and read.
using CGUISysParamTextEditBox = TSysTextEditBox<Controls::CParamTextControl>;
using CGUISysStringEditBox = TSysTextEditBox<Controls::CStringControl>;

/// A tip with a text of the model.
template <class TViewer>
class TSysTooltip : private Core::THolder<TViewer>, public GUI::Widgets::CTooltipBase {
public:
    template <class TSource>
    explicit TSysTooltip(TSource& source, bool balloon = false)
        : Core::THolder<TViewer>(source), CTooltipBase(this->GetHeld(), balloon) {}

    TViewer& GetViewer() { return this->GetHeld(); }
};

using CGUISysParamTooltip = TSysTooltip<Controls::CParamTextViewer>;
using CGUISysStringTooltip = TSysTooltip<Controls::CStringViewer>;

}
