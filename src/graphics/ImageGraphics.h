#pragma once

#include <functional>

#include "graphics/2DGraphicsBase.h"
#include "graphics/Bitmap.h"
#include "graphics/ImageCatalog.h"

namespace Nexel::Graphics {

/// An image as it is, side by side, or stretched over its area.
enum class EDrawMode { Normal, Repeat, Stretch };

/// Shows one image.
/// A new image asks for no redraw; the caller does when the object is visible.
class CImageGraphics : public C2DGraphicsBase {
public:
    CImageGraphics();

    void SetImage(const ISharedImage& image, const ISharedBitmap* mask);
    void SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha);
    void SetDrawMode(EDrawMode mode);
    EDrawMode GetDrawMode() const { return m_drawMode; }

    Core::C2DSize GetImageSize() const { return m_catalog.GetImageSize(0); }
    void FitSizeToImage() { SetSize(GetImageSize()); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return m_catalog.IsTransparent(0); }

private:
    void DrawStretched(IDrawSurface& surface, const Core::C2DRectangle& area);
    void DrawRepeated(IDrawSurface& surface, const Core::C2DRectangle& area);
    void RefreshCache(const Core::C2DSize& size, const std::function<void(IDrawSurface&)>& draw);

    CImageCatalog m_catalog{1};
    EDrawMode m_drawMode = EDrawMode::Normal;
    /// The stretched picture, or several small ones side by side. Drawn once for each size and image.
    CDIBBitmap m_cache;
    bool m_cacheDirty = false;
};

}
