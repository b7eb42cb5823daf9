#pragma once

#include <cstdint>
#include <memory>

#include "core/Geometry.h"
#include "graphics/IBitmap.h"
#include "graphics/IImage.h"

namespace Nexel::Graphics {

/// An image with the way it is drawn, and possibly a mask that tells where it can be hit.
class CImageElement {
public:
    /// Keeps shares of its own of both.
    CImageElement(const ISharedImage& image, const ISharedBitmap* mask);
    virtual ~CImageElement() = default;

    void Draw(IDrawSurface& surface, const Core::C2DPoint& destination) const;
    /// Draws what lies inside the source rectangle, with that part's top left corner at the destination.
    void DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source, const Core::C2DPoint& destination) const;
    /// The same with another alpha than the element's own.
    void DrawPartAlpha(IDrawSurface& surface, const Core::C2DRectangle& source, const Core::C2DPoint& destination,
                       std::uint8_t alpha) const;
    virtual bool IsTransparent() const = 0;

    const ISharedImage& GetImage() const { return *m_image; }
    const ISharedBitmap* GetMask() const { return m_mask.get(); }

protected:
    /// `part` lies on the image.
    virtual void DoDrawPart(IDrawSurface& surface, const Core::C2DRectangle& part, const Core::C2DPoint& destination) const = 0;

private:
    Core::C2DRectangle GetPart(const Core::C2DRectangle& source) const;

    std::unique_ptr<ISharedImage> m_image;
    std::unique_ptr<ISharedBitmap> m_mask;
};

class CNormalImageElement : public CImageElement {
public:
    using CImageElement::CImageElement;

    bool IsTransparent() const override { return false; }

protected:
    void DoDrawPart(IDrawSurface& surface, const Core::C2DRectangle& part, const Core::C2DPoint& destination) const override;
};

class CAlphaImageElement : public CImageElement {
public:
    CAlphaImageElement(const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha);

    bool IsTransparent() const override { return true; }

protected:
    void DoDrawPart(IDrawSurface& surface, const Core::C2DRectangle& part, const Core::C2DPoint& destination) const override;

private:
    std::uint8_t m_alpha;
};

}
