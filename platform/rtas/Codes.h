#pragma once

#include <cmath>
#include <cstdint>

/// The numbers that plug-ins and hosts exchange.

/// Every call between the two answers one of these.
enum ERTASStatus : int32_t {
    kRTASSuccess = 0,
    kRTASNoGroup = -7003, ///< the bundle gave no process group
    kRTASFailure = -7401, ///< anything else that went wrong
    kRTASTextNotUnderstood = -7402,
    kRTASValueOutsideRange = -7403, ///< a text means a value that the control can't take; the nearest one comes with it
    kRTASHostTooOld = -9145,        ///< the host lacks a transport or MIDI feature
};

/// A code of four characters, the first in the highest byte: FourCharCode("bypa").
constexpr uint32_t FourCharCode(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 0; i < 4; ++i)
        code = code << 8 | static_cast<unsigned char>(text[i]);
    return code;
}

/// Channel layouts of a plug-in's main input and output.
enum ERTASStemFormat : int32_t {
    kRTASStemUnknown = -100,
    kRTASStemNone = -1,
    kRTASStemMono = 0,
    kRTASStemStereo = 1,
};

/// How many channels a stem format has; -1 for a number that is none.
constexpr int32_t GetStemChannelCount(int32_t stemFormat) {
    constexpr int32_t channels[] = {0, 1, 2, 3, 4, 4, 5, 6, 6, 7, 7, 8};
    return stemFormat >= -1 && stemFormat <= 10 ? channels[stemFormat + 1] : -1;
}

/// Properties of an effect type that a host acts on. Others are kept and listed.
enum ERTASProperty : int32_t {
    kRTASPropertySideChain = 5,
    kRTASPropertyAuxiliaryOutputs = 41,
};

/// Musical positions are counted in ticks.
constexpr int64_t kRTASTicksPerQuarterNote = 960000;

/// Control values cover the whole range of 32 bits: position 0 is the lowest, 1 the highest.
inline int32_t PositionToControlValue(double position) {
    const double clamped = position > 0.0 ? (position < 1.0 ? position : 1.0) : 0.0;
    return static_cast<int32_t>(std::floor(clamped * 4294967295.0 - 2147483648.0 + 0.5));
}

inline double ControlValueToPosition(int32_t value) {
    return (value + 2147483648.0) / 4294967295.0;
}
