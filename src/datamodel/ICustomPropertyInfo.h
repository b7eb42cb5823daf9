#pragma once

#include "datamodel/IObjectInfo.h"

namespace Nexel::Runtime {
class INamedObjectsFactory;
}

namespace Nexel::DataModel::Objects {

class IDynamicPropertyValue;

/// Describes a value of a kind that the data model does not know, such as a routing table. Its texts are never null.
class IConstCustomPropertyInfo : public virtual IConstObjectInfo {
public:
    /// A value of the described kind.
    virtual const IDynamicPropertyValue& GetValuePrototype() const = 0;

    /// Null when there is none.
    virtual const IDynamicPropertyValue* GetDefaultValue() const = 0;

    /// Objects by name that tell more about the property, for values that ask for them; mostly null.
    virtual Runtime::INamedObjectsFactory* GetMetadata() const = 0;
};

}
