#include "graphics/MultiBitmapLinearDrawer.h"

#include <algorithm>

namespace Nexel::DataModel::GUIWidgets {

Core::C2DSize CMultiBitmapLinearDrawer::GetMaxImageSize() const {
    const Core::C2DSize a = m_background.GetMaxImageSize();
    const Core::C2DSize b = m_fill.GetMaxImageSize();
    return {std::max(a.width, b.width), std::max(a.height, b.height)};
}

void CMultiBitmapLinearDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    const int length = m_horizontal ? size.width : size.height;
    const int end = length - m_marginAfter;
    const int split = m_marginBefore + static_cast<int>(static_cast<float>(end - m_marginBefore) * m_position + 0.5f);
    const Graphics::CImageCatalog& fill = GetFillCatalog();
    const Graphics::CImageCatalog& background = GetBackgroundCatalog();

    // From here on the axis: it runs to the right or upwards.
    const auto draw = [&](const Graphics::CImageCatalog& catalog, int from, int to) {
        const Core::C2DRectangle segment = m_horizontal ? Core::C2DRectangle(from, 0, to - from, size.height)
                                                        : Core::C2DRectangle(0, length - to, size.width, to - from);
        catalog.DrawPart(m_index, surface, segment, segment.position);
    };
    draw(m_position == 0.0f ? background : fill, 0, m_marginBefore);
    draw(fill, m_marginBefore, split);
    draw(background, split, end);
    draw(m_position == 1.0f ? fill : background, end, length);
}

bool CMultiBitmapLinearDrawer::HitTest(const Core::C2DPoint& point) const {
    const Core::C2DSize size = m_background.GetImageSize(m_index);
    const auto getSplit = [&](int length) { return static_cast<int>(static_cast<float>(length) * m_position + 0.5f); };
    const bool onFill = m_horizontal ? point.x < getSplit(size.width) : point.y >= getSplit(size.height);
    return (onFill ? m_fill : m_background).HitTest(m_index, point);
}

bool CMultiBitmapLinearDrawer::IsTransparent() const {
    return m_fill.IsTransparent(m_index) || m_background.IsTransparent(m_index);
}

}
