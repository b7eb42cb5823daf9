#pragma once

#include <concepts>

#include "core/Enable.h"
#include "core/IDisconnect.h"
#include "core/ISerializable.h"
#include "datamodel/Forward.h"
#include "datamodel/IAction.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ICaptureObjectProxy.h"
#include "datamodel/ObjectHold.h"
#include "SkinEngine/model/Forward.h"
#include "SkinEngine/model/IObjectsGroup.h"
#include "SkinEngine/model/ISkinModelExposure.h"

namespace Nexel::Core {
class IDestroy;
}

namespace Nexel::System {
class IThreadInvoker;
class ITimerProvider;
}

namespace Nexel::DataModel {
class IDisconnectAndPause;
}

namespace Nexel::DataModel::Objects {
class CCaptureParam;
}

namespace Nexel::AppEngine {

// The forms in which objects come to a model. Links observe other objects and must be disconnected from them; proxies
// and timer proxies stand for objects of other threads.

template <class C>
using TConstLink = DataModel::TIConstCaptureObjectWrapper<typename C::Value, typename C::Info>;
template <class W>
using TLink = DataModel::TICaptureObjectWrapper<typename W::Value, typename W::Info>;
template <class C>
using TConstProxy = DataModel::TIConstCaptureObjectProxy<C>;
template <class W>
using TProxy = DataModel::TICaptureObjectProxy<DataModel::TIConstCaptureObject<typename W::Value, typename W::Info>, W>;
template <class C>
using TConstTimerProxy = DataModel::TIConstCaptureObjectTimerProxy<C>;
template <class W>
using TTimerProxy = DataModel::TICaptureObjectTimerProxy<DataModel::TIConstCaptureObject<typename W::Value, typename W::Info>, W>;

/// Every way to register an object, with the type that it takes.
#define NEXEL_SKIN_MODEL_OBJECTS(OPERATION)                                                               \
    OPERATION(AddEditableParam, DataModel::Objects::CCaptureParam)                                        \
    OPERATION(AddParam, TLink<DataModel::ICaptureParam>)                                                  \
    OPERATION(AddParamProxy, TProxy<DataModel::ICaptureParam>)                                            \
    OPERATION(AddParamTimerProxy, TTimerProxy<DataModel::ICaptureParam>)                                  \
    OPERATION(AddConstParam, DataModel::IConstCaptureParam)                                               \
    OPERATION(AddConstParamLink, TConstLink<DataModel::IConstCaptureParam>)                               \
    OPERATION(AddConstParamProxy, TConstProxy<DataModel::IConstCaptureParam>)                             \
    OPERATION(AddConstParamTimerProxy, TConstTimerProxy<DataModel::IConstCaptureParam>)                   \
    OPERATION(AddCurve, DataModel::ICaptureCurve)                                                         \
    OPERATION(AddCurveProxy, TProxy<DataModel::ICaptureCurve>)                                            \
    OPERATION(AddCurveTimerProxy, TTimerProxy<DataModel::ICaptureCurve>)                                  \
    OPERATION(AddConstCurve, DataModel::IConstCaptureCurve)                                               \
    OPERATION(AddConstCurveLink, TConstLink<DataModel::IConstCaptureCurve>)                               \
    OPERATION(AddConstCurveProxy, TConstProxy<DataModel::IConstCaptureCurve>)                             \
    OPERATION(AddConstCurveTimerProxy, TConstTimerProxy<DataModel::IConstCaptureCurve>)                   \
    OPERATION(AddString, DataModel::ICaptureString)                                                       \
    OPERATION(AddStringLink, TLink<DataModel::ICaptureString>)                                            \
    OPERATION(AddStringProxy, TProxy<DataModel::ICaptureString>)                                          \
    OPERATION(AddStringTimerProxy, TTimerProxy<DataModel::ICaptureString>)                                \
    OPERATION(AddConstString, DataModel::IConstCaptureString)                                             \
    OPERATION(AddConstStringLink, TConstLink<DataModel::IConstCaptureString>)                             \
    OPERATION(AddConstStringProxy, TConstProxy<DataModel::IConstCaptureString>)                           \
    OPERATION(AddConstStringTimerProxy, TConstTimerProxy<DataModel::IConstCaptureString>)                 \
    OPERATION(AddSurface, DataModel::ICaptureSurface)                                                     \
    OPERATION(AddSurfaceProxy, TProxy<DataModel::ICaptureSurface>)                                        \
    OPERATION(AddSurfaceTimerProxy, TTimerProxy<DataModel::ICaptureSurface>)                              \
    OPERATION(AddConstSurface, DataModel::IConstCaptureSurface)                                           \
    OPERATION(AddConstSurfaceLink, TConstLink<DataModel::IConstCaptureSurface>)                           \
    OPERATION(AddConstSurfaceProxy, TConstProxy<DataModel::IConstCaptureSurface>)                         \
    OPERATION(AddConstSurfaceTimerProxy, TConstTimerProxy<DataModel::IConstCaptureSurface>)               \
    OPERATION(AddCustomProperty, DataModel::ICaptureCustomProperty)                                       \
    OPERATION(AddCustomPropertyProxy, TProxy<DataModel::ICaptureCustomProperty>)                          \
    OPERATION(AddCustomPropertyTimerProxy, TTimerProxy<DataModel::ICaptureCustomProperty>)                \
    OPERATION(AddConstCustomProperty, DataModel::IConstCaptureCustomProperty)                             \
    OPERATION(AddConstCustomPropertyProxy, TConstProxy<DataModel::IConstCaptureCustomProperty>)           \
    OPERATION(AddConstCustomPropertyTimerProxy, TConstTimerProxy<DataModel::IConstCaptureCustomProperty>) \
    OPERATION(AddAction, DataModel::Objects::IConstAction)                                                \
    OPERATION(AddActionLink, DataModel::Objects::IConstActionWrapper)                                     \
    OPERATION(AddConstCollection, DataModel::IConstCollection)                                            \
    OPERATION(AddCollection, DataModel::ICollection)                                                      \
    OPERATION(AddObjectsGroup, DataModel::IObjectsGroup)                                                  \
    OPERATION(AddConstObjectsGroup, DataModel::IConstObjectsGroup)

/// The named objects that a skin or a model file works with: parameters, curves, surfaces, texts, custom properties,
/// actions, events, collections and groups. Everybody looks them up in `GetObjects` (see GetDynamicObject) and keeps to
/// the thread of `GetThreadInvoker`.
///
/// With each object come its parts, under its name and a suffix:
///
///     parameters        .info .default .min .max .unit .name .capturing
///     curves, surfaces  .x_info .y_info .z_info (surfaces only)
///     texts             .length .capturing
///     actions           .running
///     all but actions and collections   .value_changed
///
/// A model starts switched off: its connections rest until `SetEnabled`.
class ISkinModel : public virtual Serialization::ISerializable, public virtual Core::IEnable {
public:
    /// Under which other models see the public objects: "name.object", or just "object" without a name.
    virtual const char* GetName() const = 0;
    virtual void SetName(const char* name) = 0;

