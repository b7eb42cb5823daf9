#include "gui/osx/TimerProvider.h"

#include <algorithm>

#include "platform/foundation/Clock.h"

namespace Nexel::GUI {

COSXTimerProvider::~COSXTimerProvider() {
    DetachTimers();
}

void COSXTimerProvider::SetRunLoop(Foundation::RunLoop* loop) {
    if (loop == m_loop)
        return;
    DetachTimers();
    m_loop = loop;
    AttachTimers();
}

void COSXTimerProvider::AttachTimers() {
    if (m_loop)
        for (const auto& [command, timer] : m_timers)
            m_loop->AddTimer(*timer, Foundation::kAllModes);
}

void COSXTimerProvider::DetachTimers() {
    if (m_loop)
        for (const auto& [command, timer] : m_timers)
            m_loop->RemoveTimer(*timer);
}

void COSXTimerProvider::StartTimer(int milliseconds, Core::ICommand* command) {
    if (!command)
        return;
    StopTimer(command, false);
    // An interval of 0 would fire only once.
    const double interval = std::max(milliseconds, 1) * 0.001;
    const auto run = [](Foundation::Timer&, void* info) { static_cast<Core::ICommand*>(info)->Execute(); };
    const auto timer = Foundation::Timer::Create(Foundation::GetTime() + interval, interval, run, command);
    m_timers.emplace(command, timer);
    if (m_loop)
        m_loop->AddTimer(*timer, Foundation::kAllModes);
}

void COSXTimerProvider::StopTimer(Core::ICommand* command, bool destroy) {
    const auto found = m_timers.find(command);
    if (found != m_timers.end()) {
        if (m_loop)
            m_loop->RemoveTimer(*found->second);
        m_timers.erase(found);
    }
    if (destroy)
        delete command;
}

}
