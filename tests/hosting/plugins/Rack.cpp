// A module with two small VST3 plug-ins: "Split", whose halves are two objects, with programs and a latency, and "Single", which is
// one object with a bypass of its own and an editor. Both are gains that can do mono and stereo and send their MIDI back.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>

#include "platform/vst3/VST3Plugin.h"

using namespace VST3;

namespace {

constexpr FUID kSplit = FUID::Of("Split"), kSplitController = FUID::Of("SplitController"), kSingle = FUID::Of("Single");
constexpr ParamID kProgram = 10, kGain = 20, kBypass = 30;
constexpr const char16_t* kPrograms[] = {u"Soft", u"Normal", u"Loud"};

/// What the host has asked for, one word each.
std::string calls;
int objects = 0;
const char* viewType = kPlatformTypeNSView;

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
    tresult queryInterface(const FUID& id, void** object) override {
        *object = nullptr;
        ((id == I::iid ? void(*object = static_cast<I*>(this)) : void()), ...);
        if (!*object)
            return kNotImplemented;
        addRef();
        return kResultOk;
    }
    std::uint32_t addRef() override { return ++m_references; }
    std::uint32_t release() override {
        const std::uint32_t left = --m_references;
        if (left == 0)
            delete this;
        return left;
    }

private:
    std::uint32_t m_references = 1;
};

class View : public Object<IPlugView> {
public:
    explicit View(IComponentHandler*& handler, double& gain) : m_handler(handler), m_gain(gain) {}

    tresult isPlatformTypeSupported(const char* type) override { return std::strcmp(type, viewType) == 0 ? kResultOk : kResultFalse; }
    tresult attached(void* parent, const char* type) override {
        if (!parent || isPlatformTypeSupported(type) != kResultOk)
            return kInvalidArgument;
        Note("attached", 0);
        m_size = {0, 0, 300, 150};
        m_frame->resizeView(this, &m_size);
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
    tresult setFrame(IPlugFrame* frame) override {
        m_frame = frame;
        return kResultOk;
    }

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
        IHostApplication* host = nullptr;
        String128 name{};
        if (context->queryInterface(IHostApplication::iid, reinterpret_cast<void**>(&host)) != kResultOk)
            return kResultFalse;
        host->getName(name);
        host->release();
        Note("initialize", name[0] == u'T');
        return kResultOk;
    }
    tresult terminate() override {
        Note("terminate", 0);
        return kResultOk;
    }
    tresult getControllerClassId(FUID* classID) override {
        *classID = kSplitController;
        return single ? kResultFalse : kResultOk;
    }
    std::int32_t getBusCount(std::int32_t type, std::int32_t) override { return type == kAudio; }
    tresult getBusInfo(std::int32_t, std::int32_t direction, std::int32_t, BusInfo& bus) override {
        bus.channelCount = m_channels;
        bus.flags = BusInfo::kDefaultActive;
        Copy(direction == kInput ? u"In" : u"Out", bus.name);
        return kResultOk;
    }
    tresult activateBus(std::int32_t, std::int32_t, std::int32_t, bool active) override {
        Note("bus", active);
        return kResultOk;
    }
    tresult setActive(bool active) override {
        Note("active", active);
        return kResultOk;
    }
    tresult setState(IBStream* state) override {
        char text[32] = {};
        state->read(text, sizeof text - 1, nullptr);
        std::sscanf(text, "%lf", &m_gain);
        return kResultOk;
    }
    tresult getState(IBStream* state) override {
        const std::string text = std::to_string(m_gain);
        return state->write(text.data(), static_cast<std::int32_t>(text.size()), nullptr);
    }

    tresult setBusArrangements(SpeakerArrangement* inputs, std::int32_t, SpeakerArrangement* outputs, std::int32_t) override {
        if (*inputs != *outputs || (*inputs != 0x3 && *inputs != 0x80000))
            return kResultFalse;
        m_channels = *inputs == 0x3 ? 2 : 1;
        return kResultOk;
    }
    tresult getBusArrangement(std::int32_t, std::int32_t, SpeakerArrangement& arrangement) override {
        arrangement = m_channels == 2 ? 0x3 : 0x80000;
        return kResultOk;
    }
    std::uint32_t getLatencySamples() override { return single ? 0 : 2; }
    tresult setupProcessing(ProcessSetup& setup) override {
        Note("setup", setup.maxSamplesPerBlock);
        return kResultOk;
    }
    tresult setProcessing(bool processing) override {
        Note("processing", processing);
        return kResultOk;
    }
    std::uint32_t getTailSamples() override { return 0xffffffff; }

