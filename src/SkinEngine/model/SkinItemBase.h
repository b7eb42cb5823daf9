#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/ITimerProvider.h"
#include "datamodel/ObjectHold.h"
#include "SkinEngine/model/Forward.h"
#include "SkinEngine/model/ISkinCollectionItemFactory.h"
#include "SkinEngine/model/ISkinDynamicObjectsDictionary.h"

namespace Nexel::AppEngine {

/// What the items of collections have in common: a model of their own, whose objects the skin's model knows too, and the way in
/// which they end.
///
/// `Disconnect` ends all that an item does: its names go, its links let go, its timers stop. Its memory can't go then, since anything
/// may remove an item, even one of its own links, and others may hold its objects. `Remove` leaves that to the skin (CRemovedItems).
class CSkinItemBase : public ISkinCollectionItem {
public:
    /// The way to get rid of one.
    static void Remove(std::unique_ptr<CSkinItemBase> item);

    void Disconnect() final;
    std::size_t GetSize() const override;

    /// From now on its model is switched on and off with the skin's. Comes last of all, when it has its place: its links may do
    /// anything then, even remove it.
    void FollowSkin();

    /// Its share of the skin's, which it gives back when it is disconnected.
    void SetBudget(std::shared_ptr<CSkinBudget> budget) { m_budget = std::move(budget); }

    /// Whether anybody holds one of its objects.
    bool IsHeld() const { return m_keeper.IsHeld(); }
    /// After its removal: deletes what nobody can hold.
    virtual void DeleteWidgets() {}

protected:
    /// The skin must outlive it.
    explicit CSkinItemBase(ISkinModel& skin);

    /// For its model.
    System::ITimerProvider& GetTimers() { return m_timers; }
    /// To be called while the model is still empty.
    void SetModel(ISkinModel& model);

    /// Once, when the skin's model has forgotten its objects.
    virtual void DisconnectContent() = 0;
    /// When it is removed.
    virtual void Close() {}

private:
    /// The skin's, until the item ends.
    class CTimers : public System::ITimerProvider {
    public:
        explicit CTimers(System::ITimerProvider& provider) : m_provider(provider) {}
        void StartTimer(int milliseconds, Core::ICommand* command) override;
        void StopTimer(Core::ICommand* command, bool destroy) override;
        void StopForGood();

    private:
        System::ITimerProvider& m_provider;
        std::vector<Core::ICommand*> m_running;
        bool m_stopped = false;
    };

    void UpdateEnabled();
    void OnObjectAdded(ISkinDynamicObjectsDictionary::Entry& entry);

    ISkinModel& m_skin;
    ISkinModel* m_connectedModel = nullptr;
    CTimers m_timers;
    DataModel::CObjectKeeper m_keeper;
    std::shared_ptr<CSkinBudget> m_budget;
    Core::TCommand<CSkinItemBase> m_onSkinEnabled{this, &CSkinItemBase::UpdateEnabled};
    std::optional<CoreUtilities::CCallbackHelper> m_skinListener;
    Core::TArgCommand<CSkinItemBase, ISkinDynamicObjectsDictionary::Entry&> m_onObjectAdded{this, &CSkinItemBase::OnObjectAdded};
};

}
