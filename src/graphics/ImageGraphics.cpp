#include "graphics/ImageGraphics.h"

#include <algorithm>
#include <memory>

#include "graphics/IDrawSurface.h"
#include "graphics/Image.h"

namespace Nexel::Graphics {

namespace {

/// Where a coordinate lies in a picture that repeats itself to both sides.
int Wrap(int coordinate, int period) {
    const int rest = coordinate % period;
    return rest < 0 ? rest + period : rest;
}

constexpr int kSmallTile = 64;

/// Covers the area with tiles that are counted from (0, 0): calls `draw(part of the tile, destination)`.
template <class Draw>
void DrawTiles(const Core::C2DRectangle& area, const Core::C2DSize& tile, Draw draw) {
    for (int y = area.position.y, height; y < area.GetBottom(); y += height) {
        const int sourceY = Wrap(y, tile.height);
        height = std::min(tile.height - sourceY, area.GetBottom() - y);
        for (int x = area.position.x, width; x < area.GetRight(); x += width) {
            const int sourceX = Wrap(x, tile.width);
            width = std::min(tile.width - sourceX, area.GetRight() - x);
            draw(Core::C2DRectangle(sourceX, sourceY, width, height), Core::C2DPoint(x, y));
        }
    }
}

}

CImageGraphics::CImageGraphics() : m_cache({0, 0}, 32) {
    CImageGraphics::SetAlphaImage(CSharedImage(), nullptr, 255);
}

void CImageGraphics::SetImage(const ISharedImage& image, const ISharedBitmap* mask) {
    m_catalog.SetImage(0, image, mask);
    m_cacheDirty = true;
}

void CImageGraphics::SetAlphaImage(const ISharedImage& image, const ISharedBitmap* mask, std::uint8_t alpha) {
    m_catalog.SetAlphaImage(0, image, mask, alpha);
    m_cacheDirty = true;
}

void CImageGraphics::SetDrawMode(EDrawMode mode) {
    m_cacheDirty = true;
    Change(m_drawMode, mode);
}

void CImageGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawnArea(region);
    if (m_drawMode == EDrawMode::Stretch)
        DrawStretched(surface, area);
    else if (m_drawMode == EDrawMode::Repeat)
        DrawRepeated(surface, area);
    else
        m_catalog.DrawPart(0, surface, area, area.position);
}

void CImageGraphics::RefreshCache(const Core::C2DSize& size, const std::function<void(IDrawSurface&)>& draw) {
    if (!(m_cache.GetSize() == size)) {
        ResizeBitmap(m_cache, size);
        m_cacheDirty = true;
    }
    if (!m_cacheDirty)
        return;
    m_cache.Clear();
    if (const std::unique_ptr<IDrawSurface> surface{m_cache.CreateDrawSurface()})
        draw(*surface);
    m_cacheDirty = false;
}

void CImageGraphics::DrawStretched(IDrawSurface& surface, const Core::C2DRectangle& area) {
    const Core::C2DRectangle whole({0, 0}, GetSize());
    RefreshCache(whole.size, [&](IDrawSurface& cache) {
        cache.StretchImage(m_catalog.GetImage(0), Core::C2DRectangle({0, 0}, GetImageSize()), whole);
    });
    surface.DrawBitmap(m_cache, area.position, area.position, area.size);
}

void CImageGraphics::DrawRepeated(IDrawSurface& surface, const Core::C2DRectangle& area) {
    const Core::C2DSize image = GetImageSize();
    if (image.width <= 0 || image.height <= 0)
        return;
    const auto drawImages = [&](IDrawSurface& target, const Core::C2DRectangle& covered) {
        DrawTiles(covered, image, [&](const Core::C2DRectangle& part, const Core::C2DPoint& destination) {
            m_catalog.DrawPart(0, target, part, destination);
        });
    };
    if (image.width >= kSmallTile && image.height >= kSmallTile)
        return drawImages(surface, area);

    // A picture of a few pixels would be drawn a hundred thousand times, so it is first put together to a larger one.
    const auto enlarge = [](int side) { return (kSmallTile + side - 1) / side * side; };
    const Core::C2DSize tile(enlarge(image.width), enlarge(image.height));
    RefreshCache(tile, [&](IDrawSurface& cache) { drawImages(cache, Core::C2DRectangle({0, 0}, tile)); });
    DrawTiles(area, tile, [&](const Core::C2DRectangle& part, const Core::C2DPoint& destination) {
        surface.DrawBitmap(m_cache, part.position, destination, part.size);
    });
}

bool CImageGraphics::HitTest(const Core::C2DPoint& point) const {
    if (m_drawMode == EDrawMode::Stretch)
        return true;
    if (m_drawMode != EDrawMode::Repeat)
        return m_catalog.HitTest(0, point);
    const Core::C2DSize tile = GetImageSize();
    return tile.width > 0 && tile.height > 0 && m_catalog.HitTest(0, {Wrap(point.x, tile.width), Wrap(point.y, tile.height)});
}

}
