#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/ArgEventProvider.h"
#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "datamodel/StateValue.h"
#include "SkinEngine/model/Forward.h"
#include "SkinEngine/model/ICollection.h"
#include "SkinEngine/model/ISkinCollectionItemFactory.h"

namespace Nexel::Containers {
class CNamedAttributes;
}

namespace Nexel::System {
class ITimerProvider;
}

namespace Nexel::AppEngine {

/// What the collections of a skin have in common. Items come and go at the end, in the order of their indices, between the
/// two events; the others are never built anew. Without an item factory the count is kept for later.
///
/// Item 2 of the collection "knobs" is built with the attribute item_id = knobs[2], the one built on trial with knobs[].
class CSkinCollectionBase : public virtual DataModel::IConstCollection {
public:
    ~CSkinCollectionBase() override;
    CSkinCollectionBase(const CSkinCollectionBase&) = delete;
    CSkinCollectionBase& operator=(const CSkinCollectionBase&) = delete;

    int GetCount() const override { return m_count; }
    Core::TIArgEventProvider<int>& GetCountChangingEvent() const override { return m_countChanging; }
    Core::IEventProvider& GetCountChangedEvent() const override { return m_countChanged; }

    /// Disconnects the items from everything outside them, and builds no more.
    void Disconnect() override;

    void SetItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory);

    /// From now on it does not grow beyond what the budget has room for: it keeps the items that it has, and tells the skin (see
    /// ISkinModel::ReportLimit), which must outlive its `Disconnect`.
    void SetSkin(ISkinModel& skin, std::shared_ptr<const CSkinBudget> budget);

    /// "item_id" at first.
    void SetItemVariableName(const char* name) { m_itemVariableName = name; }
    const char* GetItemVariableName() const { return m_itemVariableName.GetString(); }

    /// Builds an item under the name "knobs[]" and leaves it there, so that other items can be compiled against it. Does
    /// nothing while there are items already.
    bool PreCompile() override;
    // What follows a compilation: first on all collections, then on all again.
    void DisconnectPrototype();
    void RemovePrototype();

protected:
    explicit CSkinCollectionBase(const char* name) : m_name(name) {}

    /// A negative count is none.
    void ChangeCount(int count);
    /// If the count asks for them at its next change, they are built anew.
    void DisconnectItems(int first);

    /// `index` -1 stands for the item on trial.
    virtual void AddItemAttributes(Containers::CNamedAttributes& attributes, int index) const;
    virtual bool PreCompileSources();
    /// Comes after each change, which may have led to others that nobody could tell the collection of.
    virtual void CatchUp() {}

    /// "name[index]", or "name[]" for index -1.
    static Core::CCharString GetItemName(const char* name, int index);

private:
    void UpdateItems();
    void CreateItems(int first, int end);
    void DeleteItems(int first, int end);
    void RefuseCount(int count, int current);
    bool HasRoom(int count, std::size_t itemSize) const;
    void ReportLimit(const char* problem) const;
    Containers::CNamedAttributes GetItemAttributes(int index) const;

    int m_count = 0;
    /// The items from the first up to here are connected.
    int m_connectedCount = 0;
    Core::CCharString m_name;
    Core::CCharString m_itemVariableName{"item_id"};
    std::unique_ptr<ISkinCollectionItemFactory> m_factory;
    bool m_preCompiled = false;
    bool m_hasPrototype = false;
    bool m_updating = false;
    bool m_disconnected = false;
    /// Changes that the one which is going on has led to.
    int m_rounds = 0;
    ISkinModel* m_skin = nullptr;
    std::shared_ptr<const CSkinBudget> m_budget;
    mutable Core::TArgEventProvider<int> m_countChanging;
    mutable Core::CEventProvider m_countChanged;
};

/// A collection whose count is set.
class CSkinCollection : public CSkinCollectionBase, public virtual DataModel::ICollection, public DataModel::CStateValue {
public:
    /// Exists while its thread walks through what items consist of, as a layout does. A count that is set meanwhile waits
    /// for the next tick of the collection's timers.
    class CHold {
    public:
        CHold();
        ~CHold();
        CHold(const CHold&) = delete;
    };

    /// The timers must outlive it. Without them, no count waits.
    explicit CSkinCollection(const char* name, System::ITimerProvider* timers = nullptr)
        : CSkinCollectionBase(name), m_timers(timers) {}
    ~CSkinCollection() override { StopWaiting(); }

    void SetCount(int count) override;
    void Disconnect() override;

private:
    void StopWaiting();
    void SetWaitingCount() { SetCount(*m_waitingCount); }

    System::ITimerProvider* m_timers;
    std::optional<int> m_waitingCount;
    Core::TCommand<CSkinCollection> m_onTick{this, &CSkinCollection::SetWaitingCount};
};

/// A collection that has as many items as the smallest of its sources. Its item 2 also gets the names of the sources'
/// items: knobs_item_id = knobs[2] for the source "knobs".
class CForEachSkinCollection : public CSkinCollectionBase {
public:
    explicit CForEachSkinCollection(const char* name);
    ~CForEachSkinCollection() override;

    /// The source is not owned and must outlive the collection or its `Disconnect`.
    void AddSource(const char* name, DataModel::IConstCollection& source);

    /// Also forgets the sources.
    void Disconnect() override;

protected:
    void AddItemAttributes(Containers::CNamedAttributes& attributes, int index) const override;
    bool PreCompileSources() override;
    void CatchUp() override;

private:
    struct SSource {
        Core::CCharString name;
        DataModel::IConstCollection* collection;
    };

    void OnSourceCountChanging(int count);
    void OnSourceCountChanged();
    int GetSourceCount() const;

    std::vector<SSource> m_sources;
    /// The last one that it followed.
    int m_sourceCount = 0;
    Core::TArgCommand<CForEachSkinCollection, int> m_changingListener;
    Core::TCommand<CForEachSkinCollection> m_changedListener;
};

}
