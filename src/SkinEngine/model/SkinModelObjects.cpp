// How objects are registered in a skin model, and the parts that are registered with them.

#include <algorithm>
#include <cstring>
#include <limits>
#include <memory>
#include <type_traits>

#include "core/IRefreshTime.h"
#include "core/Ownership.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/ICurveInfo.h"
#include "datamodel/ISurfaceInfo.h"
#include "math/ValueType.h"
#include "SkinEngine/model/EventProvidersMux.h"
#include "SkinEngine/model/Join.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using Core::CCharString;
using Core::IEventProvider;
using Objects::CParamInfo;
using Objects::IConstParamInfo;

bool IsWanted(const ISkinModelExposure* filter, const CCharString& name) {
    return !filter || filter->IsExposed(name.GetString());
}

template <class I>
void AddInterface(Runtime::CDynamicObject& entry, I* part, bool owned = false) {
    entry.AddObject(new Core::TOwnership<I>(part, owned), Runtime::TypeIdOf<I>());
}

template <class I, class T>
void AddInterfaceOf(Runtime::CDynamicObject& entry, T* object) {
    if constexpr (std::is_convertible_v<T*, I*>)
        AddInterface<I>(entry, object);
}

/// The interfaces that the object's static type offers, for everybody who finds it by name.
template <class T>
Runtime::CDynamicObject* CreateEntry(T* object) {
    const auto entry = new Runtime::CDynamicObject;
    const auto add = [&]<class... I>(std::type_identity<I>...) { (AddInterfaceOf<I>(*entry, object), ...); };
    add(std::type_identity<Core::IValueChangedEventProvider>(), std::type_identity<Core::IRefreshTime>(),
        std::type_identity<IConstCaptureParam>(), std::type_identity<ICaptureParam>(), std::type_identity<IConstCaptureCurve>(),
        std::type_identity<ICaptureCurve>(), std::type_identity<IConstCaptureSurface>(), std::type_identity<ICaptureSurface>(),
        std::type_identity<IConstCaptureString>(), std::type_identity<ICaptureString>(),
        std::type_identity<IConstCaptureCustomProperty>(), std::type_identity<ICaptureCustomProperty>(),
        std::type_identity<Objects::IConstAction>(), std::type_identity<IConstCollection>(), std::type_identity<ICollection>(),
        std::type_identity<IConstObjectsGroup>(), std::type_identity<IObjectsGroup>());
    return entry;
}

bool ExposeInfo(const IConstParamInfo& info, const char* name, const char* suffix, ISkinDynamicObjectsDictionary& dictionary,
                const ISkinModelExposure* filter) {
    const CCharString fullName = Join({name, suffix});
    if (!IsWanted(filter, fullName))
        return true;
    const auto entry = new Runtime::CDynamicObject;
    AddInterface(*entry, const_cast<IConstParamInfo*>(&info));
    return dictionary.AddObject(fullName.GetString(), entry, true);
}

bool ExposeParamInfo(const IConstCaptureParam& param, const char* name, ISkinDynamicObjectsDictionary& dictionary,
                     const ISkinModelExposure* filter) {
    return ExposeInfo(param.GetInfo(), name, ".info", dictionary, filter);
}

bool ExposeCurveInfo(const IConstCaptureCurve& curve, const char* name, ISkinDynamicObjectsDictionary& dictionary,
                     const ISkinModelExposure* filter) {
    return ExposeInfo(curve.GetInfo().GetXInfo(), name, ".x_info", dictionary, filter) &&
           ExposeInfo(curve.GetInfo().GetYInfo(), name, ".y_info", dictionary, filter);
}

bool ExposeSurfaceInfo(const IConstCaptureSurface& surface, const char* name, ISkinDynamicObjectsDictionary& dictionary,
                       const ISkinModelExposure* filter) {
    return ExposeInfo(surface.GetInfo().GetXInfo(), name, ".x_info", dictionary, filter) &&
           ExposeInfo(surface.GetInfo().GetYInfo(), name, ".y_info", dictionary, filter) &&
           ExposeInfo(surface.GetInfo().GetZInfo(), name, ".z_info", dictionary, filter);
}

/// A field of a parameter's description that is a number itself. A bound has no range but its own value.
struct SNumberField {
    const char* suffix;
    const char* nameEnd;
    bool isBound;
    double (IConstParamInfo::*get)() const;
    void (Objects::IParamInfo::*set)(double);
};

