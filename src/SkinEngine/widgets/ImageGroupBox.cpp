#include "SkinEngine/widgets/ImageGroupBox.h"

#include <algorithm>

#include "graphics/IDrawSurface.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

bool IsCorner(std::size_t index) {
    return index != 4 && index % 2 == 0;
}

}

CImageGroupBoxGraphics::CImageGroupBoxGraphics() {
    SetDrawMode(Graphics::EDrawMode::Repeat);
}

void CImageGroupBoxGraphics::SetImage(int index, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask) {
    m_images[static_cast<std::size_t>(index)].SetImage(image, mask);
    Arrange();
}

void CImageGroupBoxGraphics::SetAlphaImage(int index, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask,
                                           std::uint8_t alpha) {
    m_images[static_cast<std::size_t>(index)].SetAlphaImage(image, mask, alpha);
    Arrange();
}

void CImageGroupBoxGraphics::SetDrawMode(Graphics::EDrawMode mode) {
    for (std::size_t i = 0; i < m_images.size(); ++i)
        if (!IsCorner(i))
            m_images[i].SetDrawMode(mode);
    NotifyRedraw();
}

void CImageGroupBoxGraphics::SetSize(const Core::C2DSize& size) {
    C2DGraphicsBase::SetSize(size);
    Arrange();
}

void CImageGroupBoxGraphics::Arrange() {
    // Rows and columns are as thick as their thickest picture, the middle ones take the rest.
    std::array<int, 3> widths{};
    std::array<int, 3> heights{};
    for (std::size_t i = 0; i < m_images.size(); ++i) {
        widths[i % 3] = std::max(widths[i % 3], m_images[i].GetImageSize().width);
        heights[i / 3] = std::max(heights[i / 3], m_images[i].GetImageSize().height);
    }
    widths[1] = std::max(GetSize().width - widths[0] - widths[2], 0);
    heights[1] = std::max(GetSize().height - heights[0] - heights[2], 0);
    const std::array<int, 3> lefts{0, widths[0], widths[0] + widths[1]};
    const std::array<int, 3> tops{0, heights[0], heights[0] + heights[1]};
    for (std::size_t i = 0; i < m_images.size(); ++i) {
        m_positions[i] = {lefts[i % 3], tops[i / 3]};
        m_images[i].SetSize({widths[i % 3], heights[i / 3]});
    }
    NotifyRedraw();
}

void CImageGroupBoxGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    for (std::size_t i = 0; i < m_images.size(); ++i) {
        if (m_images[i].GetImageSize() == Core::C2DSize() || m_images[i].GetSize().width <= 0 || m_images[i].GetSize().height <= 0)
            continue;
        Core::C2DVector offset(m_positions[i]);
        surface.Translate(offset);
        m_images[i].Draw(surface, nullptr);
        surface.Translate(offset.Negate());
    }
}

bool CImageGroupBoxGraphics::HitTest(const Core::C2DPoint& point) const {
    for (std::size_t i = 0; i < m_images.size(); ++i) {
        const Core::C2DPoint place(point.x - m_positions[i].x, point.y - m_positions[i].y);
        if (Core::C2DRectangle({}, m_images[i].GetSize()).Contains(place) && m_images[i].HitTest(place))
            return true;
    }
    return false;
}

}
