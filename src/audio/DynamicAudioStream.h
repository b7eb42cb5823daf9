#pragma once

#include "audio/IAudioStream.h"
#include "core/DynamicVector.h"

namespace Nexel::Audio::DSP {

/// A stream with samples of its own whose length can change. The storage only grows, so that a stream
/// that was once as long as the longest block never allocates on the audio thread.
class CDynamicAudioStream : public virtual IAudioStream {
public:
    CDynamicAudioStream() = default;

    /// Keeps the samples that fit; samples that come into use are zero.
    void SetLength(int length);

    const float* GetSamples() const override;
    float* GetSamplesForWrite() override;
    int GetLength() const override;
    int GetStride() const override;
    bool IsSilent() const override;
    /// Zeroes the whole stream whenever the flag changes, in either direction.
    void SetSilent(bool silent) override;

private:
    Core::TDynamicVector<float, Core::CStepGrowthStrategy, Core::TMemoryCopier<float>> m_samples;
    bool m_silent = false;
};

}
