#include "graphics/MultiBitmapLinearDrawer.h"

#include <algorithm>

namespace Nexel::DataModel::GUIWidgets {

Core::C2DSize CMultiBitmapLinearDrawer::GetMaxImageSize() const {
    const Core::C2DSize a = m_background.GetMaxImageSize();
    const Core::C2DSize b = m_fill.GetMaxImageSize();
    return {std::max(a.width, b.width), std::max(a.height, b.height)};
}

int CMultiBitmapLinearDrawer::GetIndex(const Graphics::CImageCatalog& catalog) const {
    return catalog.GetImageSize(m_index) == Core::C2DSize() ? m_fallbackIndex : m_index;
}

int CMultiBitmapLinearDrawer::GetSplit() const {
    const int way = (m_horizontal ? GetSize().width : GetSize().height) - m_marginBefore - m_marginAfter;
    return m_marginBefore + static_cast<int>(static_cast<float>(way) * m_position + 0.5f);
}

void CMultiBitmapLinearDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    const int length = m_horizontal ? size.width : size.height;
    const int end = length - m_marginAfter;
    const int split = GetSplit();
    const Graphics::CImageCatalog& fill = GetFillCatalog();
    const Graphics::CImageCatalog& background = GetBackgroundCatalog();

    // From here on the axis: it runs to the right or upwards.
    const auto draw = [&](const Graphics::CImageCatalog& catalog, int from, int to) {
        const Core::C2DRectangle segment = m_horizontal ? Core::C2DRectangle(from, 0, to - from, size.height)
                                                        : Core::C2DRectangle(0, length - to, size.width, to - from);
        catalog.DrawPart(GetIndex(catalog), surface, segment, segment.position);
    };
    draw(m_position == 0.0f ? background : fill, 0, m_marginBefore);
    draw(fill, m_marginBefore, split);
    draw(background, split, end);
    draw(m_position == 1.0f ? fill : background, end, length);
}

bool CMultiBitmapLinearDrawer::HitTest(const Core::C2DPoint& point) const {
    const int along = m_horizontal ? point.x : GetSize().height - 1 - point.y;
    const Graphics::CImageCatalog& catalog = (along < GetSplit()) != m_reversed ? m_fill : m_background;
    return catalog.HitTest(GetIndex(catalog), point);
}

bool CMultiBitmapLinearDrawer::IsTransparent() const {
    return m_fill.IsTransparent(GetIndex(m_fill)) || m_background.IsTransparent(GetIndex(m_background));
}

}
