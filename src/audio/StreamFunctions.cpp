#include "audio/StreamFunctions.h"

#include "audio/IAudioStream.h"
#include "audio/StreamSamples.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <functional>
#include <utility>

namespace Nexel::Audio::DSP {

namespace {

/// Samples that lie some floats apart.
template <class Sample>
class TStrided {
public:
    TStrided(Sample* samples, int stride) : m_samples(samples), m_stride(stride) {}
    Sample& operator[](int index) const { return m_samples[index * m_stride]; }

private:
    Sample* m_samples;
    std::ptrdiff_t m_stride;
};

/// Runs `function` over the samples, with plain arrays for the usual stride of 1 so that its loop can be vectorised.
template <class Sample, class Function>
void WithSamples(Sample* samples, int stride, Function function) {
    if (stride == 1)
        function(samples);
    else
        function(TStrided<Sample>(samples, stride));
}

template <class Treat>
void ForEachPair(const IConstAudioStreams& sources, IAudioStreams& destinations, Treat treat) {
    const int lastSource = sources.GetCount() - 1;
    if (lastSource < 0)
        return;
    for (int i = 0; i < destinations.GetCount(); ++i)
        treat(sources.Get(std::min(i, lastSource)), destinations.Get(i));
}

/// The position of a fade after one sample.
inline float Advance(float position, float step) {
    position += step;
    if (position < 0.0f)
        return 0.0f;
    return position > 1.0f ? 1.0f : position;
}

bool IsUnderWay(float position) {
    return position != 0.0f && position != 1.0f;
}

struct SAddressRange {
    const float* first;
    const float* last;
};

SAddressRange GetRange(const IAudioStream& stream) {
    const float* first = stream.GetSamples();
    const float* last = first + static_cast<std::ptrdiff_t>(stream.GetLength() - 1) * stream.GetStride();
    return stream.GetStride() < 0 ? SAddressRange{last, first} : SAddressRange{first, last};
}

}

void CopyStream(const IAudioStream& source, IAudioStream& destination, int count) {
    if (&source == &destination)
        return;
    const float* from = source.GetSamples();
    const int fromStride = source.GetStride();
    const int toStride = destination.GetStride();
    if (from == std::as_const(destination).GetSamples() && fromStride == toStride)
        return;
    if (source.IsSilent() && source.GetLength() >= count && destination.GetLength() == count) {
        destination.SetSilent(true);
        return;
    }

    float* to = destination.GetSamplesForWrite();
    const int samples = toStride == 0 ? std::min(count, 1) : count;
    if (!to || samples <= 0)
        return;
    if (!from) {
        ZeroSamples(to, toStride, samples);
    } else if (fromStride == 1 && toStride == 1) {
        std::memmove(to, from, sizeof(float) * static_cast<std::size_t>(samples));
    } else {
        const TStrided<const float> source(from, fromStride);
        const TStrided<float> destination(to, toStride);
        for (int i = 0; i < samples; ++i)
            destination[i] = source[i];
    }
}

void CopyStreams(const IConstAudioStreams& sources, IAudioStreams& destinations, int count) {
    ForEachPair(sources, destinations,
                [count](const IAudioStream& source, IAudioStream& destination) { CopyStream(source, destination, count); });
}

void CopyStreamsOrSilence(const IConstAudioStreams& sources, IAudioStreams& destinations, int count) {
    for (int i = 0; i < destinations.GetCount(); ++i) {
        if (i < sources.GetCount())
            CopyStream(sources.Get(i), destinations.Get(i), count);
        else
            SilenceStream(destinations.Get(i), count);
    }
}

void AddStream(const IAudioStream& source, IAudioStream& destination, int count) {
    if (source.IsSilent())
        return;
    const float* from = source.GetSamples();
    float* to = destination.GetSamplesForWrite();
    if (!from || !to)
        return;
    WithSamples(from, source.GetStride(), [&](auto source) {
        WithSamples(to, destination.GetStride(), [&](auto destination) {
            for (int i = 0; i < count; ++i)
                destination[i] += source[i];
        });
    });
}

void AddStreams(const IConstAudioStreams& sources, IAudioStreams& destinations, int count) {
    ForEachPair(sources, destinations,
                [count](const IAudioStream& source, IAudioStream& destination) { AddStream(source, destination, count); });
}

void ApplyGain(IAudioStream& stream, float gain, int count) {
    if (stream.IsSilent() && stream.GetLength() == count)
        return;
    float* samples = stream.GetSamplesForWrite();
    if (!samples)
        return;
    WithSamples(samples, stream.GetStride(), [=](auto samples) {
        if (gain < 1.0f) {
            for (int i = 0; i < count; ++i) {
                const float product = samples[i] * gain;
                samples[i] = std::fabs(product) < FLT_MIN ? 0.0f : product;
            }
        } else {
            for (int i = 0; i < count; ++i)
                samples[i] *= gain;
        }
    });
}

void ApplyGain(IAudioStreams& streams, float gain, int count) {
    for (int i = 0; i < streams.GetCount(); ++i)
        ApplyGain(streams.Get(i), gain, count);
}

void SilenceStream(IAudioStream& stream, int count) {
    if (stream.GetLength() == count)
        stream.SetSilent(true);
    else
        ZeroSamples(stream.GetSamplesForWrite(), stream.GetStride(), count);
}

void ClearStream(IAudioStream& stream) {
    ZeroSamples(stream.GetSamplesForWrite(), stream.GetStride(), stream.GetLength());
    stream.SetSilent(true);
}

void ClearStreams(IAudioStreams& streams) {
    for (int i = 0; i < streams.GetCount(); ++i)
        ClearStream(streams.Get(i));
}

bool IsStreamSilent(const IAudioStream& stream, float threshold) {
    const int length = stream.GetLength();
    if (stream.IsSilent() || length <= 0)
        return true;
    const float* samples = stream.GetSamples();
    if (stream.GetStride() == 0)
        return std::fabs(*samples) < threshold;

    bool silent = true;
    WithSamples(samples, stream.GetStride(), [&](auto samples) {
        // In pieces: sound is found at once, and a piece is a loop without branches.
        constexpr int piece = 64;
        int i = 0;
        for (; silent && i + piece <= length; i += piece) {
            int loud = 0;
            for (int j = 0; j < piece; ++j)
                loud |= std::fabs(samples[i + j]) > threshold;
            silent = !loud;
        }
        for (; silent && i < length; ++i)
            silent = !(std::fabs(samples[i]) > threshold);
    });
    return silent;
}

bool AreStreamsSilent(const IConstAudioStreams& streams, float threshold) {
    for (int i = 0; i < streams.GetCount(); ++i)
        if (!IsStreamSilent(streams.Get(i), threshold))
            return false;
    return true;
}

bool StreamsOverlap(const IAudioStream& a, const IAudioStream& b) {
    if (a.GetLength() <= 0 || b.GetLength() <= 0)
        return false;
    if (&a == &b)
        return true;
    const SAddressRange rangeA = GetRange(a);
    const SAddressRange rangeB = GetRange(b);
    const std::less_equal<const float*> notAfter;
    return notAfter(rangeA.first, rangeB.last) && notAfter(rangeB.first, rangeA.last);
}

bool CrossfadeStreams(const IConstAudioStreams& a, const IConstAudioStreams& b, IAudioStreams& output, int count, float& position,
                      float step, int channelLimit) {
    int channels = output.GetCount();
    if (channelLimit >= 0)
        channels = std::min(channels, channelLimit);
    float end = position;
    for (int channel = 0; channel < channels; ++channel) {
        const IAudioStream& streamA = a.Get(std::min(channel, a.GetCount() - 1));
        const IAudioStream& streamB = b.Get(std::min(channel, b.GetCount() - 1));
        IAudioStream& streamOut = output.Get(channel);
        const TStrided<const float> samplesA(streamA.GetSamples(), streamA.GetStride());
        const TStrided<const float> samplesB(streamB.GetSamples(), streamB.GetStride());
        const TStrided<float> samplesOut(streamOut.GetSamplesForWrite(), streamOut.GetStride());
        float x = position;
        for (int i = 0; i < count; ++i) {
            const float from = samplesA[i];
            samplesOut[i] = from + (samplesB[i] - from) * x;
            x = Advance(x, step);
        }
        end = x;
    }
    position = end;
    return IsUnderWay(position);
}

bool FadeStreams(const IConstAudioStreams& input, IAudioStreams& output, int count, float& gain, float step) {
    float end = gain;
    for (int channel = 0; channel < output.GetCount(); ++channel) {
        const IAudioStream& streamIn = input.Get(std::min(channel, input.GetCount() - 1));
        IAudioStream& streamOut = output.Get(channel);
        const TStrided<const float> samplesIn(streamIn.GetSamples(), streamIn.GetStride());
        const TStrided<float> samplesOut(streamOut.GetSamplesForWrite(), streamOut.GetStride());
        float x = gain;
        for (int i = 0; i < count; ++i) {
            samplesOut[i] = samplesIn[i] * x;
            x = Advance(x, step);
        }
        end = x;
    }
    gain = end;
    return IsUnderWay(gain);
}

}
