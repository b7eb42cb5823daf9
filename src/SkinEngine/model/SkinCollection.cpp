#include "SkinEngine/model/SkinCollection.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "core/ITimerProvider.h"
#include "core/NamedAttributes.h"

namespace Nexel::AppEngine {
namespace {

// Counts come from skins, scripts and saved states, and items may hold collections themselves. No skin shows more than
// this.
constexpr int kMaxItems = 10000;
constexpr int kMaxItemsOfAll = 20000;
constexpr int kMaxNesting = 16;
/// Links may answer each change of a count with another one.
constexpr int kMaxRounds = 16;
constexpr int kWaitingTime = 20;

/// Of all collections in the process.
std::atomic<int> g_itemsCount{0};

thread_local int t_holds = 0;

/// Exists while a collection builds items. One that is built among them is nested.
class CNesting {
public:
    CNesting() { ++s_depth; }
    ~CNesting() { --s_depth; }
    CNesting(const CNesting&) = delete;
    static bool IsTooDeep() { return s_depth >= kMaxNesting; }

private:
    static inline thread_local int s_depth = 0;
};

}

CSkinCollectionBase::~CSkinCollectionBase() {
    m_count = 0;
    CountItems(0);
    DisconnectPrototype();
    RemovePrototype();
    UpdateItems();
}

void CSkinCollectionBase::Disconnect() {
    // One that lies in an item is kept for long after the item has gone.
    CountItems(0);
    DisconnectItems(0);
}

void CSkinCollectionBase::CountItems(int count) {
    g_itemsCount += count - std::exchange(m_counted, count);
}

void CSkinCollectionBase::SetItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory) {
    m_factory = std::move(factory);
    UpdateItems();
}

bool CSkinCollectionBase::PreCompile() {
    if (m_preCompiled)
        return true;
    m_preCompiled = true;
    const bool ok = PreCompileSources();
    if (!m_factory || m_factory->GetCount() > 0 || CNesting::IsTooDeep())
        return ok;

    const CNesting nesting;
    m_hasPrototype = true;
    m_factory->BeginCountChange(1);
    m_factory->PreCompileItem(0, GetItemAttributes(-1));
    m_factory->EndCountChange(1);
    return ok;
}

void CSkinCollectionBase::DisconnectPrototype() {
    if (m_hasPrototype)
        DisconnectItems(0);
}

void CSkinCollectionBase::RemovePrototype() {
    m_preCompiled = false;
    if (!m_hasPrototype)
        return;
    m_factory->BeginCountChange(-1);
    m_factory->DeleteItem(0);
    m_factory->EndCountChange(-1);
    m_hasPrototype = false;
    UpdateItems();
}

void CSkinCollectionBase::ChangeCount(int count) {
    const int room = std::max(kMaxItemsOfAll - g_itemsCount + m_counted, 0);
    m_count = CNesting::IsTooDeep() ? 0 : std::clamp(count, 0, std::min(kMaxItems, room));
    CountItems(m_count);
    UpdateItems();
}

void CSkinCollectionBase::DisconnectItems(int first) {
    const int count = m_factory ? m_factory->GetCount() : 0;
    for (int index = first; index < count; ++index)
        if (ISkinCollectionItem* item = m_factory->GetItem(index))
            item->Disconnect();
}

void CSkinCollectionBase::AddItemAttributes(Containers::CNamedAttributes&, int) const {}

bool CSkinCollectionBase::PreCompileSources() {
    return true;
}

Core::CCharString CSkinCollectionBase::GetItemName(const char* name, int index) {
    Core::CCharString itemName;
    if (index < 0)
        itemName.Format("%s[]", name);
    else
        itemName.Format("%s[%d]", name, index);
    return itemName;
}

Containers::CNamedAttributes CSkinCollectionBase::GetItemAttributes(int index) const {
    Containers::CNamedAttributes attributes;
    attributes.SetAttribute(GetItemVariableName(), GetItemName(m_name.GetString(), index).GetString());
    AddItemAttributes(attributes, index);
    return attributes;
}

