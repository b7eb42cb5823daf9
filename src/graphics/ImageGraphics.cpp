#include "graphics/ImageGraphics.h"

#include <algorithm>
#include <memory>

#include "graphics/IDrawSurface.h"
#include "graphics/Image.h"

namespace Nexel::Graphics {

namespace {

enum { kRepeat = 1, kStretch };

/// Where a coordinate lies in a picture that repeats itself to both sides.
int Wrap(int coordinate, int period) {
    const int rest = coordinate % period;
    return rest < 0 ? rest + period : rest;
}

}

CImageGraphics::CImageGraphics() : m_stretched({0, 0}, 32) { CImageGraphics::SetAlphaImage(CSharedImage(), nullptr, 255); }

void CImageGraphics::SetImage(const ISharedImage& image, const ISharedBitmap* mask) {
    m_catalog.SetImage(0, image, mask);
    m_stretchedDirty = true;
}

void CImageGraphics::SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha) {
    m_catalog.SetAlphaImage(0, image, mask, alpha);
    m_stretchedDirty = true;
}

void CImageGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawnArea(region);
    if (m_drawMode == kStretch)
        DrawStretched(surface, area);
    else if (m_drawMode == kRepeat)
        DrawRepeated(surface, area);
    else
        m_catalog.DrawPart(0, surface, area, area.position);
}

void CImageGraphics::RefreshStretched() {
    const Core::C2DSize size = GetSize();
    if (!(m_stretched.GetSize() == size)) {
        ResizeBitmap(m_stretched, size);
        m_stretchedDirty = true;
    }
    if (!m_stretchedDirty)
        return;
    m_stretched.Clear();
    if (const std::unique_ptr<IDrawSurface> surface{m_stretched.CreateDrawSurface()})
        surface->StretchImage(m_catalog.GetImage(0), {{0, 0}, GetImageSize()}, {{0, 0}, size});
    m_stretchedDirty = false;
}

void CImageGraphics::DrawStretched(IDrawSurface& surface, const Core::C2DRectangle& area) {
    RefreshStretched();
    surface.DrawBitmap(m_stretched, area.position, area.position, area.size);
}

void CImageGraphics::DrawRepeated(IDrawSurface& surface, const Core::C2DRectangle& area) const {
    const Core::C2DSize tile = GetImageSize();
    if (tile.width <= 0 || tile.height <= 0)
        return;
    for (int y = area.position.y, height; y < area.GetBottom(); y += height) {
        const int sourceY = Wrap(y, tile.height);
        height = std::min(tile.height - sourceY, area.GetBottom() - y);
        for (int x = area.position.x, width; x < area.GetRight(); x += width) {
            const int sourceX = Wrap(x, tile.width);
            width = std::min(tile.width - sourceX, area.GetRight() - x);
            m_catalog.DrawPart(0, surface, {sourceX, sourceY, width, height}, {x, y});
        }
    }
}

bool CImageGraphics::HitTest(const Core::C2DPoint& point) const {
    if (m_drawMode == kStretch)
        return true;
    if (m_drawMode != kRepeat)
        return m_catalog.HitTest(0, point);
    const Core::C2DSize tile = GetImageSize();
    return tile.width > 0 && tile.height > 0 && m_catalog.HitTest(0, {Wrap(point.x, tile.width), Wrap(point.y, tile.height)});
}

}
