#include "SkinEngine/model/RemovedItems.h"

#include <utility>

#include "core/FunctionCommand.h"
#include "core/IThreadInvoker.h"
#include "SkinEngine/model/SkinItemBase.h"

namespace Nexel::AppEngine {
namespace {

constexpr int kWaitingTime = 100;

thread_local int t_waits = 0;

}

CRemovedItems::CWait::CWait() {
    ++t_waits;
}

CRemovedItems::CWait::~CWait() {
    --t_waits;
}

CRemovedItems::CRemovedItems(System::ITimerProvider& timers, System::IThreadInvoker& invoker) : m_timers(timers), m_invoker(invoker) {}

CRemovedItems::~CRemovedItems() {
    DeleteAll();
}

void CRemovedItems::Add(std::unique_ptr<CSkinItemBase> item) {
    m_new.push_back(std::move(item));
    if (m_new.size() > 1)
        return;
    auto deleteLater = [this, life = Core::CLifeWatch(m_life)] {
        if (!life.IsOver())
            DeleteUnlessWaiting();
    };
    m_invoker.InvokeAsync(new Core::CFunctionCommand(std::move(deleteLater)), true);
}

void CRemovedItems::DeleteAll() {
    Delete(true);
}

void CRemovedItems::DeleteUnlessWaiting() {
    if (t_waits == 0)
        Delete(false);
    else if (!std::exchange(m_waiting, true))
        m_timers.StartTimer(kWaitingTime, &m_onTick);
}

void CRemovedItems::Delete(bool alsoHeld) {
    if (std::exchange(m_waiting, false))
        m_timers.StopTimer(&m_onTick, false);
    // The collections in an item add their items while it is deleted.
    do {
        for (std::unique_ptr<CSkinItemBase>& item : std::exchange(m_new, {})) {
            item->DeleteWidgets();
            m_held.push_back(std::move(item));
        }
        std::erase_if(m_held, [alsoHeld](const auto& item) { return alsoHeld || !item->IsHeld(); });
    } while (!m_new.empty());
}

}
