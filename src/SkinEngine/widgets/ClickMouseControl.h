#pragma once

#include <functional>

#include "core/Geometry.h"
#include "graphics/PushableWidgetState.h"
#include "gui/MouseTarget.h"

namespace Nexel::DataModel::GUIWidgets {

/// Clicks of a button: it is pushed while the mouse holds it, and works when it is let go over the button. Each click of a double
/// click counts.
class CClickMouseControl : public GUI::CMouseTarget {
public:
    /// What a click does. It may delete the widget.
    using Action = std::function<void(const GUI::IMouseEvent&)>;

    CClickMouseControl(const GUI::ILightWidget& widget, CPushableWidgetState& state, Action action);
    ~CClickMouseControl() override;

    /// True: the click counts as soon as the mouse goes down.
    void SetExecuteOnMouseDown(bool onMouseDown) { m_onMouseDown = onMouseDown; }

    /// Lets the button go. For actions that keep the release to themselves, as menus do.
    void Release();

    /// What the button looks like while the mouse doesn't hold it. False at first.
    void SetStaysPushed(bool stays);

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnMouseEnter(const GUI::IMouseEvent& event) override;
    void OnMouseMove(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;

private:
    bool IsInside(const GUI::IMouseEvent& event) const;

    const GUI::ILightWidget& m_widget;
    CPushableWidgetState& m_state;
    Action m_action;
    bool m_onMouseDown = false;
    bool m_staysPushed = false;
    bool m_held = false;
};

}
