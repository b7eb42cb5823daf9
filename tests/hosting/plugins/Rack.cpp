// A module with two small VST3 plug-ins: "Split", whose halves are two objects, with programs and a latency, and "Single", which is
// one object with a bypass of its own, a side chain and an editor. Both are gains that can do mono and stereo and send their MIDI
// back. Copies of the module under certain names misbehave: see `IsCalled`.

#include <dlfcn.h>
#include <pluginterfaces/base/ibstream.h>
#include <pluginterfaces/gui/iplugview.h>
#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>
#include <pluginterfaces/vst/ivstevents.h>
#include <pluginterfaces/vst/ivsthostapplication.h>
#include <pluginterfaces/vst/ivstparameterchanges.h>
#include <pluginterfaces/vst/ivstunits.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <string>
#include <thread>
#include <utility>

using namespace Steinberg;
using namespace Steinberg::Vst;

DEF_CLASS_IID(IPlugView)
DEF_CLASS_IID(Linux::IRunLoop)
DEF_CLASS_IID(Linux::IEventHandler)
DEF_CLASS_IID(Linux::ITimerHandler)

namespace {

const FUID kSplit(0x00112233, 0x44556677, 0x8899aabb, 0xccddeeff), kSplitController(1, 0, 0, 0), kSingle(2, 0, 0, 0);
constexpr ParamID kProgram = 10, kGain = 20, kBypass = 30;
constexpr const char16_t* kPrograms[] = {u"Soft", u"Normal", u"Loud"};

/// What the host has asked for, one word each.
std::string calls;
int objects = 0;
int entries = 0;
/// Of the timers that the factory and every audio half start, and never stop.
int ticks = 0;

bool IsCalled(const char* name) {
    Dl_info info;
    return dladdr(&objects, &info) && std::strstr(info.dli_fname, name);
}

void Note(const char* call, long value) {
    calls += std::string(call) + ":" + std::to_string(value) + " ";
}

void Copy(const char16_t* text, char16_t* result) {
    for (int i = 0; (result[i] = text[i]); ++i) {}
}

/// Counts references and finds interfaces for the classes below.
template <class... I>
class Object : public I... {
public:
    Object() { ++objects; }
    virtual ~Object() { --objects; }
    tresult queryInterface(const TUID id, void** object) override {
        *object = nullptr;
        ((FUID::fromTUID(id) == I::iid ? void(*object = static_cast<I*>(this)) : void()), ...);
        if (!*object)
            return kNoInterface;
        addRef();
        return kResultOk;
    }
    uint32 addRef() override { return ++m_references; }
    uint32 release() override {
        const uint32 left = --m_references;
        if (left == 0)
            delete this;
        return left;
    }

private:
    uint32 m_references = 1;
};

class Ticker : public Object<Linux::ITimerHandler> {
public:
    static tresult Start(FUnknown* context) {
        const FUnknownPtr<Linux::IRunLoop> loop(context);
        return loop ? loop->registerTimer(owned(new Ticker), 100) : kResultFalse;
    }
    void onTimer() override { ++ticks; }
};

/// Its timer makes its descriptor readable, once. It forgets to unregister the descriptor.
class Messenger : public Object<Linux::ITimerHandler, Linux::IEventHandler> {
public:
    explicit Messenger(Linux::IRunLoop& loop) : m_loop(loop) {
        loop.registerEventHandler(this, m_descriptor);
        loop.registerTimer(this, 100);
    }
    ~Messenger() override {
        Note("released", 0);
        close(m_descriptor);
    }
    void onTimer() override {
        Note("timer", m_loop.unregisterTimer(this));
        eventfd_write(m_descriptor, 7);
    }
    void onFDIsSet(int descriptor) override {
        eventfd_t value = 0;
        eventfd_read(descriptor, &value);
        Note("read", static_cast<long>(value));
    }

private:
    Linux::IRunLoop& m_loop;
    int m_descriptor = eventfd(0, EFD_NONBLOCK);
};

/// Whether the host's main thread takes a call from another one.
class MainThreadCall : public Object<Linux::IEventHandler> {
public:
    static bool Make(FUnknown* context) {
        const FUnknownPtr<Linux::IRunLoop> loop(context);
        const IPtr<MainThreadCall> call = owned(new MainThreadCall);
        const int descriptor = eventfd(1, EFD_NONBLOCK);
        loop->registerEventHandler(call, descriptor);
        for (int i = 0; i < 5000 && !call->m_isTaken; ++i)
            usleep(1000);
        loop->unregisterEventHandler(call);
        close(descriptor);
        return call->m_isTaken;
    }
    void onFDIsSet(int) override { m_isTaken = true; }

private:
    std::atomic<bool> m_isTaken = false;
};

class View : public Object<IPlugView> {
public:
    explicit View(IComponentHandler*& handler, double& gain) : m_handler(handler), m_gain(gain) {}

