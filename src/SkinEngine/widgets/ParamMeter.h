#pragma once

#include "datamodel/ParamViewer.h"
#include "SkinEngine/widgets/ParamKnobGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// Shows a parameter and leaves it as it is.
class CParamMeter : public TStateWidget<Controls::CParamViewer> {
protected:
    explicit CParamMeter(IConstCaptureParam& param) : TStateWidget(param) {}
};

using CGUIImageParamMeter = TDrawnWidget<CParamMeter, CParamKnobGraphics>;
using CGUIImageParamLinearMeter = TDrawnWidget<CParamMeter, CParamSliderGraphics>;

}
