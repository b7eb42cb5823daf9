// A module with a gain as an Audio Unit, an instrument that never opens, and a component that is no plug-in.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include "platform/audiounit/AudioUnit.h"

using namespace AudioUnits;

namespace {

/// What the host has asked for, one word each.
std::string calls;
/// What the units say of their channels.
std::vector<ChannelInfo> channelInfos;

void Note(const char* call, long value) {
    calls += std::string(call) + ":" + std::to_string(value) + " ";
}

constexpr std::uint32_t kGain = 100, kMode = 200;
constexpr const char* kModes[] = {"Off", "12 dB", "Hard"};
constexpr Preset kPresets[] = {{1, "Preset 1"}, {7, "Preset 7"}, {0, "Preset 0"}};
constexpr const char* kHeader = "bplist00";

class Gain : public IAudioUnit {
public:
    ~Gain() override { Note("close", m_host != nullptr); }
    void SetHost(IHost* host) override { m_host = host; }

    int GetBusCount(EScope scope) override { return scope == kInput ? 2 : 1; }
    int GetBusChannels(EScope scope, int bus) override { return scope == kInput && bus == 1 ? 1 : 2; }
    int GetChannelInfos(ChannelInfo* infos, int capacity) override {
        std::copy_n(channelInfos.begin(), std::min<std::size_t>(channelInfos.size(), capacity), infos);
        return static_cast<int>(channelInfos.size());
    }
    void SetSampleRate(double sampleRate) override { Note("rate", static_cast<long>(sampleRate)); }
    void SetMaxFrames(int frameCount) override { Note("frames", frameCount); }
    bool SetBusChannels(EScope scope, int bus, int channels) override { return channels == GetBusChannels(scope, bus); }
    bool Initialize() override {
        Note("on", 1);
        return true;
    }
    void Uninitialize() override { Note("on", 0); }
    void Reset() override {}

    void Render(int, int frameCount, double, float* const* channels, int channelCount) override {
        Note("render", frameCount);
        m_host->PullInput(0, frameCount, channels, channelCount);
        const float factor = m_bypassed ? 1.0f : m_gain;
        for (int channel = 0; channel < channelCount; ++channel)
            for (int i = 0; i < frameCount; ++i)
                channels[channel][i] *= factor;
    }
    void SendMIDI(const unsigned char* bytes, int length, int offset) override {
        const unsigned char identity[] = {0xf0, 0x7e, 0x7f, 0x06, 0x01, 0xf7};
        m_host->ReceiveMIDI(identity, sizeof identity, offset);
        m_host->ReceiveMIDI(bytes, length, offset);
    }
    double GetLatency() override { return 0.01; }
    double GetTailTime() override { return -1; }
    bool HasBypass() override { return true; }
    void SetBypass(bool bypassed) override { m_bypassed = bypassed; }
    bool IsBypassed() override { return m_bypassed; }

    int GetParameterCount() override { return 2; }
    bool GetParameterInfo(int index, ParameterInfo& info) override {
        std::strcpy(info.name, index == 0 ? "Gain" : "Mode");
        info.id = index == 0 ? kGain : kMode;
        info.unit = index == 0 ? 13 : kIndexed;
        info.minimum = index == 0 ? 0.01f : 1.0f;
        info.maximum = index == 0 ? 100.0f : 4.0f;
        info.defaultValue = 1.0f;
        info.flags = index == 0 ? std::uint32_t(ParameterInfo::kDisplayLogarithmic) : 0u;
        return true;
    }
    float GetParameter(std::uint32_t parameter) override { return parameter == kGain ? m_gain : m_mode; }
    void SetParameter(std::uint32_t parameter, float value) override {
        (parameter == kGain ? m_gain : m_mode) = value;
        m_host->OnParameterEvent(parameter, kValueChange);
    }
    std::span<const char* const> GetValueStrings(std::uint32_t) override { return kModes; }
    bool GetTextOfValue(std::uint32_t parameter, float value, char* text, std::size_t size) override {
        return parameter == kMode && value == 4 && std::snprintf(text, size, "Wall") > 0;
    }
    bool GetValueOfText(std::uint32_t parameter, const char* text, float& value) override {
        value = 4;
        return parameter == kMode && std::strcmp(text, "Wall") == 0;
    }

    std::span<const Preset> GetFactoryPresets() override { return kPresets; }
    void SetPreset(int number) override { m_gain = static_cast<float>(number + 2); }
    const void* GetClassInfo(std::size_t& size) override {
        m_state = kHeader + std::to_string(m_gain);
        size = m_state.size();
        return m_state.data();
    }
    bool SetClassInfo(const void* bytes, std::size_t size) override {
        const std::string text(static_cast<const char*>(bytes), size);
        return text.starts_with(kHeader) && std::sscanf(text.c_str() + std::strlen(kHeader), "%f", &m_gain) == 1;
    }

    bool HasView() override { return true; }
    bool OpenView(void* window) override {
        Note("view", window != nullptr);
        m_viewHeight = 100;
        return true;
    }
    void GetViewSize(int& width, int& height) override {
        width = 2 * m_viewHeight;
        height = m_viewHeight;
    }
    void CloseView() override { Note("view", 0); }
    void IdleView() override {
        // The user turns the knob.
        m_gain = 4.0f;
        for (const EParameterEvent event : {kBeginGesture, kValueChange, kEndGesture})
            m_host->OnParameterEvent(kGain, event);
        m_viewHeight = 150;
    }

private:
    IHost* m_host = nullptr;
    float m_gain = 1.0f;
    float m_mode = 1.0f;
    bool m_bypassed = false;
    int m_viewHeight = 0;
    std::string m_state;
};

constexpr Component kComponents[] = {
    {{FourCharCode("aufx"), FourCharCode("gain"), FourCharCode("Test")}, "Makers: Gain", []() -> IAudioUnit* { return new Gain; }},
    {{FourCharCode("auou"), FourCharCode("spkr"), FourCharCode("Test")}, "Makers: Output", nullptr},
    {{FourCharCode("aumu"), FourCharCode("keys"), FourCharCode("Test")}, "", []() -> IAudioUnit* { return nullptr; }},
};
constexpr ComponentList kList{kComponents, 3};

}

#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT const ComponentList* GetAudioUnitComponents() {
    return &kList;
}

// For the tests.
EXPORT std::vector<ChannelInfo>* GetChannelInfos() {
    return &channelInfos;
}
EXPORT std::string* GetCalls() {
    return &calls;
}
