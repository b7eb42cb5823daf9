#pragma once

#include <type_traits>

#include "core/DynamicObject.h"
#include "core/IEventProvider.h"
#include "datamodel/IAction.h"
#include "datamodel/ICaptureObject.h"
#include "SkinEngine/model/ICollection.h"

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::DataModel {
class IObjectsGroup;
}

namespace Nexel::AppEngine {

/// The named objects of a skin model or of a group, with news of what comes and goes.
class ISkinDynamicObjectsDictionary : public virtual Runtime::IDynamicObjectsDictionary {
public:
    struct Entry {
        /// Good during the notification only.
        const char* name;
        Runtime::IDynamicObject* object;
    };
    using CEntryEvent = Core::TIArgEventProvider<Entry&>;

    /// Where refused names and failed lookups are reported, if anywhere. Returns the log before.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    virtual Core::IMessageLog* GetMessageLog() const = 0;

    /// After an object was added.
    virtual CEntryEvent& GetEntryAddedEvent() const = 0;
    /// Before an object goes. The listener must leave the dictionary alone.
    virtual CEntryEvent& GetEntryRemovedEvent() const = 0;
};

/// What messages call an object of that interface.
template <class I>
inline constexpr const char* kKindWord = Runtime::TTypeTexts<I>::name;
template <>
inline constexpr const char* kKindWord<DataModel::ICaptureParam> = "parameter";
template <>
inline constexpr const char* kKindWord<DataModel::ICaptureCurve> = "curve";
template <>
inline constexpr const char* kKindWord<DataModel::ICaptureSurface> = "surface";
template <>
inline constexpr const char* kKindWord<DataModel::ICaptureString> = "string";
template <>
inline constexpr const char* kKindWord<DataModel::ICaptureCustomProperty> = "custom property";
template <>
inline constexpr const char* kKindWord<DataModel::ICollection> = "collection";
template <>
inline constexpr const char* kKindWord<DataModel::IObjectsGroup> = "group";
template <>
inline constexpr const char* kKindWord<DataModel::IConstCaptureParam> = "read only parameter";
template <>
inline constexpr const char* kKindWord<DataModel::IConstCaptureCurve> = "read only curve";
template <>
inline constexpr const char* kKindWord<DataModel::IConstCaptureSurface> = "read only surface";
template <>
inline constexpr const char* kKindWord<DataModel::IConstCaptureString> = "read only string";
template <>
inline constexpr const char* kKindWord<DataModel::IConstCaptureCustomProperty> = "read only custom property";
template <>
inline constexpr const char* kKindWord<DataModel::IConstCollection> = "read only collection";
template <>
inline constexpr const char* kKindWord<Core::IEventProvider> = "event";
template <>
inline constexpr const char* kKindWord<DataModel::Objects::IConstAction> = "action";
template <>
inline constexpr const char* kKindWord<DataModel::Objects::IConstParamInfo> = "parameter info";

// `kind` null: the object does not exist, else it is of another kind.
void ReportUnknownObject(const ISkinDynamicObjectsDictionary& dictionary, const char* name, const char* kind);

/// Finds an object and asks it for interface I; null when it does not exist or does not offer it, which is then reported
/// to the dictionary's log when that is wanted.
template <class I>
I* GetDynamicObject(const ISkinDynamicObjectsDictionary& dictionary, const char* name, bool report = true) {
    Runtime::IDynamicObject* object = dictionary.GetObject(name);
    if (!object) {
        if (report)
            ReportUnknownObject(dictionary, name, nullptr);
        return nullptr;
    }
    if constexpr (std::is_same_v<I, Runtime::IDynamicObject>) {
        return object;
    } else {
        I* found = Runtime::QueryObject<I>(*object);
        if (!found && report)
            ReportUnknownObject(dictionary, name, kKindWord<I>);
        return found;
    }
}

}
