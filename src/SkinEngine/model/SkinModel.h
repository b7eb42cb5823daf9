#pragma once

#include <deque>
#include <list>
#include <memory>
#include <set>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/Ownership.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamTimeLink.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureSurface.h"
#include "SkinEngine/model/DynamicObjectsDictionary.h"
#include "SkinEngine/model/ISkinModel.h"
#include "SkinEngine/model/RemovedItems.h"
#include "SkinEngine/model/SkinModelExposure.h"

namespace Nexel::AppEngine {

/// The model. Objects are deleted when everything has been disconnected and no dictionary knows them any more, in the
/// reverse order of their registration.
class CSkinModel : public ISkinModel {
public:
    /// Nothing of this is owned. Problems with names are reported to the log, which may be null.
    CSkinModel(System::ITimerProvider& timerProvider, System::IThreadInvoker& threadInvoker, Core::IMessageLog* log = nullptr);
    ~CSkinModel() override;
    CSkinModel(const CSkinModel&) = delete;
    CSkinModel& operator=(const CSkinModel&) = delete;

    const char* GetName() const override { return m_name.GetString(); }
    void SetName(const char* name) override { m_name = name; }

    DataModel::ICaptureParam& GetNotFoundParam() override { return m_notFoundParam; }
    DataModel::ICaptureCurve& GetNotFoundCurve() override { return m_notFoundCurve; }
    DataModel::ICaptureString& GetNotFoundString() override { return m_notFoundString; }
    DataModel::ICaptureSurface& GetNotFoundSurface() override { return m_notFoundSurface; }
    DataModel::Objects::IConstAction& GetNotFoundAction() override { return m_notFoundAction; }

    System::ITimerProvider& GetTimerProvider() const override { return m_timerProvider; }
    System::IThreadInvoker& GetThreadInvoker() const override { return m_threadInvoker; }

#define NEXEL_DECLARE_OPERATION(NAME, TYPE) \
    using ISkinModel::NAME;                 \
    bool NAME(const char* name, TYPE* object, const ISkinModelExposure* filter, bool owned) override;
    NEXEL_SKIN_MODEL_OBJECTS(NEXEL_DECLARE_OPERATION)
#undef NEXEL_DECLARE_OPERATION
    bool AddEvent(const char* name, Core::IEventProvider* event, const ISkinModelExposure* filter, bool owned) override;

    void AddConnection(DataModel::IDisconnectAndPause* connection, bool owned) override;
    DataModel::Objects::CGlides& GetGlides() override {
        return m_glides;
    }
    void AddLink(Core::IDisconnect* link, bool owned) override;
    void RemoveLink(Core::IDisconnect* link) override;
    void AddDestroyable(Core::IDestroy* object) override;
    void AddHold(DataModel::CObjectHold hold) override;
    CRemovedItems& GetRemovedItems() override {
        return m_removedItems;
    }

    void ReportLimit(const char* text) override;
    unsigned GetLimitsMet() const override {
        return m_limitsMet;
    }

    ISkinModelExposure& GetUsedNames() override {
        return m_usedNames;
    }
    ISkinModelExposure& GetExposedNames() override {
        return m_exposedNames;
    }
    void EnableProxyUpdates(bool enable) override;

    bool AddStateObject(const char* name, Runtime::IDynamicObject* object, bool tracked) override;
    bool AddPublicObject(const char* name, Runtime::IDynamicObject* object) override;
    const ISkinDynamicObjectsDictionary& GetPublicObjects() const override {
        return m_publicObjects;
    }
    ISkinDynamicObjectsDictionary& GetPublicObjects() override {
        return m_publicObjects;
    }
    const ISkinDynamicObjectsDictionary& GetStateObjects() const override {
        return m_stateObjects;
    }
    ISkinDynamicObjectsDictionary& GetStateObjects() override {
        return m_stateObjects;
    }
    const ISkinDynamicObjectsDictionary& GetObjects() const override {
        return m_objects;
    }
    ISkinDynamicObjectsDictionary& GetObjects() override {
        return m_objects;
    }
    void RemoveObject(const char* name) override;

    Core::IEventProvider& GetStateChangeEvent() const override {
        return m_stateChanged;
    }
    Core::IEventProvider& GetTrackedStateChangeEvent() const override {
        return m_trackedStateChanged;
    }

    /// Switches the model off and lets go of everything that its objects observe. They can still be found.
    virtual void DisconnectAll();
    /// Disconnects and deletes everything. The model may be filled again.
    virtual void Clear();

    /// The values of the state's objects, as the object "state". Reading sets what a full document lacks to its default.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    bool IsEnabled() const override {
        return m_enabled;
    }
    void SetEnabled(bool enabled) override;
    Core::IEventProvider& GetEnableChangeEvent() const override {
        return m_enableChanged;
    }

    /// Returns the log before.
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) {
        return m_objects.SetMessageLog(log);
    }

    void SaveState(CModelState& state) const;
    /// `keepMissing`: objects that the state does not know keep their values instead of going back to their defaults.
    ///
    /// Nothing that it leads to can change what the state holds. A model that is switched off is to be switched on with the cause
    /// ECause::State; objects that come meanwhile get their values, too.
    ///
    /// False when a collection can't have its items. Their values, and its count while that stays as it is, are still saved.
    bool LoadState(const CModelState& state, bool keepMissing);

private:
    struct SLoadedState;

    template <class T>
    bool Register(const char* name, T* object, const ISkinModelExposure* filter, bool owned);
    void Unwatch(const Runtime::IDynamicObject& object);
    void OnStateChanged() {
        m_stateChanged.Notify();
    }
    void OnTrackedStateChanged() {
        m_trackedStateChanged.Notify();
    }

    DataModel::Objects::CGlides m_glides;
    // Callbacks may register further objects while one of these is walked through.
    std::deque<DataModel::IDisconnectAndPause*> m_connections;
    std::list<Core::IDisconnect*> m_links;
    std::list<DataModel::IProxyValueUpdate*> m_proxies;
    /// The newest first.
    std::list<std::unique_ptr<Core::IDestroy>> m_destroyables;
    std::set<DataModel::CObjectHold> m_holds;

    DataModel::Objects::CCaptureParam m_notFoundParam;
    DataModel::Objects::CCaptureCurve m_notFoundCurve;
    DataModel::Objects::CCaptureSurface m_notFoundSurface;
    DataModel::Objects::CCaptureString m_notFoundString;
    DataModel::Objects::CAction m_notFoundAction;

    System::ITimerProvider& m_timerProvider;
    System::IThreadInvoker& m_threadInvoker;
    CDynamicObjectsDictionary m_stateObjects;
    CDynamicObjectsDictionary m_publicObjects;
    CDynamicObjectsDictionary m_objects;
    Core::CCharString m_name;
    CRemovedItems m_removedItems{m_timerProvider, m_threadInvoker};
    unsigned m_limitsMet = 0;
    std::unique_ptr<SLoadedState> m_loadedState;

    mutable Core::CEventProvider m_trackedStateChanged;
    mutable Core::CEventProvider m_stateChanged;
    mutable Core::CEventProvider m_enableChanged;
    Core::TCommand<CSkinModel> m_stateListener{this, &CSkinModel::OnStateChanged};
    Core::TCommand<CSkinModel> m_trackedStateListener{this, &CSkinModel::OnTrackedStateChanged};
    bool m_enabled = false;
    CSkinModelExposure m_usedNames;
    CSkinModelExposure m_exposedNames;
};

}
