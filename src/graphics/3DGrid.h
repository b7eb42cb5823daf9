#pragma once

#include "datamodel/ParamViewerConfig.h"
#include "graphics/3DObjectBase.h"

namespace Nexel::GUI::OpenGL {

/// Lines in the three planes through the default values of three parameters, which must outlive it.
class C3DGrid : public C3DObjectBase {
public:
    C3DGrid(const DataModel::Objects::IConstParamInfo& x, const DataModel::Objects::IConstParamInfo& y,
            const DataModel::Objects::IConstParamInfo& z);
    ~C3DGrid() override;

    void SetColor(const Graphics::CRGBColor& color) { Change(m_color, color); }
    DataModel::Controls::CParamViewerConfig& GetXConfig() { return m_x; }
    DataModel::Controls::CParamViewerConfig& GetYConfig() { return m_y; }
    DataModel::Controls::CParamViewerConfig& GetZConfig() { return m_z; }

protected:
    void Draw() override;

private:
    DataModel::Controls::CParamViewerConfig m_x;
    DataModel::Controls::CParamViewerConfig m_y;
    DataModel::Controls::CParamViewerConfig m_z;
    Graphics::CRGBColor m_color{225, 225, 225};
};

}
