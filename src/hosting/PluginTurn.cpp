#include "hosting/PluginTurn.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

#include "core/FunctionCommand.h"
#include "core/MainThreadService.h"
#include "gui/osx/ThreadInvoker.h"
#include "hosting/vst3/VST3RunLoop.h"
#include "platform/appkit/Teardown.h"
#include "platform/foundation/Thread.h"
#include "plugin/IAudioPlugin.h"

namespace Nexel::Audio::PluginHost {

namespace {

/// For the main thread to show up. Hosts run its loop many times a second.
constexpr std::chrono::seconds kLongestAbsence{1};

System::CServingCriticalSection turn;

/// Guards the three below. Never held during a call into a plug-in.
std::mutex listsLock;
/// Plug-ins that wait to be closed.
std::vector<std::unique_ptr<Plugin::IAudioPlugin>> leaving;
/// The modules of open editors.
std::multiset<std::string> editors;
/// The module of a plug-in that another thread than the main one makes just now.
std::string madeElsewhere;

/// Work for the main thread. There is one at most, since only who has the turn asks.
struct SRequest {
    std::mutex lock;
    std::condition_variable changed;
    const std::function<void()>* work = nullptr;
    bool isDone = false;
    /// The main thread did not come for the last one.
    bool isMainThreadAway = false;
} request;

void ServeRequest() {
    std::unique_lock lock(request.lock);
    request.isMainThreadAway = false;
    const std::function<void()>* work = std::exchange(request.work, nullptr);
    if (!work)
        return;
    request.changed.notify_one();
    lock.unlock();
    (*work)();
    lock.lock();
    request.isDone = true;
    request.changed.notify_one();
}

[[maybe_unused]] const bool isServedInWaits = System::CMainThreadService::Set([] {
    ServeRequest();
    // Plug-ins take calls from other threads there.
    VST3Host::CVST3RunLoop::ServeDescriptors();
});

void CloseLeaving() {
    // Whoever has the turn comes back to it.
    if (!turn.TryLock())
        return;
    std::vector<std::unique_ptr<Plugin::IAudioPlugin>> plugins;
    {
        const std::lock_guard lock(listsLock);
        plugins.swap(leaving);
    }
    plugins.clear();
    turn.Unlock();
}

}

CPluginTurn::CPluginTurn() {
    turn.Lock();
}

CPluginTurn::~CPluginTurn() {
    turn.Unlock();
    const bool somebodyWaits = [] {
        const std::lock_guard lock(listsLock);
        return !leaving.empty();
    }();
    if (somebodyWaits)
        AppKit::Teardown::Request(&CloseLeaving);
}

void CPluginTurn::DoOnMainThread(const std::function<void()>& work) {
    if (GetMainThreadInvoker().IsInvokerThread()) {
        work();
        return;
    }
    std::unique_lock lock(request.lock);
    request.work = &work;
    request.isDone = false;
    GetMainThreadInvoker().InvokeAsync(new Core::CFunctionCommand(&ServeRequest), true);
    const auto isTaken = [] { return !request.work; };
    while (!request.isMainThreadAway && !request.changed.wait_for(lock, kLongestAbsence, isTaken))
        request.isMainThreadAway = !AppKit::Teardown::IsHeld();
    if (std::exchange(request.work, nullptr)) {
        lock.unlock();
        work();
        return;
    }
    request.changed.wait(lock, [] { return request.isDone; });
}

bool CPluginTurn::BeginHere(const std::string& module) {
    const std::lock_guard lock(listsLock);
    if (editors.contains(module))
        return false;
    madeElsewhere = module;
    return true;
}

void CPluginTurn::EndHere() {
    const std::lock_guard lock(listsLock);
    madeElsewhere.clear();
}

void CPluginTurn::BeginEditor(const std::string& module) {
    {
        const std::lock_guard lock(listsLock);
        editors.insert(module);
        if (madeElsewhere != module)
            return;
    }
    // Until it is made.
    const CPluginTurn turn;
}

void CPluginTurn::EndEditor(const std::string& module) {
    const std::lock_guard lock(listsLock);
    editors.extract(module);
}

void CPluginTurn::Close(std::unique_ptr<Plugin::IAudioPlugin> plugin) {
    {
        const std::lock_guard lock(listsLock);
        leaving.push_back(std::move(plugin));
    }
    AppKit::Teardown::Request(&CloseLeaving);
}

System::IThreadInvoker& GetMainThreadInvoker() {
    static GUI::COSXThreadInvoker invoker{Foundation::Thread::GetMain()};
    return invoker;
}

}
