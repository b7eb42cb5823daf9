#pragma once

#include <memory>
#include <vector>

#include "graphics/ImageElement.h"

namespace Nexel::Graphics {

/// The numbered pictures of a widget: states of a button, frames of a knob. Slots may be empty; an index outside is like an
/// empty slot, which draws nothing, can't be hit, is transparent and has the size (0, 0).
class CImageCatalog {
public:
    explicit CImageCatalog(int count);
    virtual ~CImageCatalog() = default;
    CImageCatalog(const CImageCatalog&) = delete;
    CImageCatalog& operator=(const CImageCatalog&) = delete;

    // The catalog takes shares of its own. `mask`, which may be none, tells where the image can be hit.
    void SetImage(int index, const ISharedImage& image, const ISharedBitmap* mask);
    void SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha);

    void Draw(int index, IDrawSurface& surface, const Core::C2DPoint& destination) const;
    /// See `CImageElement::DrawPart`.
    void DrawPart(int index, IDrawSurface& surface, const Core::C2DRectangle& source, const Core::C2DPoint& destination) const;
    /// Fades from the image before the position to the one after it: 1.25 shows three quarters of image 1 and a quarter of 2.
    void DrawBlended(float position, IDrawSurface& surface, const Core::C2DPoint& destination) const;
    void DrawBlendedPart(float position, IDrawSurface& surface, const Core::C2DRectangle& source,
                         const Core::C2DPoint& destination) const;

    /// Whether the mask is brighter than `threshold` (0 to 1) at the point; without a mask, whether the point lies on the image.
    bool HitTest(int index, const Core::C2DPoint& point, float threshold = 0.2f, const Core::C2DPoint& origin = {}) const;
    bool IsTransparent(int index) const;
    Core::C2DSize GetImageSize(int index) const;
    /// The largest width and the largest height of all images.
    Core::C2DSize GetMaxImageSize() const;
    /// Only for a slot that is filled.
    const ISharedImage& GetImage(int index) const;
    /// Whether both slots show the same picture.
    bool IsSameImage(int first, int second) const;

protected:
    std::vector<std::unique_ptr<CImageElement>> m_elements;

private:
    const CImageElement* GetElement(int index) const;
    template <class CElement, class... Arguments>
    void SetElement(int index, const Arguments&... arguments);
};

class CDynamicImageCatalog : public CImageCatalog {
public:
    explicit CDynamicImageCatalog(int count = 0) : CImageCatalog(count) {}

    void SetCount(int count);
};

}
