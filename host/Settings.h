#pragma once

#include "host/Instance.h"
#include "host/Options.h"

namespace Host {

/// The sample rate of an instance that plays no file.
constexpr int32_t kRateWithoutFile = 44100;

/// Makes the instance ready to play, with the state and the values that the options give. Throws Error.
void SetUpInstance(const Options& options, Instance& instance, int32_t sampleRate);

}
