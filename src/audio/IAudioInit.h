#pragma once

#include <cstdint>

namespace Nexel::Audio::DSP {

/// The sound set-up that an instance runs with.
struct AudioProcessingContext {
    double sampleRate = 0.0;
    /// 0 when the host hasn't said.
    std::int32_t maxBlockSize = 0;
    std::int32_t inputChannels = 0;
    std::int32_t outputChannels = 0;
    std::int32_t inputBuses = 0;
    std::int32_t outputBuses = 0;
};

// Interfaces of values that want to know how sound runs. A value that offers neither is left alone.

class IAudioInit {
public:
    static constexpr const char* kTypeName = "IAudioInit";
    static constexpr const char* kTypeId = "{8A9E5CCD-CA2F-4624-9AB6-BFC70768FEBE}";

    virtual void AudioInit(const AudioProcessingContext& context) = 0;
    virtual ~IAudioInit() = default;
};

class IProcessInfo;

/// Decides for a plug-in that is hosted here how much of the sound set-up it gets.
class IAudioInitConfig {
public:
    static constexpr const char* kTypeName = "IAudioInitConfig";
    static constexpr const char* kTypeId = "{A0BE585B-1E48-4115-926B-735420DD2024}";

    virtual AudioProcessingContext GetAudioInitData(const IProcessInfo& plugin, const AudioProcessingContext& host) const = 0;
    virtual ~IAudioInitConfig() = default;
};

class ISampleRate {
public:
    static constexpr const char* kTypeName = "ISampleRate";
    static constexpr const char* kTypeId = "{574C8AD2-6323-4f69-8F26-2E156B5F914C}";

    virtual double GetSampleRate() const = 0;
    virtual void SetSampleRate(double sampleRate) = 0;
    virtual ~ISampleRate() = default;
};

}