constexpr SNumberField kNumberFields[] = {
    {".default", " Default", false, &IConstParamInfo::GetDefaultValue, &Objects::IParamInfo::SetDefaultValue},
    {".min", " Min", true, &IConstParamInfo::GetMin, &Objects::IParamInfo::SetMin},
    {".max", " Max", true, &IConstParamInfo::GetMax, &Objects::IParamInfo::SetMax},
};

CParamInfo DescribeField(const IConstParamInfo& info, const SNumberField& field, bool editable) {
    CParamInfo description(info);
    const double value = (info.*field.get)();
    description.SetName(Join({info.GetName(), field.nameEnd}).GetString());
    description.SetDefaultValue(value);
    if (editable || field.isBound) {
        constexpr double kMax = std::numeric_limits<double>::max();
        description.SetMin(editable ? -kMax : value);
        description.SetMax(editable ? kMax : value);
    }
    return description;
}

/// Presents a field of a description, which can be written to when the description can.
template <class T, class Info, class Getter, class Setter>
auto WrapField(Info& info, Getter get, Setter set) {
    if constexpr (std::is_const_v<Info>)
        return std::make_unique<TConstCaptureValueWrapper<T>>(&info, get, &info.GetChangeEvent());
    else
        return std::make_unique<TCaptureValueWrapper<T>>(&info, get, set, &info.GetChangeEvent());
}

/// Whether an object is being edited, as a parameter. The event that it follows goes after it.
struct SCaptureEvents {
    explicit SCaptureEvents(const Core::IConstCapture& source) : event(source.GetBeginCaptureEvent(), source.GetEndCaptureEvent()) {}
    CEventProvidersMux event;
};

class CCapturingState : private SCaptureEvents, public TConstCaptureValueWrapper<double> {
public:
    explicit CCapturingState(const Core::IConstCapture& source)
        : SCaptureEvents(source), TConstCaptureValueWrapper(&source, &Core::IConstCapture::IsCaptured, &event) {}
};

/// In bytes.
int GetLength(const IConstCaptureString* source) {
    const char* text = source->GetValue();
    return text ? static_cast<int>(std::min<std::size_t>(std::strlen(text), std::numeric_limits<int>::max())) : 0;
}

/// Registers the parts of one object, each under the object's name and a suffix. Every operation tries all that it has to
/// register, and answers whether no name was taken.
class CObjectParts {
public:
    CObjectParts(ISkinModel& model, const char* name, const ISkinModelExposure* filter)
        : m_model(model), m_name(name), m_filter(filter) {}

    bool ExposeValueChangedEvent(const Core::IValueChangedEventProvider& source) {
        const CCharString fullName = Join({m_name, ".value_changed"});
        return !IsWanted(m_filter, fullName) ||
               m_model.AddEvent(fullName.GetString(), &source.GetValueChangedEvent(), m_filter, false);
    }

    bool ExposeCapturingState(const Core::IConstCapture& source) {
        return Expose(".capturing", [&] {
            auto part = std::make_unique<CCapturingState>(source);
            part->GetWritableInfo() = CParamInfo(Objects::kTwoState, 0.0, 1.0, 0.0, Join({m_name, " Capturing"}).GetString(), "", "");
            return part;
        });
    }

    bool ExposeRunningState(const Objects::IConstAction& source) {
        return Expose(".running", [&] {
            auto part = std::make_unique<TConstCaptureValueWrapper<double>>(&source, &Objects::IConstAction::IsRunning,
                                                                            &source.GetRunEvent());
            part->GetWritableInfo() = CParamInfo(Objects::kTwoState, 0.0, 1.0, 0.0, " Running", "", "");
            return part;
        });
    }

    bool ExposeParamDescription(const IConstCaptureParam& param) { return ExposeFields(param.GetInfo(), param); }
    bool ExposeEditableParamDescription(Objects::CCaptureParam& param) {
        return ExposeFields<Objects::IParamInfo>(param.GetWritableInfo(), param);
    }

    bool ExposeStringLength(const IConstCaptureString& source) {
        const bool ok = Expose(".length", [&] {
            auto part = std::make_unique<TConstCaptureValueWrapper<double>>(&source, &GetLength, &source.GetValueChangedEvent());
            part->GetWritableInfo() = CParamInfo(Objects::kReal, 0.0, 1e16, 0.0,
                                                 Join({source.GetInfo().GetName(), " Length"}).GetString(), "", "");
            return part;
        });
        return ExposeCapturingState(source) && ok;
    }

private:
    template <class Create>
    bool Expose(const char* suffix, Create create) {
        const CCharString fullName = Join({m_name, suffix});
        if (!IsWanted(m_filter, fullName))
            return true;
        auto part = create();
        if (!m_model.GetObjects().AddObject(fullName.GetString(), CreateEntry(part.get()), true))
            return false;
        CObjectParts(m_model, fullName.GetString(), m_filter).ExposeValueChangedEvent(*part);
        m_model.AddDestroyable(new CoreUtilities::TDestroyAdapter(part.release()));
        return true;
    }

