#pragma once

#include "datamodel/IObjectInfo.h"

namespace Nexel::Math {
class IBinaryFunction;
}

namespace Nexel::DataModel::Objects {

class IConstParamInfo;

/// Describes a function z = f(x, y). Name and comment may be null.
class IConstSurfaceInfo : public virtual IConstObjectInfo {
public:
    virtual const IConstParamInfo& GetXInfo() const = 0;
    virtual const IConstParamInfo& GetYInfo() const = 0;
    virtual const IConstParamInfo& GetZInfo() const = 0;

    /// Belongs to the description. Where none was given, a constant at the default value of the z axis.
    virtual const Math::IBinaryFunction& GetDefaultSurface() const = 0;
};

}
