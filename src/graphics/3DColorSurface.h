#pragma once

#include <vector>

#include "datamodel/FunctionViewer.h"
#include "graphics/3DObjectBase.h"
#include "graphics/HSVGradient.h"

namespace Nexel::GUI::OpenGL {

enum class E3DDrawStyle { Points, Wireframe, Solid };

/// A surface that must outlive it, coloured by its height.
class C3DColorSurface : public C3DObjectBase {
public:
    explicit C3DColorSurface(DataModel::IConstCaptureSurface& surface);
    ~C3DColorSurface() override;

    void SetLowColor(const Graphics::CRGBColor& color);
    void SetHighColor(const Graphics::CRGBColor& color);
    void SetDrawStyle(E3DDrawStyle style) { Change(m_drawStyle, style); }
    E3DDrawStyle GetDrawStyle() const { return m_drawStyle; }
    DataModel::Controls::CSurfaceViewer& GetViewer() { return m_viewer; }

protected:
    void Draw() override;

private:
    struct SPoint {
        double z = 0.0;
        Graphics::CHSVGradient::SUnitColor color;
    };

    SPoint GetPoint(double x, double y) const;
    void DrawPoint(double x, double y, const SPoint& point) const;

    DataModel::Controls::CSurfaceViewer m_viewer;
    Graphics::CRGBColor m_lowColor;
    Graphics::CRGBColor m_highColor{255, 255, 255};
    E3DDrawStyle m_drawStyle = E3DDrawStyle::Solid;
    Graphics::CHSVGradient m_gradient;
    /// The column drawn last, so that every point is worked out once. Kept for the next drawing.
    std::vector<SPoint> m_column;
};

}
