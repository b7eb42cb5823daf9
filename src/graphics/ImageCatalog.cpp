#include "graphics/ImageCatalog.h"

#include <algorithm>

#include "graphics/ImageMask.h"

namespace Nexel::Graphics {

CImageCatalog::CImageCatalog(int count) : m_elements(static_cast<std::size_t>(std::max(count, 0))) {}

const CImageElement* CImageCatalog::GetElement(int index) const {
    return index >= 0 && static_cast<std::size_t>(index) < m_elements.size() ? m_elements[static_cast<std::size_t>(index)].get()
                                                                             : nullptr;
}

template <class CElement, class... Arguments>
void CImageCatalog::SetElement(int index, const Arguments&... arguments) {
    if (index >= 0 && static_cast<std::size_t>(index) < m_elements.size())
        m_elements[static_cast<std::size_t>(index)] = std::make_unique<CElement>(arguments...);
}

void CImageCatalog::SetImage(int index, const ISharedImage& image, const ISharedBitmap* mask) {
    SetElement<CNormalImageElement>(index, image, mask);
}

void CImageCatalog::SetAlphaImage(int index, const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha) {
    SetElement<CAlphaImageElement>(index, image, mask, alpha);
}

void CImageCatalog::Draw(int index, IDrawSurface& surface, const Core::C2DPoint& destination) const {
    if (const CImageElement* element = GetElement(index))
        element->Draw(surface, destination);
}

void CImageCatalog::DrawPart(int index, IDrawSurface& surface, const Core::C2DRectangle& source,
                             const Core::C2DPoint& destination) const {
    if (const CImageElement* element = GetElement(index))
        element->DrawPart(surface, source, destination);
}

void CImageCatalog::DrawBlended(float position, IDrawSurface& surface, const Core::C2DPoint& destination) const {
    DrawBlendedPart(position, surface, {{0, 0}, GetMaxImageSize()}, destination);
}

void CImageCatalog::DrawBlendedPart(float position, IDrawSurface& surface, const Core::C2DRectangle& source,
                                    const Core::C2DPoint& destination) const {
    if (!(position >= 0.0f && position < static_cast<float>(m_elements.size())))
        return;
    const int index = static_cast<int>(position);
    const int alpha = static_cast<int>((static_cast<float>(index) - position + 1.0f) * 255.0f + 0.5f);
    if (const CImageElement* element = GetElement(index))
        element->DrawPartAlpha(surface, source, destination, static_cast<std::uint8_t>(alpha));
    if (const CImageElement* next = GetElement(index + 1); next && alpha < 255)
        next->DrawPartAlpha(surface, source, destination, static_cast<std::uint8_t>(255 - alpha));
}

bool CImageCatalog::HitTest(int index, const Core::C2DPoint& point, float threshold, const Core::C2DPoint& origin) const {
    const CImageElement* element = GetElement(index);
    if (!element)
        return false;
    const Core::C2DPoint relative(point.x - origin.x, point.y - origin.y);
    const ISharedBitmap* mask = element->GetMask();
    if (!Core::C2DRectangle({0, 0}, mask ? mask->GetSize() : element->GetImage().GetSize()).Contains(relative))
        return false;
    return !mask || static_cast<float>(GetPixelColor(*mask, relative).GetLuminance()) * (1.0f / 255.0f) > threshold;
}

bool CImageCatalog::IsTransparent(int index) const {
    const CImageElement* element = GetElement(index);
    return !element || element->IsTransparent();
}

Core::C2DSize CImageCatalog::GetImageSize(int index) const {
    const CImageElement* element = GetElement(index);
    return element ? element->GetImage().GetSize() : Core::C2DSize();
}

Core::C2DSize CImageCatalog::GetMaxImageSize() const {
    Core::C2DSize largest;
    for (int i = 0; i < static_cast<int>(m_elements.size()); ++i) {
        const Core::C2DSize size = GetImageSize(i);
        largest = {std::max(largest.width, size.width), std::max(largest.height, size.height)};
    }
    return largest;
}

const ISharedImage& CImageCatalog::GetImage(int index) const {
    return GetElement(index)->GetImage();
}

bool CImageCatalog::IsSameImage(int first, int second) const {
    const CImageElement* a = GetElement(first);
    const CImageElement* b = GetElement(second);
    return a && b && a->GetImage().GetNativeImage() == b->GetImage().GetNativeImage();
}

void CDynamicImageCatalog::SetCount(int count) {
    m_elements.resize(static_cast<std::size_t>(std::max(count, 0)));
}

}
