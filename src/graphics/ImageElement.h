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
    virtual bool IsTransparent() const = 0;

    const ISharedImage& GetImage() const { return *m_image; }
    const ISharedBitmap* GetMask() const { return m_mask.get(); }

protected:
    virtual void DrawPart(IDrawSurface& surface, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                          const Core::C2DSize& size) const = 0;

private:
    std::unique_ptr<ISharedImage> m_image;
    std::unique_ptr<ISharedBitmap> m_mask;
};

class CNormalImageElement : public CImageElement {
public:
    using CImageElement::CImageElement;

    bool IsTransparent() const override { return false; }

protected:
    void DrawPart(IDrawSurface& surface, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                  const Core::C2DSize& size) const override;
};

class CAlphaImageElement : public CImageElement {
public:
    CAlphaImageElement(const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha);

    bool IsTransparent() const override { return true; }

protected:
    void DrawPart(IDrawSurface& surface, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                  const Core::C2DSize& size) const override;

private:
    std::uint8_t m_alpha;
};

}