    tresult isPlatformTypeSupported(const char* type) override {
        return std::strcmp(type, kPlatformTypeX11EmbedWindowID) == 0 ? kResultOk : kResultFalse;
    }
    tresult attached(void* parent, const char* type) override {
        const FUnknownPtr<Linux::IRunLoop> loop(m_frame);
        void* other = nullptr;
        if (!parent || isPlatformTypeSupported(type) != kResultOk || !loop || m_frame->queryInterface(iid, &other) != kNoInterface)
            return kInvalidArgument;
        Note("attached", 0);
        (new Messenger(*loop))->release();
        ViewRect wanted(0, 0, 300, 150);
        m_frame->resizeView(this, &wanted);
        // The user turns the knob.
        m_gain = 0.75;
        m_handler->beginEdit(kGain);
        m_handler->performEdit(kGain, m_gain);
        m_handler->endEdit(kGain);
        return kResultOk;
    }
    tresult removed() override {
        Note("removed", 0);
        return kResultOk;
    }
    tresult getSize(ViewRect* size) override {
        *size = m_size;
        return kResultOk;
    }
    tresult onSize(ViewRect* size) override {
        m_size = *size;
        // Some tell the host what it has just said.
        return m_frame->resizeView(this, size);
    }
    tresult setFrame(IPlugFrame* frame) override {
        m_frame = frame;
        return kResultOk;
    }
    tresult onWheel(float) override { return kResultFalse; }
    tresult onKeyDown(char16, int16, int16) override { return kResultFalse; }
    tresult onKeyUp(char16, int16, int16) override { return kResultFalse; }
    tresult onFocus(TBool) override { return kResultOk; }
    tresult canResize() override { return kResultFalse; }
    tresult checkSizeConstraint(ViewRect*) override { return kResultFalse; }

private:
    IComponentHandler*& m_handler;
    double& m_gain;
    IPlugFrame* m_frame = nullptr;
    ViewRect m_size{0, 0, 200, 100};
};

/// The audio half, on top of whatever else the object is.
template <class Base, bool single>
class Component : public Base {
public:
    tresult initialize(FUnknown* context) override {
        const FUnknownPtr<IHostApplication> host(context);
        String128 name{};
        if (!host || host->getName(name) != kResultOk || IsCalled("InitializeFails"))
            return kResultFalse;
        if (IsOnWrongThread())
            return kResultFalse;
        m_context = context;
        Note("initialize", name[0] == u'T');
        return Ticker::Start(context);
    }
    tresult terminate() override {
        Note("terminate", 0);
        return IsCalled("TerminateFails") || IsOnWrongThread() ? kInternalError : kResultOk;
    }
    tresult getControllerClassId(TUID classID) override {
        kSplitController.toTUID(classID);
        return single ? kResultFalse : kResultOk;
    }
    tresult setIoMode(IoMode) override { return kNotImplemented; }
    tresult getRoutingInfo(RoutingInfo&, RoutingInfo&) override { return kNotImplemented; }
    int32 getBusCount(int32 type, int32 direction) override { return single && type == kAudio && direction == kInput ? 2 : 1; }
    tresult getBusInfo(int32, int32 direction, int32 index, BusInfo& bus) override {
        bus.channelCount = index == 0 ? m_channels : 1;
        bus.flags = index == 0 ? BusInfo::kDefaultActive : 0;
        Copy(direction == kInput ? u"In" : u"Out", bus.name);
        return kResultOk;
    }
    tresult activateBus(int32 type, int32, int32 index, TBool active) override {
        if (index == 1) {
            m_hasSideChain = active;
            return kResultOk;
        }
        Note(type == kAudio ? "bus" : "notes", active);
        return kResultOk;
    }
    tresult setActive(TBool active) override {
        Note("active", active);
        return kResultOk;
    }
    tresult setState(IBStream* state) override {
        if (IsOnWrongThread() && !MainThreadCall::Make(m_context))
            return kResultFalse;
        char text[32] = {};
        state->read(text, sizeof text - 1, nullptr);
        m_gain = std::atof(text);
        return kResultOk;
    }
    tresult getState(IBStream* state) override {
        std::string text = std::to_string(m_gain);
        return state->write(text.data(), static_cast<int32>(text.size()), nullptr);
    }

