#pragma once

#include <unordered_map>

#include "core/ITimerProvider.h"
#include "platform/foundation/RunLoop.h"

namespace Nexel::GUI {

/// Timers on a run loop, also while a modal window or a menu is open there. Belongs to the loop's thread.
/// Without a loop the timers wait; with the next one they go on.
class COSXTimerProvider : public System::ITimerProvider {
public:
    explicit COSXTimerProvider(Foundation::RunLoop* loop = nullptr) : m_loop(loop) {}
    ~COSXTimerProvider() override;
    COSXTimerProvider(const COSXTimerProvider&) = delete;
    COSXTimerProvider& operator=(const COSXTimerProvider&) = delete;

    void SetRunLoop(Foundation::RunLoop* loop);

    /// A command that has a timer gets a new one.
    void StartTimer(int milliseconds, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

private:
    void AttachTimers();
    void DetachTimers();

    Foundation::RunLoop* m_loop;
    std::unordered_map<Core::ICommand*, Foundation::Ref<Foundation::Timer>> m_timers;
};

}
