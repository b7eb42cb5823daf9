#pragma once

#include "graphics/2DGraphicsBase.h"
#include "graphics/ImageCatalog.h"

namespace Nexel::Graphics {

/// Shows one frame of a film strip, a picture that holds all frames one after the other: knobs and meters.
/// There may be several strips, chosen by their index. Changes of the catalog ask for no redraw.
class CMultiFilmStripDrawer : public C2DGraphicsBase {
public:
    CDynamicImageCatalog& GetCatalog() { return m_catalog; }
    const CDynamicImageCatalog& GetCatalog() const { return m_catalog; }

    // The layout of all strips; asks for no redraw.
    /// Less than 1 counts as 1.
    void SetFrameCount(int count) { m_frameCount = count < 1 ? 1 : count; }
    int GetFrameCount() const { return m_frameCount; }
    /// True at first: the frames lie below each other, else side by side.
    void SetVertical(bool vertical) { m_vertical = vertical; }

    void SetImageIndex(int index);
    int GetImageIndex() const { return m_index; }
    void SetFrame(int frame) { Change(m_frame, frame); }
    int GetFrame() const { return m_frame; }
    void FitSizeToImages();

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return m_catalog.IsTransparent(m_index); }

private:
    /// From the object's corner to the frame's corner in the strip.
    Core::C2DVector GetFrameOffset() const;

    CDynamicImageCatalog m_catalog;
    int m_frameCount = 1;
    bool m_vertical = true;
    int m_index = 0;
    int m_frame = 0;
};

}
