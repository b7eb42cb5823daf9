#include "SkinEngine/model/SkinCollection.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/ITimerProvider.h"
#include "core/NamedAttributes.h"
#include "SkinEngine/model/ISkinModel.h"
#include "SkinEngine/model/Join.h"
#include "SkinEngine/model/SkinBudget.h"

namespace Nexel::AppEngine {
namespace {

// Links may answer each change of a count with another one, for ever. One that goes to and fro is found out sooner than one that
// only grows.
constexpr int kMostRounds = 1000;
constexpr int kRoundsOfShrinking = 25;
constexpr int kWaitingTime = 20;

thread_local int t_holds = 0;

}

CSkinCollectionBase::~CSkinCollectionBase() {
    m_count = 0;
    DisconnectPrototype();
    RemovePrototype();
    UpdateItems();
}

void CSkinCollectionBase::Disconnect() {
    m_disconnected = true;
    DisconnectItems(0);
}

void CSkinCollectionBase::SetSkin(ISkinModel& skin, std::shared_ptr<const CSkinBudget> budget) {
    m_skin = &skin;
    m_budget = std::move(budget);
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
    if (!m_factory || m_factory->GetCount() > 0)
        return ok;

    m_hasPrototype = true;
    m_factory->BeginCountChange(1);
    m_factory->PreCompileItem(0, GetItemAttributes(-1));
    m_factory->EndCountChange(1);
    if (!m_factory->GetItem(0))
        ReportLimit("an item has more content than a skin can have.");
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
    if (m_disconnected)
        return;
    m_count = std::max(count, 0);
    UpdateItems();
}

void CSkinCollectionBase::DisconnectItems(int first) {
    m_connectedCount = std::min(m_connectedCount, first);
    for (int index = first; m_factory && index < m_factory->GetCount(); ++index)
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
    const bool isOutermost = m_rounds == 0;
    while (m_factory && !m_updating && !m_hasPrototype) {
        const int current = m_factory->GetCount();
        const int count = m_connectedCount < current && !m_disconnected ? std::min(m_connectedCount, m_count) : m_count;
        if (count == current || (count > current && m_disconnected))
            break;
        m_rounds += count < current ? kRoundsOfShrinking : 1;
        // To shrink comes to an end by itself.
        if (m_rounds > kMostRounds && count > current) {
            m_count = current;
            ReportLimit("each change of the count leads to another one.");
            break;
        }
        if (count > current && !HasRoom(count - current, CSkinBudget::kItem)) {
            RefuseCount(count, current);
            break;
        }

        m_updating = true;
        m_countChanging.Notify(count);
        m_factory->BeginCountChange(count - current);
        if (count > current)
            CreateItems(current, count);
        else
            DeleteItems(count, current);
        m_factory->EndCountChange(count - current);
        m_updating = false;
        m_countChanged.Notify();
        CatchUp();
    }
    if (isOutermost)
        m_rounds = 0;
}

void CSkinCollectionBase::CreateItems(int first, int end) {
    if (m_connectedCount == first && !m_disconnected)
        m_connectedCount = end;
    for (int index = first; index < m_connectedCount; ++index) {
        m_factory->CreateItem(index, GetItemAttributes(index));
        // The others will be as large, so that most of what can't be done is not even begun.
        const ISkinCollectionItem* item = m_factory->GetItem(index);
        if (!m_disconnected && (!item || !HasRoom(end - index - 1, item->GetSize()))) {
            RefuseCount(end, first);
            m_connectedCount = std::min(m_connectedCount, first);
        }
    }
    // Links may have asked for that while the last one was not in its place yet.
    DisconnectItems(m_connectedCount);
}

void CSkinCollectionBase::DeleteItems(int first, int end) {
    DisconnectItems(first);
    for (int index = first; index < end; ++index)
        m_factory->DeleteItem(index);
}

void CSkinCollectionBase::RefuseCount(int count, int current) {
    m_count = current;
    ReportLimit((std::to_string(count) + " items are more content than a skin can have.").c_str());
}

bool CSkinCollectionBase::HasRoom(int count, std::size_t itemSize) const {
    return !m_budget || m_budget->HasRoom(static_cast<std::size_t>(count) * itemSize);
}

void CSkinCollectionBase::ReportLimit(const char* problem) const {
    if (m_skin)
        m_skin->ReportLimit(Join({m_name.IsEmpty() ? "FOREACH" : m_name.GetString(), ": ", problem}).GetString());
}

CSkinCollection::CHold::CHold() {
    ++t_holds;
}

CSkinCollection::CHold::~CHold() {
    --t_holds;
}

void CSkinCollection::SetCount(int count) {
    if (!CanBeWritten())
        return;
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
    DisconnectItems(count);
}

void CForEachSkinCollection::OnSourceCountChanged() {
    m_sourceCount = GetSourceCount();
    ChangeCount(m_sourceCount);
}

void CForEachSkinCollection::CatchUp() {
    // The listener is not entered again while it runs.
    if (GetSourceCount() != m_sourceCount)
        OnSourceCountChanged();
}

int CForEachSkinCollection::GetSourceCount() const {
    int count = m_sources.empty() ? 0 : m_sources.front().collection->GetCount();
    for (const SSource& source : m_sources)
        count = std::min(count, source.collection->GetCount());
    return count;
}

}
