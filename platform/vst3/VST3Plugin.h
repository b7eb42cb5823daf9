#pragma once

#include <array>
#include <cstdint>
#include <string_view>

/// What a host and the VST3 plug-ins that are built on this header say to each other: objects that hand out their interfaces by
/// identifier and count their references.
///
/// The names are those of the published interfaces, cut down to what is used here; how they lie in memory, and their identifiers, are
/// our own. `GetInterfaceLayout` tells such modules from others, whose objects a host must not touch. Whoever has the vendor's headers
/// puts them in the place of this one.
namespace VST3 {

using tresult = std::int32_t;
constexpr tresult kResultOk = 0;
constexpr tresult kResultFalse = 1;
constexpr tresult kInvalidArgument = 2;
constexpr tresult kNotImplemented = 3;

/// The identifier of a class or an interface.
struct FUID {
    std::array<std::uint8_t, 16> bytes{};

    /// One that is made of a name.
    static constexpr FUID Of(std::string_view name) {
        FUID id;
        std::uint64_t hash = 0xcbf29ce484222325u;
        for (std::size_t i = 0; i < id.bytes.size(); ++i) {
            for (const char character : name)
                hash = (hash ^ static_cast<std::uint8_t>(character)) * 0x100000001b3u;
            id.bytes[i] = static_cast<std::uint8_t>(hash >> 32);
        }
        return id;
    }
    bool operator==(const FUID&) const = default;
};

using String128 = char16_t[128];
using ParamID = std::uint32_t;
using SpeakerArrangement = std::uint64_t;

class FUnknown {
public:
    static constexpr FUID iid = FUID::Of("FUnknown");

    /// The interface with a reference for the caller; null, and not `kResultOk`, when there is none.
    virtual tresult queryInterface(const FUID& id, void** object) = 0;
    virtual std::uint32_t addRef() = 0;
    virtual std::uint32_t release() = 0;

protected:
    ~FUnknown() = default;
};

class IBStream : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IBStream");
    enum ESeekMode : std::int32_t { kIBSeekSet = 0, kIBSeekCur = 1, kIBSeekEnd = 2 };

    /// `done` may be null.
    virtual tresult read(void* buffer, std::int32_t size, std::int32_t* done) = 0;
    virtual tresult write(const void* buffer, std::int32_t size, std::int32_t* done) = 0;
    virtual tresult seek(std::int64_t position, std::int32_t mode, std::int64_t* result) = 0;
    virtual tresult tell(std::int64_t* position) = 0;
};

// What is in a module.

constexpr const char* kVstAudioEffectClass = "Audio Module Class";
constexpr const char* kVstComponentControllerClass = "Component Controller Class";

struct PFactoryInfo {
    char vendor[64];
};

struct PClassInfo {
    FUID cid;
    char category[32];
    char name[64];
};

struct PClassInfo2 : PClassInfo {
    char vendor[64];
    char version[64];
};

class IPluginFactory : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IPluginFactory");

    virtual tresult getFactoryInfo(PFactoryInfo* info) = 0;
    virtual std::int32_t countClasses() = 0;
    virtual tresult getClassInfo(std::int32_t index, PClassInfo* info) = 0;
    virtual tresult createInstance(const FUID& classID, const FUID& interfaceID, void** object) = 0;
};

class IPluginFactory2 : public IPluginFactory {
public:
    static constexpr FUID iid = FUID::Of("IPluginFactory2");

    virtual tresult getClassInfo2(std::int32_t index, PClassInfo2* info) = 0;
};

/// The functions that a module exports under these names. The first two are optional.
constexpr const char* kBundleEntry = "bundleEntry";
constexpr const char* kBundleExit = "bundleExit";
constexpr const char* kGetPluginFactory = "GetPluginFactory";
constexpr const char* kGetInterfaceLayout = "GetInterfaceLayout";
using BundleEntryFunction = bool (*)(void* bundle);
using BundleExitFunction = bool (*)();
/// With a reference for the caller.
using GetFactoryFunction = IPluginFactory* (*)();
using GetInterfaceLayoutFunction = std::uint32_t (*)();
constexpr std::uint32_t kInterfaceLayout = 0x4e785633;

