#pragma once

#include <functional>

#include "core/Life.h"
#include "datamodel/ParamViewer.h"
#include "graphics/PushableWidgetState.h"
#include "gui/KeyboardTarget.h"
#include "gui/MouseTarget.h"

namespace Nexel::DataModel::GUIWidgets {

/// The modifier that turns a click into a reset, as skins give it.
enum EResetModifierKey { kNoResetKey = 0, kResetWithControl = 2 };

bool IsResetKeyDown(int resetModifierKey, const GUI::IMouseEvent& event);

/// Moves parameters with the mouse and the keyboard:
/// - Dragging moves them, up and to the right for more, from where they are: a press by itself changes nothing.
/// - The wheel and the keys make steps: arrows small ones, page keys large ones.
/// - Shift makes all of that finer by the control's fine ratio.
/// - A double click, or a click with the reset modifier, brings back the default.
/// The widget is pushed while it is dragged. Other keys are left to the host.
class CParamMouseControl : public GUI::CMouseTarget, public GUI::CKeyboardTarget {
public:
    ~CParamMouseControl() override;
    CParamMouseControl(const CParamMouseControl&) = delete;
    CParamMouseControl& operator=(const CParamMouseControl&) = delete;

    /// See EResetModifierKey.
    void SetResetModifierKey(int key) { m_resetModifierKey = key; }
    /// Replaces what a double click does.
    void SetDoubleClick(std::function<void()> action) { m_onDoubleClick = std::move(action); }

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnMouseEnter(const GUI::IMouseEvent& event) override;
    void OnMouseMove(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override;

    void OnKeyDown(const GUI::IKeyEvent& event) override;
    bool AcceptsKey(const GUI::IKeyEvent& event) override;
    void OnFocusOut(const GUI::IEvent& event) override;

protected:
    /// One parameter and how far the mouse travels over its whole range.
    struct SAxis {
        Controls::CParamControl* control;
        /// For a pixel range that isn't set.
        std::function<int()> getNaturalRange;
        int pixelRange = -1;
        /// Where the drag has led, between the positions that the parameter can take.
        double position = 0.0;

        int GetPixelRange() const;
    };

    explicit CParamMouseControl(CPushableWidgetState& state) : m_state(state) {}

    // Which axis follows which movement; any may be none, and one may follow several.

    SAxis* m_horizontal = nullptr;
    SAxis* m_vertical = nullptr;
    /// The wheel and the page keys.
    SAxis* m_wheel = nullptr;

private:
    /// Calls `use` for each axis once, until it answers false.
    template <class Use>
    void ForEachAxis(Use use);
    bool IsDragging() const;
    void EndDrag();
    void Reset();
    /// `steps`: positions, or pixels on a continuous axis.
    void Step(SAxis& axis, double steps, bool fine);
    SAxis* FindKeyAxis(GUI::EKey key, double& steps) const;

    CPushableWidgetState& m_state;
    int m_resetModifierKey = kNoResetKey;
    std::function<void()> m_onDoubleClick;
    Core::C2DPoint m_last;
    Core::CLife m_life;
};

/// For one parameter. 200 pixels cover the range, unless the widget has a length of its own.
class CParamKnobMouseControl : public CParamMouseControl {
public:
    CParamKnobMouseControl(Controls::CParamControl& control, CPushableWidgetState& state, std::function<int()> getNaturalRange = {});

    /// Whether it follows the mouse to the right, or up.
    void SetHorizontal(bool horizontal);
    /// -1: its own.
    void SetPixelRange(int pixels) { m_axis.pixelRange = pixels; }
    int GetPixelRange() const { return m_axis.GetPixelRange(); }

private:
    SAxis m_axis;
};

/// For the parameters of a pad: x and y follow the mouse and the arrow keys, z the wheel and the page keys.
class CScratchPadMouseControl : public CParamMouseControl {
public:
    using GetRange = std::function<int()>;

    CScratchPadMouseControl(Controls::CParamControl& x, Controls::CParamControl& y, Controls::CParamControl& z,
                            CPushableWidgetState& state, GetRange getWidth, GetRange getHeight);

    void SetZInput(bool on) { m_wheel = on ? &m_axes[2] : nullptr; }
    /// `axis`: 0 for x, 1 for y, 2 for z. -1 pixels: the pad's own range.
    void SetPixelRange(int axis, int pixels) { m_axes[axis].pixelRange = pixels; }
    int GetPixelRange(int axis) const { return m_axes[axis].GetPixelRange(); }

private:
    SAxis m_axes[3];
};

}
