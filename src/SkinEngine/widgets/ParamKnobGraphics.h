#pragma once

#include <optional>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "datamodel/IParamViewer.h"
#include "graphics/MultiBitmapLinearDrawer.h"
#include "graphics/MultiFilmStripDrawer.h"
#include "graphics/PushableImageWidgetGraphics.h"

namespace Nexel::DataModel::GUIWidgets {

/// Follows a parameter and a widget's state, for the drawings that show both.
class CParamGraphicsListener {
protected:
    CParamGraphicsListener(const Controls::IParamViewer& viewer, const CPushableWidgetState& state);
    virtual ~CParamGraphicsListener() = default;

    virtual void OnPositionChanged() = 0;
    virtual void OnStateChanged() = 0;

    const Controls::IParamViewer& m_viewer;
    const CPushableWidgetState& m_state;

private:
    Core::TCommand<CParamGraphicsListener> m_onPosition{this, &CParamGraphicsListener::OnPositionChanged};
    Core::TCommand<CParamGraphicsListener> m_onState{this, &CParamGraphicsListener::OnStateChanged};
    CoreUtilities::CCallbackHelper m_positionListener;
    CoreUtilities::CCallbackHelper m_stateListener;
};

/// A parameter as one frame of a film strip: knobs, buttons and meters. Each state may have a strip of its own.
class CParamKnobGraphics : public Graphics::CMultiFilmStripDrawer, private CParamGraphicsListener {
public:
    CParamKnobGraphics(const Controls::IParamViewer& viewer, const CPushableWidgetState& state);

    void SetImagesCount(int count);
    /// False: the frames lie side by side.
    void SetImageOrientation(bool vertical) { SetVertical(vertical); }
    void SetStateImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask);
    void SetStateAlphaImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                            const Graphics::ISharedBitmap* mask, std::uint8_t alpha);
    /// Takes the size of a frame. For the end of the setting up.
    void UpdateSize();

private:
    void OnPositionChanged() override;
    void OnStateChanged() override;
};

/// A parameter as a track that is filled up to a thumb: sliders and linear meters. Images go into the catalogs of the two drawings, by
/// state; then comes `UpdateSize`.
class CParamSliderGraphics : public Graphics::C2DGraphicsBase, private CParamGraphicsListener {
public:
    CParamSliderGraphics(const Controls::IParamViewer& viewer, const CPushableWidgetState& state);

    CMultiBitmapLinearDrawer& GetTrack() { return m_track; }
    Graphics::CMultiImageDrawer& GetThumb() { return m_thumb; }

    void SetHorizontal(bool horizontal);
    /// At the ends of the track; not part of the thumb's way.
    void SetMargins(int before, int after);
    // The thumb's centre moves along the line through the track's centre. -1 is the middle of the picture.
    void SetTrackCenter(const Core::C2DPoint& center);
    void SetThumbCenter(const Core::C2DPoint& center);

    /// The size of the track with room for the thumb at both ends. In a larger area, both lie in the middle; in a smaller one, or
    /// without a track, the thumb goes as far as it can be seen whole.
    Core::C2DSize GetPreferredSize() const { return m_preferredSize; }
    void UpdateSize();
    /// How many pixels the thumb travels.
    int GetTravel() const { return m_travel; }

    void SetSize(const Core::C2DSize& size) override;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return true; }

private:
    void OnPositionChanged() override;
    void OnStateChanged() override;
    void OnReverseChanged();
    void Arrange();
    Core::C2DPoint GetThumbPlace() const;

    CMultiBitmapLinearDrawer m_track;
    Graphics::CMultiImageDrawer m_thumb;
    bool m_horizontal = false;
    int m_marginBefore = 0;
    int m_marginAfter = 0;
    Core::C2DPoint m_trackCenter{-1, -1};
    Core::C2DPoint m_thumbCenter{-1, -1};

    Core::C2DSize m_preferredSize;
    Core::C2DPoint m_trackPlace;
    /// At the left or upper end of its way.
    Core::C2DPoint m_firstThumbPlace;
    int m_travel = 0;

    Core::TCommand<CParamSliderGraphics> m_onReverse{this, &CParamSliderGraphics::OnReverseChanged};
    std::optional<CoreUtilities::CCallbackHelper> m_reverseListener;
};

}