// The two halves of a plug-in: the component, which plays, and the controller, which the user works with. They may be one object.

class IPluginBase : public FUnknown {
public:
    /// `context`: the host's IHostApplication.
    virtual tresult initialize(FUnknown* context) = 0;
    virtual tresult terminate() = 0;
};

class IHostApplication : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IHostApplication");

    virtual tresult getName(String128 name) = 0;
    /// Objects for the plug-in's own use.
    virtual tresult createInstance(const FUID& classID, const FUID& interfaceID, void** object) = 0;
};

/// Where the halves find each other.
class IConnectionPoint : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IConnectionPoint");

    virtual tresult connect(IConnectionPoint* other) = 0;
    virtual tresult disconnect(IConnectionPoint* other) = 0;
};

enum EMediaType : std::int32_t { kAudio = 0, kEvent = 1 };
enum EBusDirection : std::int32_t { kInput = 0, kOutput = 1 };

struct BusInfo {
    enum EFlags : std::uint32_t { kDefaultActive = 1 << 0 };

    std::int32_t channelCount;
    String128 name;
    std::uint32_t flags;
};

class IComponent : public IPluginBase {
public:
    static constexpr FUID iid = FUID::Of("IComponent");

    virtual tresult getControllerClassId(FUID* classID) = 0;
    virtual std::int32_t getBusCount(std::int32_t type, std::int32_t direction) = 0;
    virtual tresult getBusInfo(std::int32_t type, std::int32_t direction, std::int32_t index, BusInfo& bus) = 0;
    virtual tresult activateBus(std::int32_t type, std::int32_t direction, std::int32_t index, bool active) = 0;
    virtual tresult setActive(bool active) = 0;
    virtual tresult setState(IBStream* state) = 0;
    virtual tresult getState(IBStream* state) = 0;
};

// Playing.

enum EProcessMode : std::int32_t { kRealtime = 0 };
enum ESampleSize : std::int32_t { kSample32 = 0 };

struct ProcessSetup {
    std::int32_t processMode;
    std::int32_t symbolicSampleSize;
    std::int32_t maxSamplesPerBlock;
    double sampleRate;
};

struct AudioBusBuffers {
    std::int32_t numChannels;
    /// One bit for each channel.
    std::uint64_t silenceFlags;
    float** channelBuffers32;
};

/// The changes of one parameter within a block, in order.
class IParamValueQueue : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IParamValueQueue");

    virtual ParamID getParameterId() = 0;
    virtual std::int32_t getPointCount() = 0;
    virtual tresult getPoint(std::int32_t index, std::int32_t& sampleOffset, double& value) = 0;
    virtual tresult addPoint(std::int32_t sampleOffset, double value, std::int32_t& index) = 0;
};

class IParameterChanges : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IParameterChanges");

    virtual std::int32_t getParameterCount() = 0;
    virtual IParamValueQueue* getParameterData(std::int32_t index) = 0;
    /// Null when there is no room.
    virtual IParamValueQueue* addParameterData(const ParamID& id, std::int32_t& index) = 0;
};

struct Event {
    enum EType : std::uint16_t { kNoteOnEvent = 0, kNoteOffEvent = 1, kPolyPressureEvent = 3 };

    std::int32_t busIndex;
    std::int32_t sampleOffset;
    std::uint16_t type;
    /// From 0 on.
    std::int16_t channel;
    std::int16_t pitch;
    /// The velocity or the pressure, from 0 to 1.
    float value;
};

class IEventList : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IEventList");

    virtual std::int32_t getEventCount() = 0;
    virtual tresult getEvent(std::int32_t index, Event& event) = 0;
    virtual tresult addEvent(Event& event) = 0;
};