    // What widgets and links start with, and show when the object that they name does not exist.
    virtual DataModel::ICaptureParam& GetNotFoundParam() = 0;
    virtual DataModel::ICaptureCurve& GetNotFoundCurve() = 0;
    virtual DataModel::ICaptureString& GetNotFoundString() = 0;
    virtual DataModel::ICaptureSurface& GetNotFoundSurface() = 0;
    virtual DataModel::Objects::IConstAction& GetNotFoundAction() = 0;

    virtual System::ITimerProvider& GetTimerProvider() const = 0;
    virtual System::IThreadInvoker& GetThreadInvoker() const = 0;

    /// `bool AddParam(name, object, filter, owned)` and its likes.
    ///
    /// Only names that the filter holds are registered, the object's as well as those of its parts; without a filter all
    /// are. False when one of the names was taken; what could be registered stays. An owned object is the model's in any
    /// case and lives until `Clear`; others must live as long.
#define NEXEL_DECLARE_OPERATION(NAME, TYPE) \
    virtual bool NAME(const char* name, TYPE* object, const ISkinModelExposure* filter, bool owned) = 0;
    NEXEL_SKIN_MODEL_OBJECTS(NEXEL_DECLARE_OPERATION)
#undef NEXEL_DECLARE_OPERATION

    // What observes other objects has a form of its own, named "...Link", so that it is disconnected in time.
#define NEXEL_REFUSE_LINKS(NAME)                      \
    template <std::derived_from<Core::IDisconnect> T> \
    bool NAME(const char* name, T* object, const ISkinModelExposure* filter, bool owned) = delete;
    NEXEL_REFUSE_LINKS(AddConstParam)
    NEXEL_REFUSE_LINKS(AddConstCurve)
    NEXEL_REFUSE_LINKS(AddString)
    NEXEL_REFUSE_LINKS(AddConstString)
    NEXEL_REFUSE_LINKS(AddConstSurface)
    NEXEL_REFUSE_LINKS(AddAction)
#undef NEXEL_REFUSE_LINKS

