#include "host/Instance.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <sstream>
#include <strings.h>

#include "host/Error.h"

namespace Host {

namespace {

constexpr size_t kEventQueueSize = 4096;

/// A text as plug-ins read it: a number, or the two of a ratio, and words that they pass over.
struct Quantity {
    explicit Quantity(const std::string& text) {
        char* end = nullptr;
        number = std::strtod(text.c_str(), &end);
        hasNumber = end != text.c_str();
        isRatio = hasNumber && *end == ':';
        if (isRatio)
            std::strtod(end + 1, &end);
        std::istringstream rest(end);
        for (std::string word; rest >> word;) {
            std::transform(word.begin(), word.end(), word.begin(), [](unsigned char letter) { return std::tolower(letter); });
            words.push_back(word);
            unit += word;
        }
    }

    double number;
    bool hasNumber;
    bool isRatio;
    std::vector<std::string> words; ///< in lower case
    std::string unit;               ///< the words in one
};

/// Whether the plug-in has understood all of a text: it would take "2 s" for 2 ms, "1,5" for 1, and 0.9 for "Off".
/// A unit may be left out, and so may the prefix of a large number: "1.5 k Hz" is also "1500 Hz" or "1.5k".
bool IsUnderstood(const Instance::Control& control, const Quantity& written, const Quantity& shown) {
    if (!written.hasNumber)
        return true;
    if (written.isRatio && !shown.isRatio && shown.unit.find(':') == shown.unit.npos)
        return false;
    if (!control.isRealValued)
        return written.unit.empty() ? written.number == std::round(written.number)
                                    : written.number == shown.number && written.unit == shown.unit;
    if (written.unit.empty() || shown.words.empty())
        return written.unit.empty();
    // A word for an end of the range, as "-- Hz", doesn't tell the prefix.
    if (!shown.hasNumber)
        return written.unit.ends_with(shown.words.back()) || written.unit == "k";
    return written.unit == shown.unit || written.unit == shown.words.front() || written.unit == shown.words.back();
}

/// Beyond this many steps a control is described by its range and no longer by its values.
constexpr int32_t kLongestValueList = 12;

}

SRTASHostServices Instance::GetServices() {
    SRTASHostServices services{};
    services.layout = kRTASInterfaceLayout;
    services.setControlValue = [](void* host, int32_t control, int32_t value) {
        static_cast<Instance*>(host)->PushEvent({ControlEvent::Kind::Value, control, value});
    };
    services.touchControl = [](void* host, int32_t control) {
        static_cast<Instance*>(host)->PushEvent({ControlEvent::Kind::Touch, control, 0});
    };
    services.releaseControl = [](void* host, int32_t control) {
        static_cast<Instance*>(host)->PushEvent({ControlEvent::Kind::Release, control, 0});
    };
    services.controlChanged = [](void* host, int32_t control, int32_t value) {
        auto& instance = *static_cast<Instance*>(host);
        if (control >= 1 && control < instance.m_valueCount.load(std::memory_order_acquire))
            instance.m_values[control].store(value, std::memory_order_relaxed);
    };
    return services;
}

Instance::Instance(const Bundle& bundle, const Setup& setup) : m_bundle(bundle), m_events(kEventQueueSize) {
    const SRTASTypeInfo& type = bundle.GetTypes().at(setup.type);
    m_inputChannels = GetStemChannelCount(type.inputStemFormat);
    m_outputChannels = GetStemChannelCount(type.outputStemFormat);
    if (m_inputChannels < 0 || m_outputChannels < 0)
        throw Error(bundle.GetName() + " has a channel layout that this host doesn't know");

    SRTASNewProcess request{};
    request.type = setup.type;
    request.connection.host = this;
    request.connection.hostReference = static_cast<uint32_t>(reinterpret_cast<uintptr_t>(this) >> 4);
    request.connection.inputChannels = m_inputChannels;
    request.connection.outputChannels = m_outputChannels;
    request.connection.outputStemFormat = type.outputStemFormat;
    request.connection.maximumBlockSize = setup.maximumBlockSize;
    request.connection.hasMIDI = setup.hasMIDI;
    const int32_t status = bundle.Call(kRTASCreateProcess, nullptr, &request);
    if (status != kRTASSuccess || !request.process)
        throw Error(bundle.GetName() + " can't be inserted, status " + std::to_string(status));
    m_process = request.process;

    SRTASSideChain sideChain{m_inputChannels + 1, setup.hasSideChain};
    Call(kRTASConnectSideChain, &sideChain);
    SRTASAuxiliaryOutput auxiliary{};
    for (; Call(kRTASGetAuxiliaryOutput, &auxiliary) == kRTASSuccess; ++auxiliary.index)
        m_auxiliaryChannels = std::max(
            m_auxiliaryChannels,
            auxiliary.firstChannel - 1 + std::max(GetStemChannelCount(auxiliary.stemFormat), 0) - m_outputChannels);

    int32_t count = 0;
    Call(kRTASGetControlCount, &count);
    m_values.reset(new std::atomic<int32_t>[count + 1]());
    for (int32_t i = 1; i <= count; ++i) {
        SRTASControlInfo info{};
        info.control = i;
        Call(kRTASGetControl, &info);
        m_values[i].store(info.value, std::memory_order_relaxed);
        // Plug-ins mark meters in their names for hosts that can't tell them apart.
        std::string name = info.name;
        if (constexpr std::string_view mark = "OUT:"; info.isOutput && name.starts_with(mark))
            name.erase(0, mark.size());
        m_controls.push_back({i, name, info.stepCount, info.isOutput != 0, info.isMasterBypass != 0, info.isRealValued != 0});
    }
    m_valueCount.store(count + 1, std::memory_order_release);
}

Instance::~Instance() {
    Call(kRTASDeleteProcess, nullptr);
}

void Instance::SetSampleRate(int32_t sampleRate) {
    if (Call(kRTASSetSampleRate, &sampleRate) != kRTASSuccess)
        throw Error(m_bundle.GetName() + " doesn't run at " + std::to_string(sampleRate) + " Hz");
}

void Instance::Reinitialize() {
    if (const int32_t status = Call(kRTASReinitialize, nullptr); status != kRTASSuccess)
        throw Error(m_bundle.GetName() + " can't be made ready to play, status " + std::to_string(status));
    for (const Control& control : m_controls) {
        SRTASControlInfo info{};
        info.control = control.number;
        if (Call(kRTASGetControl, &info) == kRTASSuccess)
            m_values[control.number].store(info.value, std::memory_order_relaxed);
    }
}

int32_t Instance::GetLatency() const {
    int32_t latency = 0;
    return Call(kRTASGetLatency, &latency) == kRTASSuccess ? std::max(latency, 0) : 0;
}

void Instance::SetOffline() {
    int32_t isOffline = 1;
    Call(kRTASSetOffline, &isOffline);
}

void Instance::Render(SRTASBlock& block) {
    if (const int32_t status = Call(kRTASRender, &block); status != kRTASSuccess)
        throw Error(m_bundle.GetName() + " failed while playing, status " + std::to_string(status));
}

const Instance::Control& Instance::FindControl(std::string_view name) const {
    const std::string wanted(name);
    auto found = std::find_if(m_controls.begin(), m_controls.end(), [&](const Control& control) { return control.name == wanted; });
    if (found == m_controls.end())
        found = std::find_if(m_controls.begin(), m_controls.end(),
                             [&](const Control& control) { return strcasecmp(control.name.c_str(), wanted.c_str()) == 0; });
    if (found == m_controls.end())
        throw Error(m_bundle.GetName() + " has no control \"" + wanted + "\"; --list shows them all");
    return *found;
}

std::string Instance::GetText(int32_t control, int32_t value) const {
    SRTASControlText request{};
    request.control = control;
    request.value = value;
    return Call(kRTASControlValueToText, &request) == kRTASSuccess ? request.text : "";
}

std::string Instance::DescribeRange(const Control& control) const {
    if (control.stepCount < 2 || control.stepCount > kLongestValueList)
        return GetText(control.number, INT32_MIN) + " to " + GetText(control.number, INT32_MAX);
    std::string texts;
    for (int32_t i = 0; i < control.stepCount; ++i) {
        const double position = static_cast<double>(i) / (control.stepCount - 1);
        texts += (i == 0 ? "" : i + 1 < control.stepCount ? ", " : " or ") + GetText(control.number, PositionToControlValue(position));
    }
    return texts;
}

int32_t Instance::ParseValue(const Control& control, const std::string& text) const {
    if (control.isOutput)
        throw Error("\"" + control.name + "\" is measured by the plug-in and can't be set");
    SRTASControlText request{};
    request.control = control.number;
    if (text.size() < sizeof request.text) {
        std::memcpy(request.text, text.c_str(), text.size() + 1);
        if (Call(kRTASTextToControlValue, &request) == kRTASSuccess &&
            IsUnderstood(control, Quantity(text), Quantity(GetText(control.number, request.value))))
            return request.value;
    }
    throw Error("\"" + control.name + "\" takes " + DescribeRange(control) + ", not \"" + text + "\"");
}

void Instance::ChangeControl(int32_t control, int32_t value) {
    SRTASControlValue change{control, value};
    Call(kRTASChangeControl, &change);
}

std::vector<ControlEvent> Instance::EchoValues() {
    std::vector<ControlEvent> events;
    ControlEvent event;
    while (m_events.Pop(event)) {
        events.push_back(event);
        if (event.kind == ControlEvent::Kind::Value)
            ChangeControl(event.control, event.value);
    }
    if (m_lostEvents.exchange(false))
        throw Error(m_bundle.GetName() + " set more control values at once than this host can take");
    return events;
}

void Instance::PushEvent(const ControlEvent& event) {
    if (!m_events.Push(event))
        m_lostEvents.store(true, std::memory_order_relaxed);
}

std::vector<char> Instance::SaveState() const {
    std::vector<char> state;
    SRTASChunkInfo info{};
    for (; Call(kRTASGetRegisteredChunk, &info) == kRTASSuccess; ++info.index) {
        SRTASChunkAccess access{};
        access.code = info.code;
        int32_t status = Call(kRTASGetChunkSize, &access);
        // The buffer has the alignment that the chunk's header needs.
        std::vector<int64_t> buffer(status == kRTASSuccess && access.size > 0 ? access.size / sizeof(int64_t) + 1 : 0);
        access.chunk = reinterpret_cast<SFicPlugInChunk*>(buffer.data());
        if (status == kRTASSuccess)
            status = Call(kRTASGetChunk, &access);
        if (status != kRTASSuccess || access.chunk->totalSize != access.size)
            throw Error(m_bundle.GetName() + " can't save its state, status " + std::to_string(status));
        const char* bytes = reinterpret_cast<const char*>(buffer.data());
        state.insert(state.end(), bytes, bytes + access.size);
        state.resize((state.size() + 7) / 8 * 8);
    }
    return state;
}

std::vector<SRTASChunkAccess> Instance::SplitState(const std::vector<char>& state, std::vector<char>& copy) const {
    copy = state;
    std::vector<SRTASChunkAccess> chunks;
    for (size_t start = 0; start < copy.size();) {
        const size_t rest = copy.size() - start;
        SRTASChunkAccess access{};
        access.chunk = reinterpret_cast<SFicPlugInChunk*>(copy.data() + start);
        const int64_t size = rest >= kRTASChunkHeaderSize ? access.chunk->totalSize : 0;
        if (size < kRTASChunkHeaderSize || static_cast<size_t>(size) > rest)
            return {};
        access.size = static_cast<int32_t>(size);
        chunks.push_back(access);
        start += (size + 7) / 8 * 8;
    }
    return chunks;
}

void Instance::LoadState(const std::vector<char>& state) {
    std::vector<char> copy;
    const std::vector<SRTASChunkAccess> chunks = SplitState(state, copy);
    bool isRefused = chunks.empty();
    for (SRTASChunkAccess chunk : chunks)
        isRefused |= Call(kRTASSetChunk, &chunk) != kRTASSuccess;
    if (isRefused)
        throw Error("this is not a state that " + m_bundle.GetName() + " can read");
}

bool Instance::IsState(const std::vector<char>& state) const {
    std::vector<char> copy;
    std::vector<SRTASChunkAccess> chunks = SplitState(state, copy);
    return !chunks.empty() && std::all_of(chunks.begin(), chunks.end(), [this](SRTASChunkAccess& chunk) {
        return Call(kRTASCompareChunk, &chunk) == kRTASSuccess && chunk.equal;
    });
}

}