struct ProcessContext {
    enum EStates : std::uint32_t {
        kPlaying = 1 << 1,
        kCycleActive = 1 << 2,
        kRecording = 1 << 3,
        kSystemTimeValid = 1 << 8,
        kProjectTimeMusicValid = 1 << 9,
        kTempoValid = 1 << 10,
        kBarPositionValid = 1 << 11,
        kCycleValid = 1 << 12,
        kTimeSigValid = 1 << 13
    };

    std::uint32_t state;
    double sampleRate;
    std::int64_t projectTimeSamples;
    /// In nanoseconds.
    std::int64_t systemTime;
    // In quarter notes.
    double projectTimeMusic;
    double barPositionMusic;
    double cycleStartMusic;
    double cycleEndMusic;
    double tempo;
    std::int32_t timeSigNumerator;
    std::int32_t timeSigDenominator;
};

struct ProcessData {
    std::int32_t processMode;
    std::int32_t symbolicSampleSize;
    std::int32_t numSamples;
    std::int32_t numInputs;
    std::int32_t numOutputs;
    AudioBusBuffers* inputs;
    AudioBusBuffers* outputs;
    // These may be null.
    IParameterChanges* inputParameterChanges;
    IParameterChanges* outputParameterChanges;
    IEventList* inputEvents;
    IEventList* outputEvents;
    ProcessContext* processContext;
};

class IAudioProcessor : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IAudioProcessor");

    virtual tresult setBusArrangements(SpeakerArrangement* inputs, std::int32_t numInputs, SpeakerArrangement* outputs,
                                       std::int32_t numOutputs) = 0;
    virtual tresult getBusArrangement(std::int32_t direction, std::int32_t index, SpeakerArrangement& arrangement) = 0;
    virtual std::uint32_t getLatencySamples() = 0;
    virtual tresult setupProcessing(ProcessSetup& setup) = 0;
    virtual tresult setProcessing(bool processing) = 0;
    virtual tresult process(ProcessData& data) = 0;
    virtual std::uint32_t getTailSamples() = 0;
};

// Working with it. Values between host and plug-in go from 0 to 1; plain values are what the user sees.

struct ParameterInfo {
    enum EFlags : std::uint32_t { kCanAutomate = 1 << 0, kIsProgramChange = 1 << 15, kIsBypass = 1 << 16 };

    ParamID id;
    String128 title;
    String128 units;
    /// 0 continuous, 1 a switch.
    std::int32_t stepCount;
    double defaultNormalizedValue;
    std::int32_t unitId;
    std::uint32_t flags;
};

struct ViewRect {
    std::int32_t left;
    std::int32_t top;
    std::int32_t right;
    std::int32_t bottom;
};

class IPlugView;

/// The window around a view.
class IPlugFrame : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IPlugFrame");

    virtual tresult resizeView(IPlugView* view, ViewRect* newSize) = 0;
};

// What a view can be attached to: a view of the host's, or the window system's number of a window, which is all that a module can draw
// into that doesn't share the host's views.
constexpr const char* kPlatformTypeNSView = "NSView";
constexpr const char* kPlatformTypeX11EmbedWindowID = "X11EmbedWindowID";

class IPlugView : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IPlugView");

    virtual tresult isPlatformTypeSupported(const char* type) = 0;
    virtual tresult attached(void* parent, const char* type) = 0;
    virtual tresult removed() = 0;
    virtual tresult getSize(ViewRect* size) = 0;
    /// Null before the frame goes.
    virtual tresult setFrame(IPlugFrame* frame) = 0;
};

/// Told by the controller of what the user does.
class IComponentHandler : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IComponentHandler");

    virtual tresult beginEdit(ParamID id) = 0;
    virtual tresult performEdit(ParamID id, double valueNormalized) = 0;
    virtual tresult endEdit(ParamID id) = 0;
    virtual tresult restartComponent(std::int32_t flags) = 0;
};

