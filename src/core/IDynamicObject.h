#pragma once

#include "core/TypeInfo.h"

namespace Nexel::Runtime {

/// An object that hands out its interfaces by identifier.
class IDynamicObject {
public:
    static constexpr const char* kTypeName = "Runtime::IDynamicObject";
    static constexpr const char* kTypeId = "{D8677D56-C42F-4831-BB39-F0F1036244A9}";

    /// The part of that name, usually an interface identifier: a pointer to exactly that interface, or null.
    virtual const void* GetObject(const char* name) const = 0;
    virtual void* GetObject(const char* name) = 0;
    virtual ~IDynamicObject() = default;
};

/// The object seen as interface I, or null when it does not offer it.
template <class I>
I* QueryObject(IDynamicObject& object) {
    return static_cast<I*>(object.GetObject(TypeIdOf<I>()));
}

template <class I>
const I* QueryObject(const IDynamicObject& object) {
    return static_cast<const I*>(object.GetObject(TypeIdOf<I>()));
}

}
