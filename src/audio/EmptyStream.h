#pragma once

#include "audio/IAudioStream.h"
#include "core/IVector.h"

namespace Nexel::Audio::DSP {

/// Any number of samples that are all one float, 0 at first. Reading gives silence; what is written is lost.
class CEmptyStream : public virtual IAudioStream {
public:
    explicit CEmptyStream(int length = 0) : m_length(length) {}

    void SetLength(int length) { m_length = length; }

    const float* GetSamples() const override;
    float* GetSamplesForWrite() override;
    int GetLength() const override;
    int GetStride() const override;
    bool IsSilent() const override;
    void SetSilent(bool silent) override;

private:
    float m_sample = 0.0f;
    int m_length;
};

/// A set of silent streams that needs no memory: every index gives the same stream.
class CEmptyStreams : public Containers::IVector<IAudioStream> {
public:
    CEmptyStreams(int count, int length) : m_count(count), m_stream(length) {}

    int GetCount() const override;
    const IAudioStream& Get(int index) const override;
    IAudioStream& Get(int index) override;

private:
    int m_count;
    CEmptyStream m_stream;
};

}
