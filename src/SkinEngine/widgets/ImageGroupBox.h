#pragma once

#include <array>

#include "graphics/ImageGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// A frame of nine pictures, row by row from the top left: the corners keep their size, the edges and the centre fill what is between.
class CImageGroupBoxGraphics : public Graphics::C2DGraphicsBase {
public:
    CImageGroupBoxGraphics();

    void SetImage(int index, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask);
    void SetAlphaImage(int index, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask, std::uint8_t alpha);
    /// Of the edges and the centre; repeated at first.
    void SetDrawMode(Graphics::EDrawMode mode);

    void SetSize(const Core::C2DSize& size) override;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return true; }

private:
    void Arrange();

    std::array<Graphics::CImageGraphics, 9> m_images;
    std::array<Core::C2DPoint, 9> m_positions;
};

class CGUIImageGroupBox : public GUI::CLightWidget {
public:
    CGUIImageGroupBox() { ConnectGraphics(); }
    ~CGUIImageGroupBox() override { DisconnectGraphics(); }

    CImageGroupBoxGraphics& GetGraphics() override { return m_graphics; }

private:
    CImageGroupBoxGraphics m_graphics;
};

}
