// A small plug-in written directly on the host-format library, with one of everything that a host has to deal with: a gain that
// the side chain can turn down, a fixed latency, an output meter, a control with texts, MIDI, and a saved state.

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <strings.h>
#include <vector>

#include "platform/rtas/EffectType.h"
#include "platform/rtas/PlugInEntry.h"
#include "platform/rtas/PluginControl.h"
#include "platform/rtas/Process.h"

namespace {

constexpr uint32_t kCode = FourCharCode("gain");
constexpr int32_t kLatency = 32;
constexpr int32_t kGain = 2, kPolarity = 3, kReduction = 4;

/// A template's static would be shared by all copies of the bundle if the compiler made it unique in the process.
template <typename T>
struct Counter {
    static inline T processes = 0;
};

struct Description {
    const char* name;
    double minimum;
    double maximum;
    double initial;
    const char* labels[2]; ///< none: a number in dB
};

constexpr Description kDescriptions[] = {
    {"Gain", -60, 20, 0, {}},
    {"Polarity", 0, 1, 0, {"Normal", "Inverted"}},
    {"GR", -60, 0, 0, {}},
};

class Control : public CPluginControl {
public:
    Control(int32_t number, const Description& description)
        : m_number(number), m_description(description), m_value(description.initial) {
        SetCurrentValue(GetControlValue());
    }

    double GetValue() const { return m_value.load(std::memory_order_relaxed); }

    int32_t ToControlValue(double value) const {
        return PositionToControlValue((value - m_description.minimum) / (m_description.maximum - m_description.minimum));
    }

    int32_t GetControlID() const override { return m_number; }
    int32_t GetControlValue() const override { return ToControlValue(GetValue()); }
    void SetControlValue(int32_t value) override { m_value.store(FromControlValue(value), std::memory_order_relaxed); }
    int32_t GetStepCount() const override { return m_description.labels[0] ? 2 : 1024; }
    int32_t IsRealValued() const override { return !m_description.labels[0]; }

    int32_t ParseValueText(const char* text, int32_t& value) const override {
        char* end = nullptr;
        double number = std::strtod(text, &end);
        for (int i = 0; i < 2 && m_description.labels[0]; ++i) {
            if (strcasecmp(text, m_description.labels[i]) == 0) {
                number = i;
                end = const_cast<char*>(text) + std::strlen(text);
            }
        }
        if (end == text)
            return kRTASTextNotUnderstood;
        value = ToControlValue(number);
        return number < m_description.minimum || number > m_description.maximum ? kRTASValueOutsideRange : kRTASSuccess;
    }

    void GetControlName(char* name, int32_t maximumLength) const override {
        std::snprintf(name, maximumLength + 1, "%s", m_description.name);
    }

    void GetValueText(char* text, int32_t maximumLength, int32_t value) const override {
        const double number = FromControlValue(value);
        if (m_description.labels[0])
            std::snprintf(text, maximumLength + 1, "%s", m_description.labels[number > 0.5]);
        else
            std::snprintf(text, maximumLength + 1, "%.1f dB", number);
    }

private:
    double FromControlValue(int32_t value) const {
        return m_description.minimum + ControlValueToPosition(value) * (m_description.maximum - m_description.minimum);
    }

    int32_t m_number;
    const Description& m_description;
    std::atomic<double> m_value;
};

class Process : public CEffectProcessMIDI, public CEffectProcessRTAS {
public:
    Process() {
        ++Counter<int32_t>::processes;
        RegisterChunk(kCode, "Test Gain State", 0);
    }

    int32_t InitializeEffect() override {
        AddControl(new CPluginControl_OnOff(FourCharCode("bypa"), "Bypass\nByp", 0, 1, 0, 0));
        SetMasterBypassControl(1);
        for (int32_t i = 0; i < 3; ++i)
            AddControl(new Control(i + 2, kDescriptions[i]));
        MarkOutputControl(kReduction - 1);
        m_history.assign(GetInputChannelCount(), std::vector<float>(kLatency));
        if (SetUpMIDI() == kRTASSuccess) {
            m_midi = std::make_unique<CEffectMIDIOtherBufferedNode>(GetMIDINodes(), 64, 0, "Test Gain", m_packets);
            if (m_midi->Register(0xffff, 1) != kRTASSuccess)
                m_midi.reset();
        }
        return kRTASSuccess;
    }

    int32_t ReinitializeForHost() override {
        for (std::vector<float>& history : m_history)
            history.assign(kLatency, 0.0f);
        return CEffectProcess::ReinitializeForHost();
    }

    int32_t GetLatencySamples(int32_t& samples) override {
        samples = kLatency;
        return kRTASSuccess;
    }

    int32_t OnControlValueChanged(int32_t control, int32_t value) override {
        if (control == 1)
            SetMasterBypassed(value > 0);
        return CProcess::OnControlValueChanged(control, value);
    }

