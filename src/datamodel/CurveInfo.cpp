#include "datamodel/CurveInfo.h"

namespace Nexel::DataModel::Objects {

CCurveInfo::CCurveInfo(const char* name, const char* comment) : TFunctionInfo(name, comment) {}

CCurveInfo::CCurveInfo(const char* name, const char* comment, const IConstParamInfo& xInfo, const IConstParamInfo& yInfo,
                       const Math::IFunction* defaultCurve)
    : TFunctionInfo(name, comment, {&xInfo, &yInfo}, defaultCurve) {}

CCurveInfo::CCurveInfo(const CCurveInfo& other) : IConstObjectInfo(), IConstCurveInfo(), TFunctionInfo(other) {}

CCurveInfo::CCurveInfo(const IConstCurveInfo& other)
    : TFunctionInfo(other.GetName(), other.GetComment(), {&other.GetXInfo(), &other.GetYInfo()}, &other.GetDefaultCurve()) {}

CCurveInfo& CCurveInfo::operator=(const CCurveInfo& other) {
    Copy(other);
    return *this;
}

const IConstParamInfo& CCurveInfo::GetXInfo() const {
    return GetAxis(0);
}
const IConstParamInfo& CCurveInfo::GetYInfo() const {
    return GetAxis(1);
}
const Math::IFunction& CCurveInfo::GetDefaultCurve() const {
    return GetDefaultFunction();
}

void CCurveInfo::SetXInfo(const IConstParamInfo& info) {
    SetAxis(0, info);
}
void CCurveInfo::SetYInfo(const IConstParamInfo& info) {
    SetAxis(1, info);
}

void CCurveInfo::Copy(const IConstCurveInfo& other) {
    Assign(other.GetName(), other.GetComment(), {&other.GetXInfo(), &other.GetYInfo()}, other.GetDefaultCurve());
}

}