class IComponentHandler2 : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IComponentHandler2");

    virtual tresult setDirty(bool state) = 0;
    virtual tresult requestOpenEditor(const char* name) = 0;
    virtual tresult startGroupEdit() = 0;
    virtual tresult finishGroupEdit() = 0;
};

class IUnitHandler : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IUnitHandler");

    virtual tresult notifyUnitSelection(std::int32_t unitId) = 0;
    virtual tresult notifyProgramListChange(std::int32_t listId, std::int32_t programIndex) = 0;
};

constexpr const char* kEditorView = "editor";

class IEditController : public IPluginBase {
public:
    static constexpr FUID iid = FUID::Of("IEditController");

    virtual tresult setComponentState(IBStream* state) = 0;
    virtual tresult setState(IBStream* state) = 0;
    virtual tresult getState(IBStream* state) = 0;
    virtual std::int32_t getParameterCount() = 0;
    virtual tresult getParameterInfo(std::int32_t index, ParameterInfo& info) = 0;
    virtual tresult getParamStringByValue(ParamID id, double valueNormalized, String128 text) = 0;
    virtual tresult getParamValueByString(ParamID id, const char16_t* text, double& valueNormalized) = 0;
    virtual double normalizedParamToPlain(ParamID id, double valueNormalized) = 0;
    virtual double plainParamToNormalized(ParamID id, double plainValue) = 0;
    virtual double getParamNormalized(ParamID id) = 0;
    virtual tresult setParamNormalized(ParamID id, double value) = 0;
    virtual tresult setComponentHandler(IComponentHandler* handler) = 0;
    /// With a reference for the caller; null when there is no such view.
    virtual IPlugView* createView(const char* name) = 0;
};

// Programs.

constexpr std::int32_t kRootUnitId = 0;
constexpr std::int32_t kNoProgramListId = -1;

struct UnitInfo {
    std::int32_t id;
    std::int32_t programListId;
};

struct ProgramListInfo {
    std::int32_t id;
    std::int32_t programCount;
};

class IUnitInfo : public FUnknown {
public:
    static constexpr FUID iid = FUID::Of("IUnitInfo");

    virtual std::int32_t getUnitCount() = 0;
    virtual tresult getUnitInfo(std::int32_t index, UnitInfo& info) = 0;
    virtual std::int32_t getProgramListCount() = 0;
    virtual tresult getProgramListInfo(std::int32_t index, ProgramListInfo& info) = 0;
    virtual tresult getProgramName(std::int32_t listId, std::int32_t programIndex, String128 name) = 0;
};

/// Keeps one reference to an object, or none.
template <class I>
class Ref {
public:
    Ref() = default;
    explicit Ref(I* object) : m_object(object) {
        if (m_object)
            m_object->addRef();
    }
    Ref(const Ref& other) : Ref(other.m_object) {}
    Ref(Ref&& other) noexcept : m_object(other.m_object) { other.m_object = nullptr; }
    ~Ref() {
        if (m_object)
            m_object->release();
    }
    Ref& operator=(Ref other) noexcept {
        I* const object = m_object;
        m_object = other.m_object;
        other.m_object = object;
        return *this;
    }

    /// Takes over the caller's reference.
    static Ref Adopt(I* object) {
        Ref result;
        result.m_object = object;
        return result;
    }

    I* Get() const { return m_object; }
    I* operator->() const { return m_object; }
    explicit operator bool() const { return m_object; }

private:
    I* m_object = nullptr;
};

/// The object's interface I, or none.
template <class I>
Ref<I> Query(FUnknown* object) {
    void* found = nullptr;
    if (!object || object->queryInterface(I::iid, &found) != kResultOk)
        return {};
    return Ref<I>::Adopt(static_cast<I*>(found));
}

}
