#include "graphics/ImageElement.h"

#include "graphics/IDrawSurface.h"

namespace Nexel::Graphics {

CImageElement::CImageElement(const ISharedImage& image, const ISharedBitmap* mask)
    : m_image(image.Share()), m_mask(mask ? mask->Share() : nullptr) {}

Core::C2DRectangle CImageElement::GetPart(const Core::C2DRectangle& source) const {
    return Core::C2DRectangle({0, 0}, m_image->GetSize()).Intersection(source);
}

void CImageElement::Draw(IDrawSurface& surface, const Core::C2DPoint& destination) const {
    DrawPart(surface, {{0, 0}, m_image->GetSize()}, destination);
}

void CImageElement::DrawPart(IDrawSurface& surface, const Core::C2DRectangle& source, const Core::C2DPoint& destination) const {
    if (const Core::C2DRectangle part = GetPart(source); !part.IsEmpty())
        DoDrawPart(surface, part, destination);
}

void CImageElement::DrawPartAlpha(IDrawSurface& surface, const Core::C2DRectangle& source, const Core::C2DPoint& destination,
                                  std::uint8_t alpha) const {
    if (const Core::C2DRectangle part = GetPart(source); !part.IsEmpty())
        surface.DrawImageAlpha(*m_image, part.position, destination, part.size, alpha);
}

void CNormalImageElement::DoDrawPart(IDrawSurface& surface, const Core::C2DRectangle& part, const Core::C2DPoint& destination) const {
    surface.DrawImage(GetImage(), part.position, destination, part.size);
}

CAlphaImageElement::CAlphaImageElement(const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha)
    : CImageElement(image, mask), m_alpha(alpha) {}

void CAlphaImageElement::DoDrawPart(IDrawSurface& surface, const Core::C2DRectangle& part, const Core::C2DPoint& destination) const {
    surface.DrawImageAlpha(GetImage(), part.position, destination, part.size, m_alpha);
}

}
