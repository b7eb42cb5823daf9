#pragma once

#include "core/IDynamicObject.h"
#include "core/ISerializable.h"

namespace Nexel::DataModel::Objects {

/// The value of a custom property: something the data model knows only as an object that can be copied, compared
/// and saved by type. Values are exchanged by `Clone`. Asked by `GetObject` for the identifier of its class, a value
/// answers with itself.
class IDynamicPropertyValue : public virtual Runtime::IDynamicObject, public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* kTypeName = "IDynamicPropertyValue";
    static constexpr const char* kTypeId = "{DED55871-A4C3-4ccf-856E-9EBFB0637FD9}";

    /// A new value of the same class and content, owned by the caller.
    virtual IDynamicPropertyValue* Clone() const = 0;

    virtual bool IsEqual(const IDynamicPropertyValue& other) const = 0;
};

}
