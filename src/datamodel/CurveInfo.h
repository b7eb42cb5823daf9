#pragma once

#include "datamodel/FunctionInfo.h"
#include "datamodel/ICurveInfo.h"
#include "math/IFunction.h"

namespace Nexel::Math {
class CConstantFunction;
}

namespace Nexel::DataModel::Objects {

/// Copies hold clones of the default curve and leave the listeners behind. The change event also fires when an axis changes.
class CCurveInfo : public virtual IConstCurveInfo, public TFunctionInfo<Math::IFunction, Math::CConstantFunction, 2> {
public:
    /// Both axes start real-valued with range and default 0.
    explicit CCurveInfo(const char* name = "", const char* comment = "");

    /// Copies the axes and clones the default curve, which may be null.
    CCurveInfo(const char* name, const char* comment, const IConstParamInfo& xInfo, const IConstParamInfo& yInfo,
               const Math::IFunction* defaultCurve = nullptr);
    CCurveInfo(const CCurveInfo& other);
    explicit CCurveInfo(const IConstCurveInfo& other);
    CCurveInfo& operator=(const CCurveInfo& other);

    const IConstParamInfo& GetXInfo() const override;
    const IConstParamInfo& GetYInfo() const override;
    const Math::IFunction& GetDefaultCurve() const override;

    void SetXInfo(const IConstParamInfo& info);
    void SetYInfo(const IConstParamInfo& info);

    /// Fires the change event once. From now on this description has a default curve of its own.
    void Copy(const IConstCurveInfo& other);
};

}