    tresult setBusArrangements(SpeakerArrangement* inputs, int32, SpeakerArrangement* outputs, int32) override {
        if (*inputs != *outputs || (*inputs != 0x3 && *inputs != 0x80000) || (single && inputs[1] != 0x80000))
            return kResultFalse;
        m_channels = *inputs == 0x3 ? 2 : 1;
        return kResultOk;
    }
    tresult getBusArrangement(int32, int32 index, SpeakerArrangement& arrangement) override {
        arrangement = m_channels == 2 && index == 0 ? 0x3 : 0x80000;
        return kResultOk;
    }
    tresult canProcessSampleSize(int32 size) override { return size == kSample32 ? kResultOk : kResultFalse; }
    uint32 getLatencySamples() override { return single ? 0 : 2; }
    tresult setupProcessing(ProcessSetup& setup) override {
        Note("setup", setup.maxSamplesPerBlock);
        return kResultOk;
    }
    tresult setProcessing(TBool processing) override {
        Note("processing", processing);
        return kResultOk;
    }
    uint32 getTailSamples() override { return 0xffffffff; }

    tresult process(ProcessData& data) override {
        Note("process", data.numSamples);
        for (int32 i = 0; data.inputParameterChanges && i < data.inputParameterChanges->getParameterCount(); ++i) {
            IParamValueQueue* queue = data.inputParameterChanges->getParameterData(i);
            int32 offset = 0;
            double value = 0.0;
            queue->getPoint(queue->getPointCount() - 1, offset, value);
            Note("param", static_cast<long>(queue->getParameterId()));
            if (queue->getParameterId() == kGain)
                m_gain = value;
            if (queue->getParameterId() == kProgram)
                m_gain = value;
            if (queue->getParameterId() == kBypass)
                m_bypassed = value > 0.5;
        }
        if (data.inputEvents->getEventCount() > 0)
            Note("events", data.inputEvents->getEventCount());
        Event event;
        for (int32 i = 0; data.outputEvents && data.inputEvents->getEvent(i, event) == kResultOk; ++i)
            data.outputEvents->addEvent(event);
        if (data.numSamples == 0)
            return kResultOk;
        for (int32 channel = 0; channel < data.outputs->numChannels; ++channel)
            for (int32 i = 0; i < data.numSamples; ++i)
                data.outputs->channelBuffers32[channel][i] = data.inputs->channelBuffers32[channel][i] *
                                                                 static_cast<float>(m_bypassed ? 1.0 : 2.0 * m_gain) +
                                                             (m_hasSideChain ? data.inputs[1].channelBuffers32[0][i] : 0.0f);
        return kResultOk;
    }

protected:
    bool m_bypassed = false;

private:
    static bool IsOnWrongThread() { return IsCalled("NeedsMainThread") && gettid() != getpid(); }

