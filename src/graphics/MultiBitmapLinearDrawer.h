#pragma once

#include "graphics/2DGraphicsBase.h"
#include "graphics/ImageCatalog.h"

namespace Nexel::DataModel::GUIWidgets {

/// A slider's or meter's track, filled up to a position: from the left, or from the bottom. Both catalogs hold pictures of the
/// whole track. The margins at both ends don't take part in the movement: each is filled as soon as the position leaves that end.
class CMultiBitmapLinearDrawer : public Graphics::C2DGraphicsBase {
public:
    void SetHorizontal(bool horizontal) { Change(m_horizontal, horizontal); }
    /// At the left, or the bottom.
    void SetMarginBefore(int pixels) { Change(m_marginBefore, pixels); }
    void SetMarginAfter(int pixels) { Change(m_marginAfter, pixels); }
    /// 0 to 1.
    void SetPosition(float position) { Change(m_position, position); }
    void SetImageIndex(int index) { Change(m_index, index); }
    /// For a catalog that has no picture at the index. None at first.
    void SetFallbackIndex(int index) { Change(m_fallbackIndex, index); }
    /// Swaps the two catalogs.
    void SetReversed(bool reversed) { Change(m_reversed, reversed); }

    // As they are shown: swapped when reversed. Changes of them ask for no redraw.
    Graphics::CDynamicImageCatalog& GetFillCatalog() { return m_reversed ? m_background : m_fill; }
    Graphics::CDynamicImageCatalog& GetBackgroundCatalog() { return m_reversed ? m_fill : m_background; }
    Core::C2DSize GetMaxImageSize() const;
    void FitSizeToImages() { SetSize(GetMaxImageSize()); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override;

private:
    int GetIndex(const Graphics::CImageCatalog& catalog) const;
    /// Where the filled part ends, from the left or the bottom.
    int GetSplit() const;

    Graphics::CDynamicImageCatalog m_background;
    Graphics::CDynamicImageCatalog m_fill;
    float m_position = 0.0f;
    int m_index = 0;
    int m_fallbackIndex = -1;
    bool m_reversed = false;
    bool m_horizontal = false;
    int m_marginBefore = 0;
    int m_marginAfter = 0;
};

}
