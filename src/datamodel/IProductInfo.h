#pragma once

#include "datamodel/IObjectInfo.h"

namespace Nexel::DataModel::Objects {

/// What a product is called and who makes it. No text is null.
class IConstProductInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetManufacturer() const = 0;
    /// The name if there is no short one.
    virtual const char* GetShortName() const = 0;
    virtual const char* GetVersion() const = 0;
    virtual const char* GetCopyright() const = 0;
};

}
