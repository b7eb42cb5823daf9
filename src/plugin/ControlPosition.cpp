#include "plugin/ControlPosition.h"

#include "audio/IMIDICCSetting.h"
#include "datamodel/IParamInfo.h"
#include "math/IParamPositionMapper.h"
#include "math/ResponseCurves.h"

namespace Nexel::Audio::Plugin {

namespace {

struct SMapping {
    const DataModel::Objects::IParamPositionMapper& mapper;
    double low;
    double high;
    const Math::IFunction* curve;
    const Math::IFunction* inverseCurve;

    SMapping(const DataModel::Objects::IConstParamInfo& info, const IMIDICCSetting& setting)
        : mapper(info.GetPositionMapper()),
          low(mapper.ValueToPosition(setting.GetMin())),
          high(mapper.ValueToPosition(setting.GetMax())) {
        Math::GetCurveFunctions(setting.GetCurve(), curve, inverseCurve);
    }
};

}

double ControlPositionToParamValue(const DataModel::Objects::IConstParamInfo& info, const IMIDICCSetting& setting, double position) {
    const SMapping mapping(info, setting);
    return mapping.mapper.PositionToValue(mapping.low + (mapping.high - mapping.low) * mapping.curve->GetValue(position));
}

double ParamValueToControlPosition(const DataModel::Objects::IConstParamInfo& info, const IMIDICCSetting& setting, double value) {
    const SMapping mapping(info, setting);
    double position = mapping.mapper.ValueToPosition(value) - mapping.low;
    if (mapping.high != mapping.low)
        position /= mapping.high - mapping.low;
    position = position > 0.0 ? (position < 1.0 ? position : 1.0) : 0.0;
    return mapping.inverseCurve->GetValue(position);
}

}