    /// Controller 20 asks the host for another gain, which takes hold when the host says so.
    void ReadMIDI(int32_t frames) {
        const SRTASMIDITiming* timing = GetMIDITiming();
        if (!m_midi || !timing)
            return;
        m_midi->SetTimeBase(timing->timeBase);
        if (m_midi->RequestPackets(timing->position, frames) != kRTASSuccess)
            return;
        for (int32_t i = 0; i < m_midi->GetPacketCount(); ++i)
            if (m_packets[i].length == 3 && (m_packets[i].data[0] & 0xf0) == 0xb0 && m_packets[i].data[1] == 20)
                SetControlValue(kGain, PositionToControlValue(m_packets[i].data[2] / 127.0));
    }

    void RenderBlock(float** inputs, float** outputs, int32_t frames) override {
        ReadMIDI(frames);
        double reduction = 0;
        if (int32_t channel = 0; GetSideChainInput(channel)) {
            float peak = 0;
            for (int32_t i = 0; i < frames; ++i)
                peak = std::max(peak, std::abs(inputs[channel - 1][i]));
            reduction = -20.0 * std::min(peak, 1.0f);
        }
        double gain = std::pow(10.0, (Get(kGain).GetValue() + reduction) / 20);
        if (Get(kPolarity).GetValue() > 0.5)
            gain = -gain;
        if (IsMasterBypassed())
            gain = 1;

        for (size_t channel = 0; channel < m_history.size(); ++channel) {
            std::vector<float>& history = m_history[channel];
            for (int32_t i = 0; i < frames; ++i) {
                float& delayed = history[(m_position + i) % kLatency];
                const float input = inputs[channel][i];
                outputs[channel][i] = static_cast<float>(delayed * gain);
                delayed = input;
            }
        }
        m_position = (m_position + frames) % kLatency;
        OnControlValueChanged(kReduction, Get(kReduction).ToControlValue(reduction));
    }

    int32_t GetStateChunkSize(uint32_t code, int32_t& size) override {
        if (code != kCode)
            return CEffectProcessMIDI::GetStateChunkSize(code, size);
        size = kRTASChunkHeaderSize + static_cast<int32_t>(GetState().size()) + 1;
        return kRTASSuccess;
    }

    int32_t GetStateChunk(uint32_t code, SFicPlugInChunk* chunk) override {
        if (code != kCode)
            return CEffectProcessMIDI::GetStateChunk(code, chunk);
        const std::string state = GetState();
        chunk->totalSize = kRTASChunkHeaderSize + static_cast<int32_t>(state.size()) + 1;
        std::memcpy(reinterpret_cast<char*>(chunk) + kRTASChunkHeaderSize, state.c_str(), state.size() + 1);
        return kRTASSuccess;
    }

    int32_t SetStateChunk(uint32_t code, SFicPlugInChunk* chunk) override {
        const std::string state = GetText(*chunk);
        int values[2]{};
        if (code != kCode || std::sscanf(state.c_str(), "%d %d", &values[0], &values[1]) != 2)
            return kRTASFailure;
        for (int32_t i = 0; i < 2; ++i) {
            Get(kGain + i).SetControlValue(values[i]);
            SetControlValue(kGain + i, values[i]);
        }
        return CEffectProcessMIDI::SetStateChunk(code, chunk);
    }

    int32_t CompareStateChunk(const SFicPlugInChunk* chunk, bool* equal) override {
        const int32_t status = CEffectProcessMIDI::CompareStateChunk(chunk, equal);
        if (*equal)
            *equal = GetText(*chunk) == GetState();
        return status;
    }

    const void* GetProcessResource(uint32_t type) override {
        return type == FourCharCode("cnt ") ? &Counter<int32_t>::processes : nullptr;
    }

private:
    Control& Get(int32_t number) const { return static_cast<Control&>(*GetControl(number)); }

    std::string GetState() const {
        return std::to_string(Get(kGain).GetControlValue()) + " " + std::to_string(Get(kPolarity).GetControlValue());
    }

    static std::string GetText(const SFicPlugInChunk& chunk) {
        const char* text = reinterpret_cast<const char*>(&chunk) + kRTASChunkHeaderSize;
        return {text, strnlen(text, chunk.totalSize - kRTASChunkHeaderSize)};
    }

    std::vector<std::vector<float>> m_history;
    size_t m_position = 0;
    SRTASMIDIPacket m_packets[64];
    std::unique_ptr<CEffectMIDIOtherBufferedNode> m_midi;
};

class Group : public CEffectGroupMIDI {
public:
    Group() {
        SetManufacturer("Test Makers", FourCharCode("test"));
        SetPluginNames("Test Gain\nTestGain\nGain", 1);
    }

    void DeclareEffectTypes() override {
        for (int32_t stem : {kRTASStemMono, kRTASStemStereo}) {
            auto* type = new CEffectTypeRTAS(FourCharCode("0000") + stem, kCode, 0);
            type->SetNames("Test Gain");
            type->SetCreationFunction([]() -> CProcess* { return new Process; });
            type->SetStemFormats(stem, stem, 0);
            type->AddProperty(kRTASPropertySideChain);
            AddType(type);
        }
    }
};

}

CProcessGroup* Nexel::Audio::Plugin::CreateRTASProcessGroup() {
    return new Group;
}
