#pragma once

#include <memory>
#include <vector>

#include "core/Command.h"
#include "core/Life.h"
#include "SkinEngine/model/Forward.h"

namespace Nexel::System {
class IThreadInvoker;
class ITimerProvider;
}

namespace Nexel::AppEngine {

/// The items that the collections of one skin have removed. A posted command deletes them, when whatever has removed them is over. One
/// whose objects are still held (datamodel/ObjectHold.h) only loses its widgets, and is looked at again with the next ones.
class CRemovedItems {
public:
    /// Exists around a call that may wait for the user. Posted commands run meanwhile, although the calls of an item may lie further
    /// down the stack: so nothing is deleted on this thread until it is over.
    class CWait {
    public:
        CWait();
        ~CWait();
        CWait(const CWait&) = delete;
    };

    CRemovedItems(System::ITimerProvider& timers, System::IThreadInvoker& invoker);
    ~CRemovedItems();

    void Add(std::unique_ptr<CSkinItemBase> item);

    /// At once, held or not: for the end of the skin.
    void DeleteAll();

private:
    void DeleteUnlessWaiting();
    void Delete(bool alsoHeld);

    System::ITimerProvider& m_timers;
    System::IThreadInvoker& m_invoker;
    /// In the order of their removal, in which inner ones come first. While there are any, the command is posted or the timer runs.
    std::vector<std::unique_ptr<CSkinItemBase>> m_new;
    std::vector<std::unique_ptr<CSkinItemBase>> m_held;
    bool m_waiting = false;
    Core::TCommand<CRemovedItems> m_onTick{this, &CRemovedItems::DeleteUnlessWaiting};
    Core::CLife m_life;
};

}
