#pragma once

#include "datamodel/CurveInfo.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"
#include "datamodel/SurfaceInfo.h"

namespace Nexel::DataModel {

/// The class of a description that is known by its interface: `TInfoOf<IConstParamInfo>` is CParamInfo. Assigning one to
/// another copies everything and fires the change event once.
template <class I>
struct TInfoClass;
template <>
struct TInfoClass<Objects::IConstParamInfo> {
    using Type = Objects::CParamInfo;
};
template <>
struct TInfoClass<Objects::IConstCurveInfo> {
    using Type = Objects::CCurveInfo;
};
template <>
struct TInfoClass<Objects::IConstSurfaceInfo> {
    using Type = Objects::CSurfaceInfo;
};
template <>
struct TInfoClass<Objects::IConstStringInfo> {
    using Type = Objects::CStringInfo;
};
template <>
struct TInfoClass<Objects::IConstCustomPropertyInfo> {
    using Type = Objects::CCustomPropertyInfo;
};

template <class I>
using TInfoOf = typename TInfoClass<I>::Type;

template <class I>
TInfoOf<I> CopyInfo(const I& info) {
    if constexpr (requires { TInfoOf<I>(info); }) {
        return TInfoOf<I>(info);
    } else {
        TInfoOf<I> copy;
        copy.Copy(info);
        return copy;
    }
}

}
