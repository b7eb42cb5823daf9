#pragma once

namespace Foundation {

/// Seconds since some moment, for timers. Never goes back.
double GetTime();

/// Takes the time into a test's hands, starting at the current one: it stands still until `AdvanceTime`, or until a run loop waits,
/// which then goes on to its next timer at once. For tests with one run loop; not while other threads wait for timers.
void SetTimeManual(bool manual);
bool IsTimeManual();
void AdvanceTime(double seconds);

}
