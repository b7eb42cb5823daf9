#include "SkinEngine/widgets/ParamKnobGraphics.h"

#include <algorithm>

#include "graphics/IDrawSurface.h"

namespace Nexel::DataModel::GUIWidgets {

CParamGraphicsListener::CParamGraphicsListener(const Controls::IParamViewer& viewer, const CPushableWidgetState& state)
    : m_viewer(viewer),
      m_state(state),
      m_positionListener(viewer.GetPositionChangeEvent(), &m_onPosition),
      m_stateListener(state.GetValueChangedEvent(), &m_onState) {}

CParamKnobGraphics::CParamKnobGraphics(const Controls::IParamViewer& viewer, const CPushableWidgetState& state)
    : CParamGraphicsListener(viewer, state) {
    GetCatalog().SetCount(PushableWidget::Pushed + 1);
    OnStateChanged();
}

void CParamKnobGraphics::SetImagesCount(int count) {
    SetFrameCount(count);
    OnPositionChanged();
}

void CParamKnobGraphics::SetStateImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                                       const Graphics::ISharedBitmap* mask) {
    GetCatalog().SetImage(state, image, mask);
    OnStateChanged();
}

void CParamKnobGraphics::SetStateAlphaImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                                            const Graphics::ISharedBitmap* mask, std::uint8_t alpha) {
    GetCatalog().SetAlphaImage(state, image, mask, alpha);
    OnStateChanged();
}

void CParamKnobGraphics::UpdateSize() {
    FitSizeToImages();
    OnPositionChanged();
}

void CParamKnobGraphics::OnPositionChanged() {
    SetFrame(static_cast<int>((GetFrameCount() - 1) * m_viewer.GetPosition() + 0.5));
}

void CParamKnobGraphics::OnStateChanged() {
    SetImageIndex(GetStateIndex(GetCatalog(), m_state.GetValue()));
}

CParamSliderGraphics::CParamSliderGraphics(const Controls::IParamViewer& viewer, const CPushableWidgetState& state)
    : CParamGraphicsListener(viewer, state) {
    for (Graphics::CDynamicImageCatalog* catalog : {&m_track.GetFillCatalog(), &m_track.GetBackgroundCatalog(), &m_thumb.GetCatalog()})
        catalog->SetCount(PushableWidget::Pushed + 1);
    OnPositionChanged();
    OnStateChanged();
}

void CParamSliderGraphics::SetHorizontal(bool horizontal) {
    m_track.SetHorizontal(horizontal);
    Change(m_horizontal, horizontal);
}

void CParamSliderGraphics::SetMargins(int before, int after) {
    m_track.SetMarginBefore(before);
    m_track.SetMarginAfter(after);
    m_marginBefore = before;
    m_marginAfter = after;
    NotifyRedraw();
}

int CParamSliderGraphics::GetTravel() const {
    const Core::C2DSize track = m_track.GetSize();
    return std::max((m_horizontal ? track.width : track.height) - m_marginBefore - m_marginAfter, 0);
}

CParamSliderGraphics::SPlaces CParamSliderGraphics::GetPlaces() const {
    // Worked out as if it lay: `along` the way from left to right, or from the top down, and `across` it.
    struct SExtent {
        int along;
        int across;
    };
    const auto turn = [this](int x, int y) { return m_horizontal ? SExtent{x, y} : SExtent{y, x}; };
    const auto turnBack = [this](SExtent e) {
        return m_horizontal ? Core::C2DPoint(e.along, e.across) : Core::C2DPoint(e.across, e.along);
    };

    const SExtent track = turn(m_track.GetSize().width, m_track.GetSize().height);
    const SExtent thumb = turn(m_thumb.GetSize().width, m_thumb.GetSize().height);
    const SExtent trackCenter = turn(m_trackCenter.x, m_trackCenter.y);
    SExtent thumbCenter = turn(m_thumbCenter.x, m_thumbCenter.y);
    const int trackLine = trackCenter.across >= 0 ? trackCenter.across : track.across / 2;
    if (thumbCenter.along < 0)
        thumbCenter.along = thumb.along / 2;
    if (thumbCenter.across < 0)
        thumbCenter.across = thumb.across / 2;

    const int first = m_horizontal ? m_marginBefore : m_marginAfter;
    const int travel = GetTravel();
    const double position = m_horizontal ? m_viewer.GetPosition() : 1.0 - m_viewer.GetPosition();
    // Where the thumb's corner lies from the track's: at its first and last place, and now.
    const int begin = first - thumbCenter.along;
    const int now = begin + static_cast<int>(travel * position + 0.5);
    const int across = trackLine - thumbCenter.across;

    const SExtent corner{std::min(0, begin), std::min(0, across)};
    const SExtent size{std::max(track.along, begin + travel + thumb.along) - corner.along,
                       std::max(track.across, across + thumb.across) - corner.across};
    const Core::C2DPoint extent = turnBack(size);
    return {{extent.x, extent.y}, turnBack({-corner.along, -corner.across}), turnBack({now - corner.along, across - corner.across})};
}

Core::C2DSize CParamSliderGraphics::GetPreferredSize() const {
    return GetPlaces().size;
}

void CParamSliderGraphics::UpdateSize() {
    m_track.FitSizeToImages();
    m_thumb.FitSizeToImages();
    OnStateChanged();
    SetSize(GetPreferredSize());
}

void CParamSliderGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const SPlaces places = GetPlaces();
    Core::C2DPoint offset((GetSize().width - places.size.width) / 2, (GetSize().height - places.size.height) / 2);
    const auto draw = [&](I2DDrawer& drawer, Core::C2DPoint place) {
        Core::C2DVector move(place += Core::C2DVector(offset));
        surface.Translate(move);
        drawer.Draw(surface, nullptr);
        surface.Translate(move.Negate());
    };
    draw(m_track, places.track);
    draw(m_thumb, places.thumb);
}

bool CParamSliderGraphics::HitTest(const Core::C2DPoint& point) const {
    const SPlaces places = GetPlaces();
    const Core::C2DPoint offset((GetSize().width - places.size.width) / 2, (GetSize().height - places.size.height) / 2);
    const auto hits = [&](const I2DDrawer& drawer, const Core::C2DPoint& place) {
        return drawer.HitTest({point.x - offset.x - place.x, point.y - offset.y - place.y});
    };
    return hits(m_track, places.track) || hits(m_thumb, places.thumb);
}

void CParamSliderGraphics::OnPositionChanged() {
    m_track.SetPosition(static_cast<float>(m_viewer.GetPosition()));
    NotifyRedraw();
}

void CParamSliderGraphics::OnStateChanged() {
    m_track.SetImageIndex(GetStateIndex(m_track.GetBackgroundCatalog(), m_state.GetValue()));
    m_thumb.SetImageIndex(GetStateIndex(m_thumb.GetCatalog(), m_state.GetValue()));
    NotifyRedraw();
}

}
