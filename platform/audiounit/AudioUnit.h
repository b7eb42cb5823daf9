#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

/// Audio Units, as modules for this platform can bring them. The system that they come from isn't there, with its calls, its property
/// lists and its registry of components; so a unit is an object with one interface, which says the same in its own way. The codes for
/// components, parameters and buses are the ones that documents and users know.
namespace AudioUnits {

constexpr std::uint32_t FourCharCode(const char (&text)[5]) {
    return static_cast<std::uint32_t>(static_cast<unsigned char>(text[0])) << 24 | static_cast<unsigned char>(text[1]) << 16 |
           static_cast<unsigned char>(text[2]) << 8 | static_cast<unsigned char>(text[3]);
}

struct ComponentDescription {
    std::uint32_t type;
    std::uint32_t subType;
    std::uint32_t manufacturer;
    bool operator==(const ComponentDescription&) const = default;
};

enum EScope : int { kInput = 0, kOutput = 1 };

/// How many channels each bus can have: an exact number; -1 and -2 for any; other negative numbers for up to so many.
struct ChannelInfo {
    std::int16_t inputs;
    std::int16_t outputs;
};

enum EParameterUnit : int {
    kGeneric = 0,
    kIndexed = 1, ///< a choice between texts
    kBoolean = 2,
    kMIDINoteNumber = 11,
    kMIDIController = 12,
    kCustomUnit = 26
};

struct ParameterInfo {
    enum EFlags : std::uint32_t { kDisplayLogarithmic = 1 << 22 };

    std::uint32_t id;
    char name[128];
    /// Of EParameterUnit, and further ones for decibels, hertz and so on.
    int unit;
    /// For `kCustomUnit`.
    char unitName[32];
    float minimum;
    float maximum;
    float defaultValue;
    std::uint32_t flags;
};

enum EParameterEvent : int { kValueChange = 0, kBeginGesture = 1, kEndGesture = 2 };

struct Preset {
    /// Need not be its place in the list.
    int number;
    const char* name;
};

struct Transport {
    double tempo;
    // In quarter notes.
    double position;
    double barStart;
    double cycleStart;
    double cycleEnd;
    double samplePosition;
    /// 0 when the tempo isn't known.
    int samplesToNextBeat;
    int timeSignatureNumerator;
    int timeSignatureDenominator;
    bool isPlaying;
    /// Since the block before.
    bool hasStartedOrStopped;
    bool isCycling;
};

/// What a unit asks of its host.
class IHost {
public:
    /// While the unit renders: fills one array for each channel of an input bus.
    virtual void PullInput(int bus, int frameCount, float* const* channels, int channelCount) = 0;
    virtual const Transport& GetTransport() const = 0;
    /// Any thread. `offset`: in frames, from the first one that is rendered.
    virtual void ReceiveMIDI(const unsigned char* bytes, int length, int offset) = 0;
    /// Any thread: something in the unit has changed or holds a parameter.
    virtual void OnParameterEvent(std::uint32_t parameter, EParameterEvent event) = 0;

protected:
    ~IHost() = default;
};

/// Texts go into the caller's buffer and are cut to its size, with their end.
class IAudioUnit {
public:
    virtual ~IAudioUnit() = default;

    /// Null before the host goes.
    virtual void SetHost(IHost* host) = 0;

    // The set-up. It changes only while the unit is off.

    virtual int GetBusCount(EScope scope) = 0;
    virtual int GetBusChannels(EScope scope, int bus) = 0;
    /// Answers how many there are, and fills as many as have room; 0 for a unit that can only do what its buses have now.
    virtual int GetChannelInfos(ChannelInfo* infos, int capacity) = 0;
    virtual void SetSampleRate(double sampleRate) = 0;
    virtual void SetMaxFrames(int frameCount) = 0;
    /// False when the unit can't do that.
    virtual bool SetBusChannels(EScope scope, int bus, int channels) = 0;
    virtual bool Initialize() = 0;
    virtual void Uninitialize() = 0;
    /// Forgets all sound.
    virtual void Reset() = 0;

    // Playing.

    virtual void Render(int bus, int frameCount, double sampleTime, float* const* channels, int channelCount) = 0;
    virtual void SendMIDI(const unsigned char* bytes, int length, int offset) = 0;
    /// In seconds; a negative tail never ends.
    virtual double GetLatency() = 0;
    virtual double GetTailTime() = 0;
    virtual bool HasBypass() = 0;
    virtual void SetBypass(bool bypassed) = 0;
    virtual bool IsBypassed() = 0;

    // Parameters.

    virtual int GetParameterCount() = 0;
    virtual bool GetParameterInfo(int index, ParameterInfo& info) = 0;
    virtual float GetParameter(std::uint32_t parameter) = 0;
    virtual void SetParameter(std::uint32_t parameter, float value) = 0;
    /// Of an indexed parameter, from its minimum on; they stay the unit's. Empty when it has none.
    virtual std::span<const char* const> GetValueStrings(std::uint32_t parameter) = 0;
    /// False when the unit leaves it to the host.
    virtual bool GetTextOfValue(std::uint32_t parameter, float value, char* text, std::size_t size) = 0;
    virtual bool GetValueOfText(std::uint32_t parameter, const char* text, float& value) = 0;

    // State.

    /// They stay the unit's, until the next call.
    virtual std::span<const Preset> GetFactoryPresets() = 0;
    virtual void SetPreset(int number) = 0;
    /// A property list in its binary form. It stays the unit's, until the next call; null when the unit gives none.
    virtual const void* GetClassInfo(std::size_t& size) = 0;
    /// False for bytes that are no such list.
    virtual bool SetClassInfo(const void* bytes, std::size_t size) = 0;

    // The editor.

    virtual bool HasView() = 0;
    /// `window`: the window system's number.
    virtual bool OpenView(void* window) = 0;
    /// The view may change it whenever it likes.
    virtual void GetViewSize(int& width, int& height) = 0;
    virtual void CloseView() = 0;
    virtual void IdleView() = 0;
};

/// One of the units in a module.
struct Component {
    ComponentDescription description;
    /// "Maker: Name".
    const char* name;
    /// Null when it can't be opened. The caller deletes it.
    IAudioUnit* (*open)();
};

struct ComponentList {
    const Component* components;
    int count;
    /// Modules for other versions of this header aren't touched.
    std::uint32_t layout = kLayout;

    static constexpr std::uint32_t kLayout = 0x4e784156;
};

/// What a module exports, under this name.
constexpr const char* kGetComponents = "GetAudioUnitComponents";
using GetComponentsFunction = const ComponentList* (*)();

}
