#pragma once

namespace Nexel::Audio::DSP {

/// One channel of 32-bit float samples. Sample i lies at the sample pointer plus i times the stride; with
/// a stride of 0 all samples are one and the same float. The silent flag promises that every sample is
/// zero, so that work on the stream can be skipped. No locks: one thread at a time, usually the audio thread.
class IAudioStream {
public:
    virtual const float* GetSamples() const = 0;
    /// For whoever changes samples: takes the silent flag back.
    virtual float* GetSamplesForWrite() = 0;
    virtual int GetLength() const = 0;
    /// Floats from one sample to the next.
    virtual int GetStride() const = 0;
    virtual bool IsSilent() const = 0;
    /// Setting the flag zeroes the samples.
    virtual void SetSilent(bool silent) = 0;
    virtual ~IAudioStream() = default;
};

}