void CSkinCollectionBase::UpdateItems() {
    // An item may set the count while it is built, and the item built on trial takes the first place for a while. What was
    // set then is caught up with afterwards.
    const CNesting nesting;
    for (int round = 0; m_factory && !m_updating && !m_hasPrototype && m_factory->GetCount() != m_count; ++round) {
        if (round == kMaxRounds) {
            CountItems(m_count = m_factory->GetCount());
            return;
        }
        m_updating = true;
        const int count = m_count;
        const int current = m_factory->GetCount();
        m_countChanging.Notify(count);
        m_factory->BeginCountChange(count - current);
        for (int index = current; index < count; ++index)
            m_factory->CreateItem(index, GetItemAttributes(index));
        if (count < current) {
            DisconnectItems(count);
            for (int index = count; index < current; ++index)
                m_factory->DeleteItem(index);
        }
        m_factory->EndCountChange(count - current);
        m_updating = false;
        m_countChanged.Notify();
    }
}

CSkinCollection::CHold::CHold() {
    ++t_holds;
}

CSkinCollection::CHold::~CHold() {
    --t_holds;
}

void CSkinCollection::SetCount(int count) {
    if (t_holds > 0 && m_timers) {
        if (!std::exchange(m_waitingCount, count))
            m_timers->StartTimer(kWaitingTime, &m_onTick);
        return;
    }
    StopWaiting();
    ChangeCount(count);
}

void CSkinCollection::Disconnect() {
    StopWaiting();
    CSkinCollectionBase::Disconnect();
}

void CSkinCollection::StopWaiting() {
    if (std::exchange(m_waitingCount, std::nullopt))
        m_timers->StopTimer(&m_onTick, false);
}

CForEachSkinCollection::CForEachSkinCollection(const char* name)
    : CSkinCollectionBase(name),
      m_changingListener(this, &CForEachSkinCollection::OnSourceCountChanging),
      m_changedListener(this, &CForEachSkinCollection::OnSourceCountChanged) {}

CForEachSkinCollection::~CForEachSkinCollection() {
    CForEachSkinCollection::Disconnect();
}

void CForEachSkinCollection::AddSource(const char* name, DataModel::IConstCollection& source) {
    m_sources.push_back({name, &source});
    source.GetCountChangedEvent().AddListener(m_changedListener);
    source.GetCountChangingEvent().AddListener(m_changingListener);
    OnSourceCountChanged();
}

void CForEachSkinCollection::Disconnect() {
    CSkinCollectionBase::Disconnect();
    for (const SSource& source : m_sources) {
        source.collection->GetCountChangedEvent().RemoveListener(&m_changedListener);
        source.collection->GetCountChangingEvent().RemoveListener(&m_changingListener);
    }
    m_sources.clear();
}

void CForEachSkinCollection::AddItemAttributes(Containers::CNamedAttributes& attributes, int index) const {
    for (const SSource& source : m_sources) {
        Core::CCharString name(source.name);
        name.Append("_");
        name.Append(GetItemVariableName());
        attributes.SetAttribute(name.GetString(), GetItemName(source.name.GetString(), index).GetString());
    }
}

bool CForEachSkinCollection::PreCompileSources() {
    bool ok = true;
    for (const SSource& source : m_sources)
        ok = source.collection->PreCompile() && ok;
    return ok;
}

void CForEachSkinCollection::OnSourceCountChanging(int count) {
    // The items that go with those of the source must let go of them first.
    if (count < GetCount())
        DisconnectItems(count);
}

void CForEachSkinCollection::OnSourceCountChanged() {
    int count = m_sources.empty() ? 0 : m_sources.front().collection->GetCount();
    for (const SSource& source : m_sources)
        count = std::min(count, source.collection->GetCount());
    ChangeCount(count);
}

}
