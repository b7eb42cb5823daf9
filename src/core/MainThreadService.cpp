#include "core/MainThreadService.h"

#include <chrono>
#include <thread>

namespace Nexel::System {

namespace {

struct SService {
    void (*serve)() = nullptr;
    std::thread::id thread;
};

/// There before whoever sets it.
SService& GetService() {
    static SService service;
    return service;
}

}

bool CMainThreadService::Set(void (*serve)()) {
    GetService() = {serve, std::this_thread::get_id()};
    return true;
}

bool CMainThreadService::IsNeeded() {
    return GetService().serve && std::this_thread::get_id() == GetService().thread;
}

void CMainThreadService::WaitFor(CEvent& event) {
    if (IsNeeded())
        while (event.Wait(1) && !event.IsSet())
            GetService().serve();
    event.Wait(-1);
}

void CServingCriticalSection::Lock() {
    if (!CMainThreadService::IsNeeded()) {
        CCriticalSection::Lock();
        return;
    }
    while (!TryLock()) {
        GetService().serve();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

}