    /// An owned event is deleted when its name is removed. Every name is registered, whatever the filter holds.
    virtual bool AddEvent(const char* name, Core::IEventProvider* event, const ISkinModelExposure* filter, bool owned) = 0;

    /// Keeps a connection between objects: it rests while the model is switched off, and is disconnected before the
    /// objects go.
    virtual void AddConnection(DataModel::IDisconnectAndPause* connection, bool owned) = 0;

    /// All that glide in it, and in its items.
    virtual DataModel::Objects::CGlides& GetGlides() = 0;

    /// Keeps anything else that observes the model's objects, to be disconnected before they go.
    virtual void AddLink(Core::IDisconnect* link, bool owned) = 0;
    /// It is neither disconnected nor deleted.
    virtual void RemoveLink(Core::IDisconnect* link) = 0;

    /// Deletes it with the model's objects. What was added last goes first. See TDestroyAdapter.
    virtual void AddDestroyable(Core::IDestroy* object) = 0;

    /// For an object that something in this model has found by name and will refer to: it stays in memory until the model is
    /// disconnected, even if it belongs to an item that is removed. The hold may be null.
    virtual void AddHold(DataModel::CObjectHold hold) = 0;
    virtual CRemovedItems& GetRemovedItems() = 0;

    /// Logs the error that something was not done because of a limit. A load or a restore during which that happens has failed.
    virtual void ReportLimit(const char* text) = 0;
    /// How often it has happened.
    virtual unsigned GetLimitsMet() const = 0;

    /// The names that the skin uses: the filter for whoever registers objects for it.
    virtual ISkinModelExposure& GetUsedNames() = 0;
    /// The names that the skin makes public.
    virtual ISkinModelExposure& GetExposedNames() = 0;

    /// Whether objects of other threads may bring new values.
    virtual void EnableProxyUpdates(bool enable) = 0;

    /// Makes a registered object a part of the saved state. Changes of a tracked one fire the tracked event too. Without
    /// an object, the one of that name is taken. False when it does not exist or is part of the state already.
    virtual bool AddStateObject(const char* name, Runtime::IDynamicObject* object, bool tracked) = 0;
    /// Shows a registered object to scripts and to other models.
    virtual bool AddPublicObject(const char* name, Runtime::IDynamicObject* object) = 0;

    virtual const ISkinDynamicObjectsDictionary& GetPublicObjects() const = 0;
    virtual ISkinDynamicObjectsDictionary& GetPublicObjects() = 0;
    virtual const ISkinDynamicObjectsDictionary& GetStateObjects() const = 0;
    virtual ISkinDynamicObjectsDictionary& GetStateObjects() = 0;
    virtual const ISkinDynamicObjectsDictionary& GetObjects() const = 0;
    virtual ISkinDynamicObjectsDictionary& GetObjects() = 0;

    /// Takes a name, but not those of the object's parts, out of all three dictionaries. The object stays alive.
    virtual void RemoveObject(const char* name) = 0;

    /// When the value of any object of the state has changed.
    virtual Core::IEventProvider& GetStateChangeEvent() const = 0;
    virtual Core::IEventProvider& GetTrackedStateChangeEvent() const = 0;
};

}