    FUnknown* m_context = nullptr;
    int m_channels = 2;
    bool m_hasSideChain = false;
    std::atomic<double> m_gain = 0.5;
};

/// The user's half.
template <class Base, bool single>
class Controller : public Base {
public:
    tresult initialize(FUnknown* context) override {
        if constexpr (single)
            return Base::initialize(context);
        return kResultOk;
    }
    tresult terminate() override {
        m_user = {};
        if constexpr (single)
            return Base::terminate();
        return kResultOk;
    }
    tresult setComponentState(IBStream* state) override {
        char text[32] = {};
        state->read(text, sizeof text - 1, nullptr);
        m_gain = std::atof(text);
        return kResultOk;
    }
    tresult setState(IBStream* state) override {
        if constexpr (single)
            return Base::setState(state);
        return kResultOk;
    }
    tresult getState(IBStream* state) override {
        if constexpr (single)
            return Base::getState(state);
        return kResultFalse;
    }
    int32 getParameterCount() override { return 2; }
    tresult getParameterInfo(int32 index, ParameterInfo& info) override {
        info = {};
        if (index == 1) {
            info.id = kGain;
            info.flags = ParameterInfo::kCanAutomate;
            info.defaultNormalizedValue = 0.5;
            Copy(u"Gain \u00e9", info.title);
            Copy(u"dB", info.units);
        } else {
            info.id = single ? kBypass : kProgram;
            info.flags = single ? ParameterInfo::kIsBypass : ParameterInfo::kIsProgramChange;
            info.stepCount = 1;
        }
        return kResultOk;
    }
    tresult getParamStringByValue(ParamID id, double value, String128 text) override {
        if (id != kGain)
            return kResultFalse;
        const std::string shown = std::to_string(static_cast<int>(normalizedParamToPlain(id, value))) + " loud";
        std::copy(shown.begin(), shown.end() + 1, text);
        return kResultOk;
    }
    tresult getParamValueByString(ParamID, char16_t* text, double& value) override {
        value = 1.0;
        return text[0] == u'm' ? kResultOk : kResultFalse;
    }
    double normalizedParamToPlain(ParamID id, double value) override { return id == kGain ? -24 + 48 * value : value; }
    double plainParamToNormalized(ParamID id, double value) override { return id == kGain ? (value + 24) / 48 : value; }
    double getParamNormalized(ParamID id) override {
        // It shows only what the audio half has.
        if constexpr (single)
            if (id == kBypass)
                return Base::m_bypassed;
        return id == kGain ? m_gain : m_other;
    }
    tresult setParamNormalized(ParamID id, double value) override {
        (id == kGain ? m_gain : m_other) = value;
        // Some tell the host what it has just said.
        if (id == kGain && m_handler)
            m_handler->performEdit(id, value);
        return kResultOk;
    }
    tresult setComponentHandler(IComponentHandler* handler) override {
        m_handler = handler;
        if (handler && IsCalled("EditsElsewhere"))
            m_user = std::jthread([handler](const std::stop_token& stop) {
                while (!stop.stop_requested()) {
                    handler->beginEdit(kGain);
                    handler->performEdit(kGain, 0.5);
                    handler->endEdit(kGain);
                    handler->restartComponent(kParamValuesChanged);
                }
            });
        return kResultOk;
    }
    IPlugView* createView(const char*) override { return single ? new View(m_handler, m_gain) : nullptr; }

private:
    double m_gain = 0.5;
    double m_other = 0.0;
    IComponentHandler* m_handler = nullptr;
    std::jthread m_user;
};

class SplitController : public Controller<Object<IEditController, IUnitInfo>, false> {
public:
    int32 getUnitCount() override { return 1; }
    tresult getUnitInfo(int32, UnitInfo& info) override {
        info = {kRootUnitId, kNoParentUnitId, {}, 7};
        return kResultOk;
    }
    int32 getProgramListCount() override { return 2; }
    tresult getProgramListInfo(int32 index, ProgramListInfo& info) override {
        info = {6 + index, {}, 3};
        return kResultOk;
    }
    tresult getProgramName(int32, int32 program, String128 name) override {
        Copy(kPrograms[program], name);
        return kResultOk;
    }
    tresult getProgramInfo(int32, int32, const char*, String128) override { return kNotImplemented; }
    tresult hasProgramPitchNames(int32, int32) override { return kResultFalse; }
    tresult getProgramPitchName(int32, int32, int16, String128) override { return kNotImplemented; }
    UnitID getSelectedUnit() override { return kRootUnitId; }
    tresult selectUnit(UnitID) override { return kNotImplemented; }
    tresult getUnitByBus(int32, int32, int32, int32, UnitID&) override { return kNotImplemented; }
    tresult setUnitProgramData(int32, int32, IBStream*) override { return kNotImplemented; }
};

using Split = Component<Object<IComponent, IAudioProcessor>, false>;
using Single = Controller<Component<Object<IComponent, IAudioProcessor, IEditController>, true>, true>;

class Factory : public Object<IPluginFactory3> {
public:
    tresult queryInterface(const TUID id, void** object) override {
        return Object::queryInterface(FUID::fromTUID(id) == IPluginFactory2::iid ? IPluginFactory3::iid : id, object);
    }
    tresult setHostContext(FUnknown* context) override { return Ticker::Start(context); }
    tresult getClassInfoUnicode(int32, PClassInfoW*) override { return kNotImplemented; }
    tresult getFactoryInfo(PFactoryInfo* info) override {
        std::strcpy(info->vendor, "Makers");
        return kResultOk;
    }
    int32 countClasses() override { return 3; }
    tresult getClassInfo(int32 index, PClassInfo* info) override {
        constexpr const char* kNames[] = {"Split", "Split", "Single"};
        (index == 0 ? kSplit : index == 1 ? kSplitController : kSingle).toTUID(info->cid);
        std::strcpy(info->category, index == 1 ? kVstComponentControllerClass : kVstAudioEffectClass);
        std::strcpy(info->name, kNames[index]);
        return kResultOk;
    }
    tresult getClassInfo2(int32 index, PClassInfo2* info) override {
        PClassInfo brief;
        getClassInfo(index, &brief);
        *info = PClassInfo2(brief.cid, 0, brief.category, brief.name, 0, "Fx", "Makers", "1.2", kVstVersionString);
        return kResultOk;
    }
    tresult createInstance(FIDString wanted, FIDString interfaceID, void** object) override {
        const FUID classID = FUID::fromTUID(wanted);
        *object = nullptr;
        const auto create = [&](auto* made) {
            const tresult result = made->queryInterface(interfaceID, object);
            made->release();
            return result;
        };
        if (classID == kSplit)
            return create(new Split);
        if (classID == kSplitController)
            return create(new SplitController);
        if (classID == kSingle)
            return create(new Single);
        return kInvalidArgument;
    }
};

}

#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT bool ModuleEntry(void* library) {
    if (!library || IsCalled("EntryFails"))
        return false;
    ++entries;
    return true;
}
EXPORT bool ModuleExit() {
    --entries;
    return !IsCalled("ExitFails");
}
EXPORT IPluginFactory* GetPluginFactory() {
    return entries > 0 && !IsCalled("FactoryFails") ? new Factory : nullptr;
}

// For the tests.
EXPORT std::string* GetCalls() {
    return &calls;
}
EXPORT int CountObjects() {
    return objects;
}
EXPORT int CountEntries() {
    return entries;
}
EXPORT int TakeTicks() {
    return std::exchange(ticks, 0);
}
