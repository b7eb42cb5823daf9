#include "SkinEngine/model/SkinModel.h"

#include <memory>
#include <optional>

#include "core/IMessageLog.h"
#include "datamodel/ChangeCause.h"
#include "datamodel/IDisconnectAndPause.h"
#include "math/ValueType.h"
#include "SkinEngine/model/ModelState.h"
#include "SkinEngine/model/ModelValues.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using Objects::CParamInfo;

Core::IEventProvider* FindChangeEvent(const Runtime::IDynamicObject& object) {
    if (const auto* source = Runtime::QueryObject<Core::IValueChangedEventProvider>(object))
        return &source->GetValueChangedEvent();
    const ICollection* collection = Runtime::QueryObject<ICollection>(object);
    return collection ? &collection->GetCountChangedEvent() : nullptr;
}

}

/// The last state, and what became of it if it could not be restored whole.
struct CSkinModel::SLoadedState {
    CModelState wanted;
    std::optional<CModelState> reached;
};

CSkinModel::CSkinModel(System::ITimerProvider& timerProvider, System::IThreadInvoker& threadInvoker, Core::IMessageLog* log)
    : m_timerProvider(timerProvider), m_threadInvoker(threadInvoker), m_objects(log) {
    const CParamInfo axis(Objects::kReal, 0.0, 0.0, 0.0, "?", "?", "");
    m_notFoundParam.GetWritableInfo() = axis;
    m_notFoundParam.GetWritableInfo().SetComment("Parameter not found");
    m_notFoundCurve.GetWritableInfo() = Objects::CCurveInfo("?", "Curve not found", axis, axis);
    m_notFoundSurface.GetWritableInfo() = Objects::CSurfaceInfo("?", "Surface not found", axis, axis, axis);
    m_notFoundString.GetWritableInfo().SetName("?");
    m_notFoundString.GetWritableInfo().SetComment("String not found");
    m_notFoundString.SetValue("?");
    m_notFoundAction.GetWritableInfo().SetName("?");
    m_notFoundAction.GetWritableInfo().SetComment("Action not found");
}

CSkinModel::~CSkinModel() {
    CSkinModel::Clear();
}

void CSkinModel::AddConnection(IDisconnectAndPause* connection, bool owned) {
    if (!m_enabled)
        connection->Pause(true);
    m_connections.push_back(connection);
    if (owned)
        AddDestroyable(new CoreUtilities::TDestroyAdapter(connection));
}

void CSkinModel::AddLink(Core::IDisconnect* link, bool owned) {
    m_links.push_back(link);
    if (owned)
        AddDestroyable(new CoreUtilities::TDestroyAdapter(link));
}

void CSkinModel::RemoveLink(Core::IDisconnect* link) {
    m_links.remove(link);
}

void CSkinModel::AddDestroyable(Core::IDestroy* object) {
    m_destroyables.emplace_front(object);
}

void CSkinModel::AddHold(CObjectHold hold) {
    if (hold)
        m_holds.insert(std::move(hold));
}

void CSkinModel::ReportLimit(const char* text) {
    ++m_limitsMet;
    if (Core::IMessageLog* log = m_objects.GetMessageLog())
        log->Log(Core::IMessageLog::Error, text, 0);
}

void CSkinModel::EnableProxyUpdates(bool enable) {
    for (IProxyValueUpdate* proxy : m_proxies)
        proxy->EnableUpdates(enable);
}

bool CSkinModel::AddStateObject(const char* name, Runtime::IDynamicObject* object, bool tracked) {
    if (!object)
        object = m_objects.GetObject(name);
    if (!object || !m_stateObjects.AddObject(name, object, false))
        return false;
    if (Core::IEventProvider* event = FindChangeEvent(*object)) {
        event->AddListener(m_stateListener);
        if (tracked)
            event->AddListener(m_trackedStateListener);
    }
    // From now on it counts as saved.
    if (ICollection* collection = Runtime::QueryObject<ICollection>(*object))
        CStateValue::Release(*collection);
    ForValueInterfaces(*object, [](auto& value) {
        CStateValue::Release(value);
        return false;
    });
    // An item that comes with what follows the state.
    if (m_loadedState && CChangeCause::Get() == ECause::State)
        m_loadedState->wanted.RestoreObject(name, m_stateObjects);
    return true;
}

