#include "SkinEngine/widgets/ParamPad.h"

#include <algorithm>

#include "graphics/IDrawSurface.h"

namespace Nexel::DataModel::GUIWidgets {

CParamPad::CParamPad(ICaptureParam& x, ICaptureParam& y, ICaptureParam& z)
    : TStateWidget(x, y, z),
      m_mouseControl(
          GetViewer()[0], GetViewer()[1], GetViewer()[2], GetPushedState(), [this] { return GetTravel().width; },
          [this] { return GetTravel().height; }) {}

CParamJoystickGraphics::CParamJoystickGraphics(const TParamControls<3>& controls, const CPushableWidgetState& state)
    : m_controls(controls),
      m_state(state),
      m_xListener(controls[0].GetPositionChangeEvent(), &m_onPosition),
      m_yListener(controls[1].GetPositionChangeEvent(), &m_onPosition),
      m_stateListener(state.GetValueChangedEvent(), &m_onState) {
    m_thumb.GetCatalog().SetCount(PushableWidget::Pushed + 1);
    OnStateChanged();
}

void CParamJoystickGraphics::SetThumbImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                                           const Graphics::ISharedBitmap* mask) {
    m_thumb.GetCatalog().SetImage(state, image, mask);
    OnStateChanged();
}

void CParamJoystickGraphics::SetThumbAlphaImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                                                const Graphics::ISharedBitmap* mask, std::uint8_t alpha) {
    m_thumb.GetCatalog().SetAlphaImage(state, image, mask, alpha);
    OnStateChanged();
}

void CParamJoystickGraphics::OnStateChanged() {
    m_thumb.SetImageIndex(GetStateIndex(m_thumb.GetCatalog(), m_state.GetValue()));
    m_thumb.FitSizeToImages();
    NotifyRedraw();
}

Core::C2DSize CParamJoystickGraphics::GetTravel() const {
    return {std::max(GetSize().width - 2 * m_margins.width - m_thumb.GetSize().width, 0),
            std::max(GetSize().height - 2 * m_margins.height - m_thumb.GetSize().height, 0)};
}

Core::C2DPoint CParamJoystickGraphics::GetThumbPosition() const {
    const Core::C2DSize travel = GetTravel();
    return {m_margins.width + static_cast<int>(travel.width * m_controls[0].GetPosition() + 0.5),
            m_margins.height + static_cast<int>(travel.height * (1.0 - m_controls[1].GetPosition()) + 0.5)};
}

void CParamJoystickGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    Core::C2DVector offset(GetThumbPosition());
    surface.Translate(offset);
    m_thumb.Draw(surface, nullptr);
    surface.Translate(offset.Negate());
}

bool CParamJoystickGraphics::HitTest(const Core::C2DPoint& point) const {
    const Core::C2DPoint thumb = GetThumbPosition();
    return m_thumb.HitTest({point.x - thumb.x, point.y - thumb.y});
}

}
