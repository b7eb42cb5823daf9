#pragma once

#include <memory>
#include <vector>

#include "audio/AudioStream.h"
#include "audio/ProcessContext.h"

namespace Nexel::Audio {

/// Channels of sound in memory of their own, for tests.
class CTestStreams : public Containers::IVector<DSP::IAudioStream> {
public:
    using Channels = std::vector<std::vector<float>>;

    CTestStreams(Channels channels) : m_samples(std::move(channels)) {
        for (auto& samples : m_samples) {
            m_streams.push_back(std::make_unique<DSP::CAudioStream>());
            m_streams.back()->PointAt(samples.data(), static_cast<int>(samples.size()));
        }
    }
    CTestStreams(int count, int length, float value = 0.0f) : CTestStreams(Channels(count, std::vector<float>(length, value))) {}

    int GetCount() const override { return static_cast<int>(m_streams.size()); }
    const DSP::IAudioStream& Get(int index) const override { return *m_streams[index]; }
    DSP::IAudioStream& Get(int index) override { return *m_streams[index]; }
    const Channels& GetSamples() const { return m_samples; }

private:
    Channels m_samples;
    std::vector<std::unique_ptr<DSP::CAudioStream>> m_streams;
};

}
