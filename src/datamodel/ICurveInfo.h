#pragma once

#include "datamodel/IObjectInfo.h"

namespace Nexel::Math {
class IFunction;
}

namespace Nexel::DataModel::Objects {

class IConstParamInfo;

/// Describes a function y = f(x). Name and comment may be null.
class IConstCurveInfo : public virtual IConstObjectInfo {
public:
    virtual const IConstParamInfo& GetXInfo() const = 0;
    virtual const IConstParamInfo& GetYInfo() const = 0;

    /// Belongs to the description. Where none was given, a constant at the default value of the y axis.
    virtual const Math::IFunction& GetDefaultCurve() const = 0;
};

}
