#pragma once

#include "datamodel/FunctionInfo.h"
#include "datamodel/ISurfaceInfo.h"
#include "math/IFunction.h"

namespace Nexel::Math {
class CConstantBinaryFunction;
}

namespace Nexel::DataModel::Objects {

/// As CCurveInfo, with a z axis for the values.
class CSurfaceInfo : public virtual IConstSurfaceInfo, public TFunctionInfo<Math::IBinaryFunction, Math::CConstantBinaryFunction, 3> {
public:
    explicit CSurfaceInfo(const char* name = "", const char* comment = "");
    CSurfaceInfo(const char* name, const char* comment, const IConstParamInfo& xInfo, const IConstParamInfo& yInfo,
                 const IConstParamInfo& zInfo);
    CSurfaceInfo(const CSurfaceInfo& other);
    explicit CSurfaceInfo(const IConstSurfaceInfo& other);

    /// Fires the change event once. From now on this description has a default surface of its own.
    CSurfaceInfo& operator=(const CSurfaceInfo& other);

    const IConstParamInfo& GetXInfo() const override;
    const IConstParamInfo& GetYInfo() const override;
    const IConstParamInfo& GetZInfo() const override;
    const Math::IBinaryFunction& GetDefaultSurface() const override;

    void SetXInfo(const IConstParamInfo& info);
    void SetYInfo(const IConstParamInfo& info);
    void SetZInfo(const IConstParamInfo& info);
};

}
