#include "platform/foundation/Clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>

namespace Foundation {

namespace {

std::atomic<bool> isManual{false};
std::atomic<double> manualTime{0};
/// How far manual times have run ahead of the system's clock.
std::atomic<double> ahead{0};

double GetSystemTime() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

}

double GetTime() {
    return isManual ? manualTime.load() : GetSystemTime() + ahead;
}

void SetTimeManual(bool manual) {
    if (manual == isManual)
        return;
    if (manual)
        manualTime = GetTime();
    else
        ahead = std::max(ahead.load(), manualTime - GetSystemTime());
    isManual = manual;
}

bool IsTimeManual() {
    return isManual;
}

void AdvanceTime(double seconds) {
    if (isManual && seconds > 0)
        manualTime = manualTime + seconds;
}

}
