#pragma once

#include "audio/IAudioStream.h"
#include "core/IVector.h"

#include <memory>

namespace Nexel::Audio::DSP {

/// A stream over samples that usually belong to somebody else, such as a host's channel buffer.
/// A host adapter keeps one for each channel and points it at the host's buffer for every block.
class CAudioStream : public virtual IAudioStream {
public:
    CAudioStream() = default;
    /// `size`: floats spanned by the samples, the length times the stride.
    /// `owned`: the array (made with new[]) is freed with the stream.
    CAudioStream(float* samples, int size, int offset, int stride, bool owned);
    /// A copy has an array of its own if the source owns its samples, and shares them otherwise.
    CAudioStream(const CAudioStream& source);
    CAudioStream& operator=(const CAudioStream&) = delete;
    ~CAudioStream() override;

    /// A stream with its own, uninitialised samples.
    static std::unique_ptr<CAudioStream> Create(int length);

    /// Looks at other samples from now on, which stay the caller's. The stream is not silent afterwards.
    void PointAt(float* samples, int length, int stride = 1);

    const float* GetSamples() const override;
    float* GetSamplesForWrite() override;
    int GetLength() const override;
    int GetStride() const override;
    bool IsSilent() const override;
    void SetSilent(bool silent) override;

private:
    float* m_samples = nullptr;
    int m_offset = 0;
    int m_size = 0;
    int m_stride = 1;
    bool m_owned = false;
    bool m_silent = false;
};

/// Presents an array of streams as a vector.
class CAudioStreams : public Containers::IVector<IAudioStream> {
public:
    /// `owned`: the array (made with new[]) and its streams are freed with this object.
    CAudioStreams(CAudioStream* streams, int count, bool owned = false);
    CAudioStreams(const CAudioStreams&) = delete;
    CAudioStreams& operator=(const CAudioStreams&) = delete;
    ~CAudioStreams() override;

    int GetCount() const override;
    const IAudioStream& Get(int index) const override;
    IAudioStream& Get(int index) override;

private:
    CAudioStream* m_streams;
    bool m_owned;
    int m_count;
};

/// Presents one stream as a vector of one stream, or of none for a null pointer.
class CAudioStreamToStreams : public Containers::IVector<IAudioStream> {
public:
    explicit CAudioStreamToStreams(IAudioStream* stream, bool owned = false);
    CAudioStreamToStreams(const CAudioStreamToStreams&) = delete;
    CAudioStreamToStreams& operator=(const CAudioStreamToStreams&) = delete;
    ~CAudioStreamToStreams() override;

    int GetCount() const override;
    const IAudioStream& Get(int index) const override;
    IAudioStream& Get(int index) override;

private:
    IAudioStream* m_stream;
    bool m_owned;
    int m_count;
};

}