    template <class Info, class Getter, class Setter>
    bool ExposeText(const char* suffix, const char* nameEnd, Info& info, Getter get, Setter set) {
        return Expose(suffix, [&] {
            auto part = WrapField<const char*>(info, get, set);
            part->GetWritableInfo().SetName(Join({info.GetName(), nameEnd}).GetString());
            part->GetWritableInfo().SetDefaultValue(std::invoke(get, info));
            return part;
        });
    }

    template <class Info>
    bool ExposeFields(Info& info, const Core::IConstCapture& param) {
        bool ok = true;
        for (const SNumberField& field : kNumberFields)
            ok = Expose(field.suffix,
                        [&] {
                            auto part = WrapField<double>(info, field.get, field.set);
                            part->GetWritableInfo() = DescribeField(info, field, !std::is_const_v<Info>);
                            return part;
                        }) &&
                 ok;
        ok = ExposeText(".unit", " Unit", info, &IConstParamInfo::GetUnit, &Objects::IParamInfo::SetUnit) && ok;
        ok = ExposeText(".name", " Name", info, &IConstObjectInfo::GetName, &IObjectInfo::SetName) && ok;
        return ExposeCapturingState(param) && ok;
    }

    ISkinModel& m_model;
    const char* m_name;
    const ISkinModelExposure* m_filter;
};

template <class T>
bool ExposeInfos(const T& object, const char* name, ISkinDynamicObjectsDictionary& dictionary, const ISkinModelExposure* filter) {
    if constexpr (std::is_base_of_v<IConstCaptureParam, T>)
        return ExposeParamInfo(object, name, dictionary, filter);
    if constexpr (std::is_base_of_v<IConstCaptureCurve, T>)
        return ExposeCurveInfo(object, name, dictionary, filter);
    if constexpr (std::is_base_of_v<IConstCaptureSurface, T>)
        return ExposeSurfaceInfo(object, name, dictionary, filter);
    return true;
}

template <class T>
bool ExposeParts(T& object, CObjectParts parts) {
    bool ok = true;
    if constexpr (std::is_same_v<T, Objects::CCaptureParam>)
        ok = parts.ExposeEditableParamDescription(object);
    else if constexpr (std::is_base_of_v<IConstCaptureParam, T>)
        ok = parts.ExposeParamDescription(object);
    else if constexpr (std::is_base_of_v<IConstCaptureString, T>)
        ok = parts.ExposeStringLength(object);
    else if constexpr (std::is_base_of_v<Objects::IConstAction, T>)
        ok = parts.ExposeRunningState(object);
    if constexpr (std::is_base_of_v<Core::IValueChangedEventProvider, T>)
        ok = parts.ExposeValueChangedEvent(object) && ok;
    return ok;
}

}

template <class T>
bool CSkinModel::Register(const char* name, T* object, const ISkinModelExposure* filter, bool owned) {
    const bool isWanted = !filter || filter->IsExposed(name);
    const bool added = isWanted && m_objects.AddObject(name, CreateEntry(object), true);

    // Before the parts are, because they observe the object and have to go first.
    if (owned)
        AddDestroyable(new CoreUtilities::TDestroyAdapter(object));

    // Whatever stays with the model must let go of its sources before they are deleted, also without a name.
    if constexpr (std::is_base_of_v<Core::IDisconnect, T>)
        if (added || owned)
            m_links.push_back(object);
    if constexpr (std::is_base_of_v<IProxyValueUpdate, T>)
        if (added)
            m_proxies.push_back(object);

    return added == isWanted && ExposeInfos(*object, name, m_objects, filter) &&
           ExposeParts(*object, CObjectParts(*this, name, filter));
}

#define NEXEL_DEFINE_OPERATION(NAME, TYPE)                                                                \
    bool CSkinModel::NAME(const char* name, TYPE* object, const ISkinModelExposure* filter, bool owned) { \
        return Register(name, object, filter, owned);                                                     \
    }
NEXEL_SKIN_MODEL_OBJECTS(NEXEL_DEFINE_OPERATION)
#undef NEXEL_DEFINE_OPERATION

bool CSkinModel::AddEvent(const char* name, IEventProvider* event, const ISkinModelExposure*, bool owned) {
    const auto entry = new Runtime::CDynamicObject;
    AddInterface(*entry, event, owned);
    return m_objects.AddObject(name, entry, true);
}

}