bool CSkinModel::AddPublicObject(const char* name, Runtime::IDynamicObject* object) {
    if (!object)
        object = m_objects.GetObject(name);
    return object && m_publicObjects.AddObject(name, object, false);
}

void CSkinModel::Unwatch(const Runtime::IDynamicObject& object) {
    if (Core::IEventProvider* event = FindChangeEvent(object)) {
        event->RemoveListener(&m_stateListener);
        event->RemoveListener(&m_trackedStateListener);
    }
}

void CSkinModel::RemoveObject(const char* name) {
    // The name may belong to one of the entries.
    const Core::CCharString copy(name);
    if (const Runtime::IDynamicObject* object = m_stateObjects.GetObject(copy.GetString()))
        Unwatch(*object);
    m_publicObjects.RemoveObject(copy.GetString());
    m_stateObjects.RemoveObject(copy.GetString());
    m_objects.RemoveObject(copy.GetString());
}

void CSkinModel::DisconnectAll() {
    SetEnabled(false);
    const std::unique_ptr<Containers::IConstIterator<Runtime::IDynamicObject>> object(m_stateObjects.CreateConstIterator());
    for (object->First(); !object->IsEnd(); object->Next())
        Unwatch(*object->Get());

    // Whoever disconnects may take others out of the lists.
    const auto disconnect = [](auto& list) {
        while (!list.empty()) {
            auto* link = list.front();
            list.pop_front();
            link->Disconnect();
        }
    };
    disconnect(m_links);
    disconnect(m_connections);
    m_proxies.clear();
    m_holds.clear();
}

void CSkinModel::Clear() {
    DisconnectAll();
    m_publicObjects.Clear();
    m_stateObjects.Clear();
    m_objects.Clear();
    // One at a time, since an object may hand over others while it goes.
    while (!m_destroyables.empty()) {
        const std::unique_ptr<Core::IDestroy> object = std::move(m_destroyables.front());
        m_destroyables.pop_front();
    }
    m_removedItems.DeleteAll();
    m_loadedState.reset();
}

bool CSkinModel::Serialize(Serialization::IWriteDataStream& stream) const {
    CModelState state;
    SaveState(state);
    return stream.WriteObject("state", state);
}

bool CSkinModel::DeSerialize(Serialization::IReadDataStream& stream) {
    CModelState state;
    const bool incremental = stream.IsIncremental();
    if (incremental)
        SaveState(state);
    // A document that only tells of changes may have none to tell.
    const bool ok = stream.ReadObject("state", state) || incremental;
    if (!ok)
        state.Clear();
    return LoadState(state, incremental) && ok;
}

void CSkinModel::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    if (enabled) {
        for (IProxyValueUpdate* proxy : m_proxies)
            proxy->UpdateFromSource();
        // What a connection does when it wakes up may disconnect the whole model, if it is that of an item.
        for (std::size_t index = 0; index < m_connections.size(); ++index)
            m_connections[index]->Pause(false);
        for (std::size_t index = 0; index < m_connections.size(); ++index)
            m_connections[index]->Settle();
        m_enabled = true;
        m_enableChanged.Notify();
    } else {
        m_enabled = false;
        m_enableChanged.Notify();
        // Unless a listener has switched it on again.
        for (std::size_t index = 0; !m_enabled && index < m_connections.size(); ++index)
            m_connections[index]->Pause(true);
    }
}

void CSkinModel::SaveState(CModelState& state) const {
    state.Capture(m_stateObjects);
    if (m_loadedState && m_loadedState->reached)
        state.AddRefused(m_loadedState->wanted, *m_loadedState->reached);
}

bool CSkinModel::LoadState(const CModelState& state, bool keepMissing) {
    const CChangeCause restoring(ECause::State);
    const unsigned limitsMet = m_limitsMet;
    m_loadedState.reset();
    const bool wasEnabled = m_enabled;
    SetEnabled(false);
    state.Restore(m_stateObjects, keepMissing);
    m_loadedState = std::make_unique<SLoadedState>(SLoadedState{state, {}});
    SetEnabled(wasEnabled);
    if (m_limitsMet == limitsMet)
        return true;
    m_loadedState->reached.emplace().Capture(m_stateObjects);
    return false;
}

}
