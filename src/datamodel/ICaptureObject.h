#pragma once

#include "core/IDisconnect.h"
#include "core/TypeInfo.h"
#include "datamodel/ICaptureValue.h"

namespace Nexel::Math {
class IFunction;
class IBinaryFunction;
}

namespace Nexel::DataModel {

/// A capture object: a value with its description, its change event and its edit gesture. Everything that is shown,
/// edited, automated, linked or saved travels through one of these two interfaces.
///
/// Each object belongs to one thread, and its events fire there, synchronously, after the change. What `GetValue`
/// returns by reference or pointer is valid until the value changes again.
template <class T, class TInfo>
class TIConstCaptureObject : public virtual TIConstCaptureValue<T> {
public:
    using Value = T;
    using Info = TInfo;

    /// Lives as long as the capture object.
    virtual const TInfo& GetInfo() const = 0;
};

template <class T, class TInfo>
class TICaptureObject : public virtual TIConstCaptureObject<T, TInfo>, public virtual TICaptureValue<T> {};

/// A capture object that presents something else. After `Disconnect` it no longer touches what it presented.
template <class T, class TInfo>
class TIConstCaptureObjectWrapper : public virtual Core::IDisconnect, public virtual TIConstCaptureObject<T, TInfo> {};

template <class T, class TInfo>
class TICaptureObjectWrapper : public virtual TIConstCaptureObjectWrapper<T, TInfo>, public virtual TICaptureObject<T, TInfo> {};

namespace Objects {
class IConstParamInfo;
class IConstCurveInfo;
class IConstSurfaceInfo;
class IConstStringInfo;
class IConstCustomPropertyInfo;
class IDynamicPropertyValue;
}

using IConstCaptureParam = TIConstCaptureObject<double, Objects::IConstParamInfo>;
using ICaptureParam = TICaptureObject<double, Objects::IConstParamInfo>;
using IConstCaptureCurve = TIConstCaptureObject<const Math::IFunction&, Objects::IConstCurveInfo>;
using ICaptureCurve = TICaptureObject<const Math::IFunction&, Objects::IConstCurveInfo>;
using IConstCaptureSurface = TIConstCaptureObject<const Math::IBinaryFunction&, Objects::IConstSurfaceInfo>;
using ICaptureSurface = TICaptureObject<const Math::IBinaryFunction&, Objects::IConstSurfaceInfo>;
using IConstCaptureString = TIConstCaptureObject<const char*, Objects::IConstStringInfo>;
using ICaptureString = TICaptureObject<const char*, Objects::IConstStringInfo>;
using IConstCaptureCustomProperty = TIConstCaptureObject<const Objects::IDynamicPropertyValue&, Objects::IConstCustomPropertyInfo>;
using ICaptureCustomProperty = TICaptureObject<const Objects::IDynamicPropertyValue&, Objects::IConstCustomPropertyInfo>;

}

namespace Nexel::Runtime {

#define NEXEL_CAPTURE_TYPE(TYPE, ID)               \
    template <>                                    \
    struct TTypeTexts<DataModel::TYPE> {           \
        static constexpr const char* name = #TYPE; \
        static constexpr const char* id = ID;      \
    }

NEXEL_CAPTURE_TYPE(IConstCaptureParam, "{99671D9A-E4F3-4fd8-BCCD-6F28E23A6B3F}");
NEXEL_CAPTURE_TYPE(ICaptureParam, "{0EDF723E-2CF6-4a83-A57A-8BEA35A7C866}");
NEXEL_CAPTURE_TYPE(IConstCaptureCurve, "{AAFF14E1-90D5-4e7b-96A5-FB6FE8A42F04}");
NEXEL_CAPTURE_TYPE(ICaptureCurve, "{AED469E0-03FF-49c1-B1C6-EE8EFB1A691B}");
NEXEL_CAPTURE_TYPE(IConstCaptureSurface, "{72BCFC64-1048-4321-BA13-3A56808BD2F3}");
NEXEL_CAPTURE_TYPE(ICaptureSurface, "{98B642F9-935C-4f63-94FD-66A23E6E11B2}");
NEXEL_CAPTURE_TYPE(IConstCaptureString, "{30196F3F-B5D5-4571-930A-83D3F0E32D16}");
NEXEL_CAPTURE_TYPE(ICaptureString, "{1D41C51D-D802-4836-BFC9-14D33EDE6974}");
NEXEL_CAPTURE_TYPE(IConstCaptureCustomProperty, "{3DBC9638-F75F-40c4-866D-74377031ECC8}");
NEXEL_CAPTURE_TYPE(ICaptureCustomProperty, "{D6F430BF-27F2-4412-95D9-BFCACAB3FDDD}");

#undef NEXEL_CAPTURE_TYPE

}
