#pragma once

#include "audio/IFilterProperties.h"
#include "core/CharString.h"
#include "core/IDynamicPropertyValue.h"
#include "core/RefCountItem.h"
#include "core/StringFunctions.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/StringInfo.h"
#include "datamodel/SurfaceInfo.h"
#include "math/IFunction.h"

namespace Nexel::Audio::Plugin {

// What the thread-safe objects must know of the kinds of values that they hold: curves, surfaces, texts and custom
// properties. `T` is the value as it is handed around.

/// Objects that are known by an interface and copied with `Clone`.
template <class T>
struct TMTCaptureKind;

template <class Object>
struct TMTCaptureKind<const Object&> {
    using Copy = Object*;
    using Item = Core::MTRefCountItem<const Object&, Core::OwnedPtr<const Object>>;
    /// Points to a value that somebody else owns, or to none.
    using Pointer = const Object*;

    static Pointer ToPointer(const Object& value) { return &value; }
    static const Object& ToValue(Pointer value) { return *value; }
    static Copy CopyOf(Pointer value) { return value ? value->Clone() : nullptr; }
    static void Delete(Copy copy) { delete copy; }
    static Item* Adopt(Copy copy) { return new Item(copy); }

    /// Functions can't be compared, so another function always counts as another value.
    static bool IsEqual(const Object& value, const Object& held) {
        if constexpr (requires { value.IsEqual(held); })
            return value.IsEqual(held);
        else
            return &value == &held;
    }
};

template <>
struct TMTCaptureKind<const char*> {
    using Copy = char*;
    using Item = Core::MTRefCountItem<const char*, Core::CCharString>;
    using Pointer = const char*;

    static Pointer ToPointer(const char* value) { return value; }
    static const char* ToValue(Pointer value) { return value; }
    static Copy CopyOf(Pointer value) { return value ? Core::CCharString(value).Duplicate() : nullptr; }
    static void Delete(Copy copy) { delete[] copy; }
    static Item* Adopt(Copy copy) { return new Item(copy, true); }
    static bool IsEqual(const char* value, const char* held) { return Core::StrEquals(value, held); }
};

inline const char* GetDefaultOf(const DataModel::Objects::IConstStringInfo& info) {
    return info.GetDefaultValue();
}
inline const Math::IFunction& GetDefaultOf(const DataModel::Objects::IConstCurveInfo& info) {
    return info.GetDefaultCurve();
}
inline const Math::IBinaryFunction& GetDefaultOf(const DataModel::Objects::IConstSurfaceInfo& info) {
    return info.GetDefaultSurface();
}
/// A property without a default starts as its kind of value does.
inline const DataModel::Objects::IDynamicPropertyValue& GetDefaultOf(const DataModel::Objects::IConstCustomPropertyInfo& info) {
    const DataModel::Objects::IDynamicPropertyValue* value = info.GetDefaultValue();
    return value ? *value : info.GetValuePrototype();
}

template <class CInfo, class TInfo>
void CopyInfo(CInfo& target, const TInfo& source) {
    if constexpr (requires { CInfo(source); })
        target = CInfo(source);
    else
        target.Copy(source);
}

}
