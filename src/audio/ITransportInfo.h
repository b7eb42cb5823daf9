#pragma once

#include <cstdint>

namespace Nexel::Audio::DSP {

/// The host's transport during one block. What the host doesn't tell reads as 0 or false.
class ITransportInfo {
public:
    /// Beats per minute.
    virtual double GetTempo() const = 0;
    virtual int GetTimeSignatureNumerator() const = 0;
    virtual int GetTimeSignatureDenominator() const = 0;
    virtual bool IsPlaying() const = 0;
    virtual bool IsLooping() const = 0;
    virtual bool IsRecording() const = 0;
    virtual std::int64_t GetSamplePosition() const = 0;
    virtual double GetPositionInSeconds() const = 0;
    // The remaining positions are in quarter notes.
    virtual double GetPositionInQuarterNotes() const = 0;
    virtual double GetBarStartPosition() const = 0;
    virtual double GetLoopStart() const = 0;
    virtual double GetLoopEnd() const = 0;
    /// The host's SMPTE frame-rate code.
    virtual int GetFrameRate() const = 0;
    virtual double GetFrameOffset() const = 0;
    virtual ~ITransportInfo() = default;
};

}
