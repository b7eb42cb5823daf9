#include "datamodel/SurfaceInfo.h"

namespace Nexel::DataModel::Objects {

CSurfaceInfo::CSurfaceInfo(const char* name, const char* comment) : TFunctionInfo(name, comment) {}

CSurfaceInfo::CSurfaceInfo(const char* name, const char* comment, const IConstParamInfo& xInfo, const IConstParamInfo& yInfo,
                           const IConstParamInfo& zInfo)
    : TFunctionInfo(name, comment, {&xInfo, &yInfo, &zInfo}, nullptr) {}

CSurfaceInfo::CSurfaceInfo(const CSurfaceInfo& other) : IConstObjectInfo(), IConstSurfaceInfo(), TFunctionInfo(other) {}

CSurfaceInfo::CSurfaceInfo(const IConstSurfaceInfo& other)
    : TFunctionInfo(other.GetName(), other.GetComment(), {&other.GetXInfo(), &other.GetYInfo(), &other.GetZInfo()},
                    &other.GetDefaultSurface()) {}

CSurfaceInfo& CSurfaceInfo::operator=(const CSurfaceInfo& other) {
    Assign(other.GetName(), other.GetComment(), {&other.GetXInfo(), &other.GetYInfo(), &other.GetZInfo()}, other.GetDefaultSurface());
    return *this;
}

const IConstParamInfo& CSurfaceInfo::GetXInfo() const {
    return GetAxis(0);
}
const IConstParamInfo& CSurfaceInfo::GetYInfo() const {
    return GetAxis(1);
}
const IConstParamInfo& CSurfaceInfo::GetZInfo() const {
    return GetAxis(2);
}
const Math::IBinaryFunction& CSurfaceInfo::GetDefaultSurface() const {
    return GetDefaultFunction();
}

void CSurfaceInfo::SetXInfo(const IConstParamInfo& info) {
    SetAxis(0, info);
}
void CSurfaceInfo::SetYInfo(const IConstParamInfo& info) {
    SetAxis(1, info);
}
void CSurfaceInfo::SetZInfo(const IConstParamInfo& info) {
    SetAxis(2, info);
}

}
