#pragma once

#include <memory>

#include "core/IDynamicObject.h"
#include "core/IDynamicPropertyValue.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ICurveInfo.h"
#include "datamodel/ICustomPropertyInfo.h"
#include "datamodel/IParamInfo.h"
#include "datamodel/IStringInfo.h"
#include "datamodel/ISurfaceInfo.h"
#include "math/IFunction.h"

namespace Nexel::AppEngine {

// What can be done with the value of a model object whatever its kind. `W` is one of the five writable interfaces.

/// The read-only interface that belongs to a writable one.
template <class W>
using TConstOf = DataModel::TIConstCaptureObject<typename W::Value, typename W::Info>;

inline void SetToDefault(DataModel::ICaptureParam& object) {
    object.SetValue(object.GetInfo().GetDefaultValue());
}
inline void SetToDefault(DataModel::ICaptureString& object) {
    object.SetValue(object.GetInfo().GetDefaultValue());
}
inline void SetToDefault(DataModel::ICaptureCurve& object) {
    object.SetValue(object.GetInfo().GetDefaultCurve());
}
inline void SetToDefault(DataModel::ICaptureSurface& object) {
    object.SetValue(object.GetInfo().GetDefaultSurface());
}
/// A property without a default keeps its value.
inline void SetToDefault(DataModel::ICaptureCustomProperty& object) {
    if (const DataModel::Objects::IDynamicPropertyValue* value = object.GetInfo().GetDefaultValue())
        object.SetValue(*value);
}

/// Calls `operation(W&)` for each writable interface that the object offers, until one answers true, and answers that.
template <class Operation>
bool ForValueInterfaces(Runtime::IDynamicObject& object, Operation operation) {
    using namespace DataModel;
    const auto visit = [&]<class W>(std::type_identity<W>) {
        W* value = Runtime::QueryObject<W>(object);
        return value && operation(*value);
    };
    return visit(std::type_identity<ICaptureParam>()) || visit(std::type_identity<ICaptureString>()) ||
           visit(std::type_identity<ICaptureCurve>()) || visit(std::type_identity<ICaptureSurface>()) ||
           visit(std::type_identity<ICaptureCustomProperty>());
}

}
