#pragma once

#include "datamodel/FunctionViewer.h"
#include "graphics/3DObjectBase.h"

namespace Nexel::GUI::OpenGL {

/// A curve in space, made of two curves that must outlive it: x comes from the first, y from the second, z is the way along them.
class C3DXYZCurves : public C3DObjectBase {
public:
    C3DXYZCurves(DataModel::IConstCaptureCurve& x, DataModel::IConstCaptureCurve& y);
    ~C3DXYZCurves() override;

    void SetColor(const Graphics::CRGBColor& color) { Change(m_color, color); }
    /// How many points are drawn; below 2 nothing is, and no more than 65536 are.
    void SetPositionsCount(int count) { Change(m_positionsCount, count); }
    int GetPositionsCount() const { return m_positionsCount; }
    DataModel::Controls::CCurveViewer& GetXViewer() { return m_x; }
    DataModel::Controls::CCurveViewer& GetYViewer() { return m_y; }

protected:
    void Draw() override;

private:
    DataModel::Controls::CCurveViewer m_x;
    DataModel::Controls::CCurveViewer m_y;
    Graphics::CRGBColor m_color;
    int m_positionsCount = 1024;
};

}
