#include "hosting/vst3/VST3RunLoop.h"

#include <poll.h>

#include <algorithm>

#include "core/FunctionCommand.h"
#include "core/IThreadInvoker.h"
#include "hosting/PluginTurn.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/RunLoop.h"

namespace Nexel::Audio::VST3Host {

using Steinberg::Linux::IEventHandler;
using Steinberg::Linux::ITimerHandler;

namespace {

/// In seconds: how late a handler is called at most.
constexpr double kServicePeriod = 0.01;

std::mutex openLoopsLock;
std::vector<CVST3RunLoop*> openLoops;
/// Main thread.
bool timerRuns = false;

}

void CVST3RunLoop::Open(const std::weak_ptr<const void>& module) {
    m_module = module;
    m_isOpen = true;
    {
        const std::lock_guard lock(openLoopsLock);
        openLoops.push_back(this);
    }
    PluginHost::GetMainThreadInvoker().InvokeAsync(new Core::CFunctionCommand(&StartTimer), true);
}

/// One for all loops, which ends by itself.
void CVST3RunLoop::StartTimer() {
    if (std::exchange(timerRuns, true))
        return;
    const auto tick = [](Foundation::Timer& timer, void*) {
        timerRuns = ServeAll();
        if (!timerRuns)
            Foundation::RunLoop::GetCurrent().RemoveTimer(timer);
    };
    const auto timer = Foundation::Timer::Create(0, kServicePeriod, tick, nullptr);
    Foundation::RunLoop::GetCurrent().AddTimer(*timer, Foundation::kAllModes);
}

void CVST3RunLoop::Close() {
    {
        const std::lock_guard lock(openLoopsLock);
        std::erase(openLoops, this);
    }
    std::vector<std::shared_ptr<SEntry>> left;
    const std::lock_guard lock(m_lock);
    m_isOpen = false;
    left.swap(m_entries);
}

tresult CVST3RunLoop::registerEventHandler(IEventHandler* handler, int descriptor) {
    return handler && descriptor >= 0 ? Add({handler, EKind::Descriptor, descriptor}) : kInvalidArgument;
}

tresult CVST3RunLoop::registerTimer(ITimerHandler* handler, Steinberg::Linux::TimerInterval milliseconds) {
    const double interval = 0.001 * static_cast<double>(milliseconds);
    return handler ? Add({handler, EKind::Timer, -1, interval, Foundation::GetTime() + interval}) : kInvalidArgument;
}

tresult CVST3RunLoop::Add(SEntry entry) {
    const std::lock_guard lock(m_lock);
    if (!m_isOpen)
        return Steinberg::kResultFalse;
    m_entries.push_back(std::make_shared<SEntry>(std::move(entry)));
    return kResultOk;
}

tresult CVST3RunLoop::Remove(Steinberg::FUnknown* handler, EKind kind) {
    std::vector<std::shared_ptr<SEntry>> before;
    const std::lock_guard lock(m_lock);
    before = m_entries;
    const auto isMeant = [&](const auto& entry) { return entry->handler == handler && entry->kind == kind; };
    return std::erase_if(m_entries, isMeant) > 0 ? kResultOk : kInvalidArgument;
}

std::vector<IPtr<CVST3RunLoop>> CVST3RunLoop::GetOpenLoops() {
    const std::lock_guard lock(openLoopsLock);
    return {openLoops.begin(), openLoops.end()};
}

bool CVST3RunLoop::ServeAll() {
    for (CVST3RunLoop* loop : GetOpenLoops())
        loop->Serve(true);
    const std::lock_guard lock(openLoopsLock);
    return !openLoops.empty();
}

void CVST3RunLoop::ServeDescriptors() {
    for (CVST3RunLoop* loop : GetOpenLoops())
        loop->Serve(false);
}

void CVST3RunLoop::Serve(bool withTimers) {
    const std::shared_ptr<const void> module = m_module.lock();
    if (!module)
        return;
    std::unique_lock lock(m_lock);
    // A handler may remove any of them.
    const std::vector<std::weak_ptr<SEntry>> entries(m_entries.begin(), m_entries.end());
    lock.unlock();
    for (const std::weak_ptr<SEntry>& registered : entries)
        if (const std::shared_ptr<SEntry> entry = registered.lock(); entry && (withTimers || entry->kind == EKind::Descriptor))
            Serve(*entry);
}

void CVST3RunLoop::Serve(SEntry& entry) {
    if (entry.kind == EKind::Descriptor) {
        pollfd state{entry.descriptor, POLLIN, 0};
        if (poll(&state, 1, 0) > 0 && !(state.revents & POLLNVAL))
            static_cast<IEventHandler*>(entry.handler.get())->onFDIsSet(entry.descriptor);
    } else if (const double now = Foundation::GetTime(); now >= entry.dueTime) {
        entry.dueTime = std::max(entry.dueTime + entry.interval, now);
        static_cast<ITimerHandler*>(entry.handler.get())->onTimer();
    }
}

}
