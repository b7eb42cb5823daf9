#pragma once

#include <array>

#include "graphics/2DEmptyGraphics.h"
#include "graphics/2DRectangleGraphics.h"
#include "graphics/PushableImageWidgetGraphics.h"
#include "SkinEngine/widgets/ParamMouseControl.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// The parameters of a pad, one for each axis. Enabled as long as one of them is.
template <std::size_t Count>
class TParamControls : public virtual Core::IConstEnable {
public:
    template <class... Params>
    explicit TParamControls(Params&... params) : m_controls{Controls::CParamControl(params)...} {
        static_assert(sizeof...(Params) == Count);
        for (const Controls::CParamControl& control : m_controls)
            control.GetEnableChangeEvent().AddListener(m_onEnable);
    }

    Controls::CParamControl& operator[](std::size_t axis) { return m_controls[axis]; }
    const Controls::CParamControl& operator[](std::size_t axis) const { return m_controls[axis]; }

    bool IsEnabled() const override {
        for (const Controls::CParamControl& control : m_controls)
            if (control.IsEnabled())
                return true;
        return false;
    }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableEvent; }

private:
    std::array<Controls::CParamControl, Count> m_controls;
    mutable Core::CEventProvider m_enableEvent;
    Core::TConstCommand<Core::CEventProvider> m_onEnable{&m_enableEvent, &Core::CEventProvider::Notify};
};

/// An area in which the mouse drags up to three parameters. `GetViewer()[0]` to `[2]` are x, y and z. See CScratchPadMouseControl.
class CParamPad : public TStateWidget<TParamControls<3>> {
public:
    void SetResetModifierKey(int key) { m_mouseControl.SetResetModifierKey(key); }
    /// On at first.
    void SetZInput(bool on) { m_mouseControl.SetZInput(on); }
    /// As in CScratchPadMouseControl.
    void SetPixelRange(int axis, int pixels) { m_mouseControl.SetPixelRange(axis, pixels); }
    int GetPixelRange(int axis) const { return m_mouseControl.GetPixelRange(axis); }

protected:
    CParamPad(ICaptureParam& x, ICaptureParam& y, ICaptureParam& z);

    GUI::IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }
    GUI::IKeyboardTarget* GetKeyboardDelegate() override { return &m_mouseControl; }

    /// How far the mouse travels over the ranges of x and y, unless told otherwise.
    virtual Core::C2DSize GetTravel() { return GetSize(); }

private:
    CScratchPadMouseControl m_mouseControl;
};

using CParamScratchPad = TDrawnWidget<CParamPad, Graphics::C2DEmptyGraphics>;

/// A thumb whose place shows two parameters.
class CParamJoystickGraphics : public Graphics::C2DGraphicsBase {
public:
    CParamJoystickGraphics(const TParamControls<3>& controls, const CPushableWidgetState& state);

    void SetThumbImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask);
    void SetThumbAlphaImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                            const Graphics::ISharedBitmap* mask, std::uint8_t alpha);
    /// Between the thumb at the end of its way and the edge.
    void SetThumbMargins(const Core::C2DSize& margins) { Change(m_margins, margins); }
    const Core::C2DSize& GetThumbMargins() const { return m_margins; }
    Core::C2DSize GetTravel() const;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return true; }

private:
    void OnStateChanged();
    Core::C2DPoint GetThumbPosition() const;

    const TParamControls<3>& m_controls;
    const CPushableWidgetState& m_state;
    Graphics::CMultiImageDrawer m_thumb;
    Core::C2DSize m_margins;
    Core::TConstCommand<CParamJoystickGraphics> m_onPosition{this, &CParamJoystickGraphics::NotifyRedraw};
    Core::TCommand<CParamJoystickGraphics> m_onState{this, &CParamJoystickGraphics::OnStateChanged};
    CoreUtilities::CCallbackHelper m_xListener;
    CoreUtilities::CCallbackHelper m_yListener;
    CoreUtilities::CCallbackHelper m_stateListener;
};

class CGUIImageParamJoystick : public TDrawnWidget<CParamPad, CParamJoystickGraphics> {
public:
    using TDrawnWidget::TDrawnWidget;

protected:
    Core::C2DSize GetTravel() override { return GetGraphics().GetTravel(); }
};

}
