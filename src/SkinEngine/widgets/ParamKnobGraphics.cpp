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
    m_track.SetFallbackIndex(PushableWidget::Normal);
    OnPositionChanged();
    OnStateChanged();
}

void CParamSliderGraphics::SetHorizontal(bool horizontal) {
    m_horizontal = horizontal;
    m_track.SetHorizontal(horizontal);
    Arrange();
}

void CParamSliderGraphics::SetMargins(int before, int after) {
    m_marginBefore = before;
    m_marginAfter = after;
    Arrange();
}

void CParamSliderGraphics::SetTrackCenter(const Core::C2DPoint& center) {
    m_trackCenter = center;
    Arrange();
}

void CParamSliderGraphics::SetThumbCenter(const Core::C2DPoint& center) {
    m_thumbCenter = center;
    Arrange();
}

void CParamSliderGraphics::SetSize(const Core::C2DSize& size) {
    if (size == GetSize())
        return;
    C2DGraphicsBase::SetSize(size);
    Arrange();
}

void CParamSliderGraphics::Arrange() {
    // Worked out as if it lay: `along` the way from left to right, or from the top down, and `across` it.
    struct SExtent {
        int along;
        int across;
    };
    const auto turn = [this](int x, int y) { return m_horizontal ? SExtent{x, y} : SExtent{y, x}; };
    const auto toPoint = [this](int along, int across) {
        return m_horizontal ? Core::C2DPoint(along, across) : Core::C2DPoint(across, along);
    };
    const auto toSize = [this](int along, int across) {
        return m_horizontal ? Core::C2DSize(along, across) : Core::C2DSize(across, along);
    };

    const SExtent area = turn(GetSize().width, GetSize().height);
    const SExtent track = turn(m_track.GetMaxImageSize().width, m_track.GetMaxImageSize().height);
    const SExtent thumb = turn(m_thumb.GetSize().width, m_thumb.GetSize().height);
    const SExtent trackCenter = turn(m_trackCenter.x, m_trackCenter.y);
    SExtent thumbCenter = turn(m_thumbCenter.x, m_thumbCenter.y);
    const int trackLine = trackCenter.across >= 0 ? trackCenter.across : track.across / 2;
    if (thumbCenter.along < 0)
        thumbCenter.along = thumb.along / 2;
    if (thumbCenter.across < 0)
        thumbCenter.across = thumb.across / 2;

    const int first = m_horizontal ? m_marginBefore : m_marginAfter;
    const int last = m_horizontal ? m_marginAfter : m_marginBefore;

    // Where the thumb's corner lies from that of the whole track, at its first place.
    const SExtent start{first - thumbCenter.along, trackLine - thumbCenter.across};
    const SExtent corner{std::min(0, start.along), std::min(0, start.across)};
    const SExtent preferred{std::max(track.along, start.along + std::max(track.along - first - last, 0) + thumb.along) - corner.along,
                            std::max(track.across, start.across + thumb.across) - corner.across};
    m_preferredSize = toSize(preferred.along, preferred.across);

    // The same within the area. `begin` and `end` are places of the thumb's centre.
    const int length = track.along > 0 ? std::min(track.along, area.along) : area.along;
    const SExtent place{std::clamp((area.along - preferred.along) / 2 - corner.along, 0, area.along - length),
                        (area.across - preferred.across) / 2 - corner.across};
    const int begin = std::max(place.along + first, thumbCenter.along);
    const int end = std::max(std::min(place.along + length - last, area.along - thumb.along + thumbCenter.along), begin);
    m_travel = end - begin;
    m_trackPlace = toPoint(place.along, place.across);
    m_firstThumbPlace = toPoint(begin - thumbCenter.along, place.across + start.across);

    const int leading = begin - place.along;
    const int trailing = place.along + length - end;
    m_track.SetSize(toSize(length, track.across));
    m_track.SetMarginBefore(m_horizontal ? leading : trailing);
    m_track.SetMarginAfter(m_horizontal ? trailing : leading);
    NotifyRedraw();
}

Core::C2DPoint CParamSliderGraphics::GetThumbPlace() const {
    const int way = static_cast<int>(m_travel * (m_horizontal ? m_viewer.GetPosition() : 1.0 - m_viewer.GetPosition()) + 0.5);
    return {m_firstThumbPlace.x + (m_horizontal ? way : 0), m_firstThumbPlace.y + (m_horizontal ? 0 : way)};
}

void CParamSliderGraphics::UpdateSize() {
    // Not before: a track that is reversed would have taken the images into the wrong catalogs.
    m_reverseListener.emplace(m_viewer.GetReverseChangeEvent(), &m_onReverse);
    OnReverseChanged();
    OnStateChanged();
    m_thumb.FitSizeToImages();
    Arrange();
    SetSize(m_preferredSize);
}

void CParamSliderGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const auto draw = [&](I2DDrawer& drawer, const Core::C2DPoint& place) {
        Core::C2DVector move(place);
        surface.Translate(move);
        drawer.Draw(surface, nullptr);
        surface.Translate(move.Negate());
    };
    draw(m_track, m_trackPlace);
    draw(m_thumb, GetThumbPlace());
}

bool CParamSliderGraphics::HitTest(const Core::C2DPoint& point) const {
    const auto hits = [&](const I2DDrawer& drawer, const Core::C2DPoint& place) {
        return drawer.HitTest({point.x - place.x, point.y - place.y});
    };
    return hits(m_track, m_trackPlace) || hits(m_thumb, GetThumbPlace());
}

void CParamSliderGraphics::OnReverseChanged() {
    m_track.SetReversed(m_viewer.IsReverse());
    NotifyRedraw();
}

void CParamSliderGraphics::OnPositionChanged() {
    m_track.SetPosition(static_cast<float>(m_viewer.GetPosition()));
    NotifyRedraw();
}

void CParamSliderGraphics::OnStateChanged() {
    m_track.SetImageIndex(m_state.GetValue());
    m_thumb.SetImageIndex(GetStateIndex(m_thumb.GetCatalog(), m_state.GetValue()));
    NotifyRedraw();
}

}