    tresult process(ProcessData& data) override {
        Note("process", data.numSamples);
        for (std::int32_t i = 0; data.inputParameterChanges && i < data.inputParameterChanges->getParameterCount(); ++i) {
            IParamValueQueue* queue = data.inputParameterChanges->getParameterData(i);
            std::int32_t offset = 0;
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
        for (std::int32_t i = 0; data.outputEvents && data.inputEvents->getEvent(i, event) == kResultOk; ++i)
            data.outputEvents->addEvent(event);
        if (data.numSamples == 0)
            return kResultOk;
        for (std::int32_t channel = 0; channel < data.outputs->numChannels; ++channel)
            for (std::int32_t i = 0; i < data.numSamples; ++i)
                data.outputs->channelBuffers32[channel][i] = data.inputs->channelBuffers32[channel][i] *
                                                             static_cast<float>(m_bypassed ? 1.0 : 2.0 * m_gain);
        return kResultOk;
    }

private:
    int m_channels = 2;
    double m_gain = 0.5;
    bool m_bypassed = false;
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
        if constexpr (single)
            return Base::terminate();
        return kResultOk;
    }
    tresult setComponentState(IBStream* state) override {
        char text[32] = {};
        state->read(text, sizeof text - 1, nullptr);
        std::sscanf(text, "%lf", &m_gain);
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
    std::int32_t getParameterCount() override { return 2; }
    tresult getParameterInfo(std::int32_t index, ParameterInfo& info) override {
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
    tresult getParamValueByString(ParamID, const char16_t* text, double& value) override {
        value = 1.0;
        return text[0] == u'm' ? kResultOk : kResultFalse;
    }
    double normalizedParamToPlain(ParamID id, double value) override { return id == kGain ? -24 + 48 * value : value; }
    double plainParamToNormalized(ParamID id, double value) override { return id == kGain ? (value + 24) / 48 : value; }
    double getParamNormalized(ParamID id) override { return id == kGain ? m_gain : m_other; }
    tresult setParamNormalized(ParamID id, double value) override {
        (id == kGain ? m_gain : m_other) = value;
        // Some tell the host what it has just said.
        if (id == kGain && m_handler)
            m_handler->performEdit(id, value);
        return kResultOk;
    }
    tresult setComponentHandler(IComponentHandler* handler) override {
        m_handler = handler;
        return kResultOk;
    }
    IPlugView* createView(const char*) override { return single ? new View(m_handler, m_gain) : nullptr; }

private:
    double m_gain = 0.5;
    double m_other = 0.0;
    IComponentHandler* m_handler = nullptr;
};

class SplitController : public Controller<Object<IEditController, IUnitInfo>, false> {
public:
    std::int32_t getUnitCount() override { return 1; }
    tresult getUnitInfo(std::int32_t, UnitInfo& info) override {
        info = {kRootUnitId, 7};
        return kResultOk;
    }
    std::int32_t getProgramListCount() override { return 2; }
    tresult getProgramListInfo(std::int32_t index, ProgramListInfo& info) override {
        info = {6 + index, 3};
        return kResultOk;
    }
    tresult getProgramName(std::int32_t, std::int32_t program, String128 name) override {
        Copy(kPrograms[program], name);
        return kResultOk;
    }
};

using Split = Component<Object<IComponent, VST3::IAudioProcessor>, false>;
using Single = Controller<Component<Object<IComponent, VST3::IAudioProcessor, IEditController>, true>, true>;

class Factory : public Object<IPluginFactory2> {
public:
    tresult queryInterface(const FUID& id, void** object) override {
        return Object::queryInterface(id == IPluginFactory::iid ? IPluginFactory2::iid : id, object);
    }
    tresult getFactoryInfo(PFactoryInfo* info) override {
        std::strcpy(info->vendor, "Makers");
        return kResultOk;
    }
    std::int32_t countClasses() override { return 3; }
    tresult getClassInfo(std::int32_t index, PClassInfo* info) override {
        constexpr const char* kNames[] = {"Split", "Split", "Single"};
        info->cid = index == 0 ? kSplit : index == 1 ? kSplitController : kSingle;
        std::strcpy(info->category, index == 1 ? kVstComponentControllerClass : kVstAudioEffectClass);
        std::strcpy(info->name, kNames[index]);
        return kResultOk;
    }
    tresult getClassInfo2(std::int32_t index, PClassInfo2* info) override {
        std::strcpy(info->vendor, "Makers");
        std::strcpy(info->version, "1.2");
        return getClassInfo(index, info);
    }
    tresult createInstance(const FUID& classID, const FUID& interfaceID, void** object) override {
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

EXPORT std::uint32_t GetInterfaceLayout() {
    return kInterfaceLayout;
}
EXPORT bool bundleEntry(void* bundle) {
    return bundle != nullptr;
}
EXPORT IPluginFactory* GetPluginFactory() {
    return new Factory;
}

// For the tests.
EXPORT std::string* GetCalls() {
    return &calls;
}
EXPORT int CountObjects() {
    return objects;
}
EXPORT int UseViews() {
    return (viewType = kPlatformTypeNSView, 0);
}
EXPORT int UseWindows() {
    return (viewType = kPlatformTypeX11EmbedWindowID, 0);
}
