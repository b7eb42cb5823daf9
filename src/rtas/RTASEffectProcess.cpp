#include "rtas/RTASEffectProcess.h"

#include <algorithm>
#include <cstring>

#include "audio/FilterBypassManager.h"
#include "audio/IFilter.h"
#include "audio/IFilterProductInfo.h"
#include "audio/IMIDICCSetting.h"
#include "audio/IOConfigurationMatching.h"
#include "audio/IProcessInfo.h"
#include "core/VectorAdapters.h"
#include "core/XmlDataObject.h"
#include "platform/appkit/Teardown.h"
#include "plugin/AudioPluginDescription.h"
#include "plugin/IMIDIController.h"
#include "plugin/IODescription.h"
#include "plugin/PluginDefinition.h"
#include "plugin/PluginStateDocument.h"
#include "rtas/RTASMIDITarget.h"
#include "rtas/RTASPluginControl.h"
#include "rtas/RTASPluginView.h"
#include "rtas/RTASProcessGroup.h"
#include "rtas/RTASTransportInfo.h"

namespace NexelExt::RTASPlugin {

using namespace Nexel::Audio;
using Nexel::Core::CCharString;

namespace {

constexpr char kStateName[] = "Tarvel Audio Plugin State";
constexpr std::int32_t kStateChunkOption = -152;

constexpr double kFirstSampleRate = 44100.0;
/// What a processor keeps of the sound grows with the rate.
constexpr std::int32_t kHighestSampleRate = 768000;
constexpr int kUnknownHostBlockSize = 32;
constexpr double kSilence = 1e-10;

constexpr int kMIDIPacketCount = 8192;
constexpr int kMIDIEventCount = 2048;
constexpr std::uint32_t kAllMIDIChannels = 0xffff;

constexpr int kMasterBypass = 1;
constexpr int kControlsOnPage = 8;
constexpr int kPageSize = 16;

Plugin::CAudioPluginDescription DescribePlugin() {
    Plugin::CAudioPluginDescription description;
    description.processor = Plugin::CreateFilter();
    description.editor = Plugin::CreateCustomGUI();
    description.outputRefreshRate = Plugin::GetDefaultOutputDataRefreshRate();
    description.productInfo = Plugin::GetProductInfo();
    description.packageInfo = Plugin::GetPackageInfo();
    description.settings = Plugin::GetPluginSettingsRecord();
    return description;
}

int CountChannels(const Nexel::Containers::IVector<DSP::IBusInfo>& buses, int busCount) {
    int channels = 0;
    for (int i = 0; i < std::min(busCount, buses.GetCount()); ++i)
        channels += buses.Get(i).GetChannelsCount();
    return channels;
}

bool IsSilent(const float* samples, std::int32_t frames) {
    return std::none_of(samples, samples + frames, [](float sample) { return sample > kSilence || sample < -kSilence; });
}

}

CRTASEffectProcess::CRTASEffectProcess()
    : m_internals(DescribePlugin()),
      m_stateListener(this, &CRTASEffectProcess::OnInternalsStateChanged),
      m_chunkCode(Plugin::GetPluginCode()),
      m_inputStreamCount(GetProcessInfo().GetInputs().GetCount()),
      m_outputStreamCount(GetProcessInfo().GetOutputs().GetCount()),
      m_inputStreams(std::make_unique<DSP::CAudioStream[]>(m_inputStreamCount)),
      m_outputStreams(std::make_unique<DSP::CAudioStream[]>(m_outputStreamCount)),
      m_midiPackets(kMIDIPacketCount) {
    m_internals.LockProcessing();
    m_internals.GetProcessor().AudioInit(kFirstSampleRate, {.resetState = true, .maxBlockSize = -1, .variationsCount = 2});
    m_internals.UnlockProcessing();
    RegisterChunk(m_chunkCode, kStateName, kStateChunkOption);

    const Plugin::IMIDIController& settings = m_internals.GetMIDIController();
    const auto& inputs = m_internals.GetInputParamsInfo();
    m_inputParams.Fill(*this, inputs, settings.GetInputSettings(), kMasterBypass);
    m_bypassRange.SetMax(1.0);
    m_inputParams.GetItem(0).Bind(*this, kMasterBypass, inputs.Get(0), m_bypassRange);
    m_outputParams.Fill(*this, m_internals.GetOutputParamsInfo(), settings.GetOutputSettings(), kMasterBypass + inputs.GetCount());
    m_internals.Initialize(&m_inputParams, &m_outputParams);
    if (Plugin::ICustomPluginGUI* editor = m_internals.GetEditor())
        m_viewHelper = std::make_unique<CRTASPluginViewHelper>(*editor, *this);

    // Room for a block full of MIDI, so that none is made while sound runs.
    m_midiInput.SetSize(kMIDIEventCount, true);
    m_midiInput.SetSize(0);
}

CRTASEffectProcess::~CRTASEffectProcess() {
    m_internals.GetStateChangeEvent().RemoveListener(&m_stateListener);
    if (m_isMIDISetUp && TearDownMIDI() != kRTASSuccess) {
        // The host still knows the nodes: better lost than used after their end.
        (void)m_midiInputNode.release();
        (void)m_midiOutputNode.release();
    }
    m_internals.Shutdown();
}

void CRTASEffectProcess::Release() {
    if (m_viewHelper && AppKit::Teardown::IsHeld()) {
        m_viewHelper->SetHostPort(nullptr);
        Disconnect();
        AppKit::Teardown::Request([this] { delete this; });
    } else {
        delete this;
    }
}

const DSP::IProcessInfo& CRTASEffectProcess::GetProcessInfo() const {
    return m_internals.GetProcessor().GetProcessInfo();
}

int CRTASEffectProcess::FindHostIOConfiguration() const {
    const DSP::IProcessInfo& process = GetProcessInfo();
    if (process.GetIOConfigurations().GetCount() == 0)
        return -1;
    for (int index : Plugin::ListDistinctIOConfigurations(process)) {
        int inputs = 0, outputs = 0;
        Plugin::GetMainChannelCounts(process.GetIOConfigurations().Get(index), inputs, outputs);
        if (inputs == GetInputChannelCount() && outputs == GetOutputChannelCount())
            return index;
    }
    return -1;
}

const DSP::IIOConfiguration& CRTASEffectProcess::GetHostIOConfiguration() const {
    const int index = FindHostIOConfiguration();
    if (index < 0)
        return GetProcessInfo();
    return GetProcessInfo().GetIOConfigurations().Get(index);
}

std::int32_t CRTASEffectProcess::InitializeEffect() {
    DeclareAuxiliaryOutputs();
    CreateControls();
    CreateMIDI();
    m_internals.GetStateChangeEvent().AddListener(m_stateListener);
    return kRTASSuccess;
}

void CRTASEffectProcess::DeclareAuxiliaryOutputs() {
    const auto& buses = GetHostIOConfiguration().GetOutputBuses();
    for (int i = 1; i < buses.GetCount(); ++i) {
        const int channels = buses.Get(i).GetChannelsCount();
        const std::int32_t stemFormat = channels == buses.Get(0).GetChannelsCount() ? GetOutputStemFormat()
                                                                                    : GetStemFormat(channels, 0);
        AddAuxiliaryOutput({stemFormat, CountChannels(buses, i) + 1, buses.Get(i).GetName(), 1});
        m_auxiliaryChannelCount += channels;
    }
}

void CRTASEffectProcess::CreateControls() {
    AddControl(new CPluginControl_OnOff(FourCharCode("bypa"), "Bypass\nByp", 0, 1, 0, 0));
    SetMasterBypassControl(kMasterBypass);

    const auto add = [this](const CRTASParamAdapter& adapter, bool isOutput) {
        auto* const control = new CRTASPluginControl(adapter, isOutput);
        AddControl(control);
        m_newControls.push_back(control);
    };
    for (int i = 1; i < m_inputParams.GetCount(); ++i)
        add(m_inputParams.GetItem(i), false);
    for (int i = 0; i < m_outputParams.GetCount(); ++i) {
        add(m_outputParams.GetItem(i), true);
        MarkOutputControl(m_inputParams.GetCount() + i);
    }
}

void CRTASEffectProcess::CreateMIDI() {
    if (SetUpMIDI() != kRTASSuccess)
        return;
    m_isMIDISetUp = true;

    const char* const name = m_internals.GetProductInfo().GetName();
    m_midiInputNode = std::make_unique<CEffectMIDIOtherBufferedNode>(GetMIDINodes(), kMIDIPacketCount, 0, name, m_midiPackets.data());
    if (m_midiInputNode->Register(kAllMIDIChannels, 1) != kRTASSuccess)
        m_midiInputNode.reset();

    CCharString outputName(name);
    outputName.Append(" Out");
    m_midiOutputNode = std::make_unique<CEffectMIDIRTASBufferedOutputNode>(GetMIDINodes(), outputName.GetString(), kMIDIPacketCount);
    if (m_midiOutputNode->Register(kAllMIDIChannels) != kRTASSuccess)
        m_midiOutputNode.reset();

    m_transport = std::make_unique<CHostTransport>(GetMIDINodes());
}

void CRTASEffectProcess::OnInternalsStateChanged() {
    IncrementChangeCount();
}

std::int32_t CRTASEffectProcess::ReinitializeForHost() {
    if (const std::int32_t status = CEffectProcessMIDI::ReinitializeForHost(); status != kRTASSuccess)
        return status;

    const DSP::IIOConfiguration& configuration = GetHostIOConfiguration();
    const auto& inputBuses = configuration.GetInputBuses();
    const auto& outputBuses = configuration.GetOutputBuses();
    m_usesSideChain = Plugin::HasSideChainInput(configuration);
    m_hostOutputCount = GetOutputChannelCount() + m_auxiliaryChannelCount;

    DSP::CAudioInitParams params;
    params.resetState = m_wantsDefaults;
    params.maxBlockSize = GetMaximumBlockSize() > 0 ? GetMaximumBlockSize() : kUnknownHostBlockSize;
    params.ioConfigurationIndex = FindHostIOConfiguration();
    params.inputChannels = inputBuses.GetCount() > 0 ? CountChannels(inputBuses, 2) : GetInputChannelCount();
    params.outputChannels = outputBuses.GetCount() > 0 ? CountChannels(outputBuses, outputBuses.GetCount())
                                                       : configuration.GetOutputs().GetCount();
    m_wantsDefaults = false;
    m_internals.AudioInit(GetSampleRate() > 0 ? GetSampleRate() : kFirstSampleRate, params);

    for (CRTASPluginControl* control : m_newControls)
        control->RefreshFromParameter();
    m_newControls.clear();
    return kRTASSuccess;
}

std::int32_t CRTASEffectProcess::SetHostSampleRate(std::int32_t sampleRate) {
    if (sampleRate > kHighestSampleRate)
        return kRTASValueOutsideRange;
    const std::int32_t before = GetSampleRate();
    const std::int32_t status = CEffectProcessMIDI::SetHostSampleRate(sampleRate);
    if (sampleRate != before)
        m_internals.AudioInit(sampleRate, {.maxBlockSize = -1, .ioConfigurationIndex = FindHostIOConfiguration()});
    return status;
}

std::int32_t CRTASEffectProcess::GetLatencySamples(std::int32_t& samples) {
    samples = m_internals.GetBypassManager().GetLatency();
    return kRTASSuccess;
}

const void* CRTASEffectProcess::GetProcessResource(std::uint32_t type) {
    const int controls = GetControlCount();
    if (type != FourCharCode("PcTL"))
        return CEffectProcessMIDI::GetProcessResource(type);
    if (controls <= 0)
        return nullptr;

    // Where a control surface finds the controls: page by page, each with room for more than it holds.
    if (m_pageTable.empty()) {
        const int pages = (controls + kControlsOnPage - 1) / kControlsOnPage;
        m_pageTable.resize(3 + pages * kPageSize + 2);
        m_pageTable[0] = kPageSize;
        m_pageTable[1] = static_cast<std::int16_t>(pages);
        m_pageTable[2] = static_cast<std::int16_t>(pages * kPageSize);
        for (int i = 0; i < controls; ++i)
            m_pageTable[3 + i / kControlsOnPage * kPageSize + i % kControlsOnPage] = static_cast<std::int16_t>(i + 1);
    }
    return m_pageTable.data();
}

std::int32_t CRTASEffectProcess::OnControlValueChanged(std::int32_t control, std::int32_t value) {
    const int inputs = m_inputParams.GetCount();
    if (control == kMasterBypass) {
        value = m_inputParams.GetItem(0).SetHostValue(value > 0 ? INT32_MAX : INT32_MIN);
        SetMasterBypassed(value > 0);
    } else if (control >= 1 && control <= inputs) {
        value = m_inputParams.GetItem(control - 1).SetHostValue(value);
    } else if (control > inputs && control <= inputs + m_outputParams.GetCount()) {
        value = m_outputParams.GetItem(control - inputs - 1).SetHostValue(value);
    }
    return CEffectProcessMIDI::OnControlValueChanged(control, value);
}

// --- The editor.

std::int32_t CRTASEffectProcess::GetEditorRect(SRTASRect* rectangle) {
    if (!m_viewHelper || !rectangle)
        return CEffectProcessMIDI::GetEditorRect(rectangle);
    *rectangle = m_viewHelper->GetViewRect();
    return kRTASSuccess;
}

CPlugInView* CRTASEffectProcess::CreateEditorView() {
    return new CRTASPluginView;
}

std::int32_t CRTASEffectProcess::SetEditorPort(const SRTASPort* port) {
    const std::int32_t status = CEffectProcessMIDI::SetEditorPort(port);
    return !m_viewHelper || m_viewHelper->SetHostPort(port) ? status : kRTASFailure;
}

std::int32_t CRTASEffectProcess::GetEditorPicture(SRTASPicture* picture) {
    return m_viewHelper && m_viewHelper->GetPicture(*picture) ? kRTASSuccess : kRTASFailure;
}

// --- Saved state.

bool CRTASEffectProcess::BuildStateText(CCharString& text) const {
    Nexel::Serialization::CXmlDataObject document(Plugin::kStateRoot, Nexel::Serialization::kXmlAttributes);
    char* built = nullptr;
    if (!m_internals.SerializeState(document) || !document.SaveToMemory(built))
        return false;
    text.Attach(built);
    return true;
}

std::int32_t CRTASEffectProcess::GetStateChunkSize(std::uint32_t code, std::int32_t& size) {
    if (code != m_chunkCode)
        return CEffectProcessMIDI::GetStateChunkSize(code, size);

    size = 0;
    CCharString text;
    const bool isBuilt = BuildStateText(text);
    const Nexel::Core::CAutoLock lock(m_chunkLock);
    m_announcedText = std::move(text);
    if (!isBuilt)
        return kRTASFailure;
    size = kRTASChunkHeaderSize + m_announcedText.GetLength() + 1;
    return kRTASSuccess;
}

std::int32_t CRTASEffectProcess::GetStateChunk(std::uint32_t code, SFicPlugInChunk* chunk) {
    if (code != m_chunkCode)
        return CEffectProcessMIDI::GetStateChunk(code, chunk);

    const Nexel::Core::CAutoLock lock(m_chunkLock);
    if (m_announcedText.IsEmpty() && !BuildStateText(m_announcedText))
        return kRTASFailure;
    const int length = m_announcedText.GetLength() + 1;
    chunk->totalSize = kRTASChunkHeaderSize + length;
    std::memcpy(reinterpret_cast<char*>(chunk) + kRTASChunkHeaderSize, m_announcedText.GetString(), length);
    m_announcedText.Clear(true);
    return kRTASSuccess;
}

std::int32_t CRTASEffectProcess::SetStateChunk(std::uint32_t code, SFicPlugInChunk* chunk) {
    if (code == m_chunkCode) {
        if (chunk->totalSize <= kRTASChunkHeaderSize)
            return kRTASFailure;
        const char* const text = reinterpret_cast<const char*>(chunk) + kRTASChunkHeaderSize;
        const auto length = static_cast<int>(strnlen(text, chunk->totalSize - kRTASChunkHeaderSize));
        Nexel::Serialization::CXmlDataObject document(Plugin::kStateRoot, Nexel::Serialization::kXmlAttributes);
        if (!document.LoadFromMemory(text, length) || !Plugin::IsStateDocument(document) || !m_internals.DeSerializeState(document))
            return kRTASFailure;
        m_wantsDefaults = false;
    }
    return CEffectProcessMIDI::SetStateChunk(code, chunk);
}

std::int32_t CRTASEffectProcess::CompareStateChunk(const SFicPlugInChunk* chunk, bool* equal) {
    const std::int32_t status = CEffectProcessMIDI::CompareStateChunk(chunk, equal);
    if (!equal || !*equal || chunk->code != m_chunkCode)
        return status;

    *equal = false;
    const char* const bytes = reinterpret_cast<const char*>(chunk);
    CCharString current;
    if (chunk->totalSize > kRTASChunkHeaderSize && bytes[chunk->totalSize - 1] == 0 && BuildStateText(current))
        *equal = current == bytes + kRTASChunkHeaderSize;
    return status;
}

// --- Sound.

void CRTASEffectProcess::RenderBlock(float** inputs, float** outputs, std::int32_t frames) {
    if (IsOffline())
        m_internals.LoadProgramsAfter([&] { ReadMIDIInput(frames); });
    else
        ReadMIDIInput(frames);
    m_internals.GetBypassManager().SetBypass(m_inputParams.GetItem(0).GetValue() > 0.5);

    const DSP::IIOConfiguration& configuration = m_internals.GetProcessor().GetCurrentIOConfiguration();
    const int inputCount = std::min(configuration.GetInputs().GetCount(), m_inputStreamCount);
    const int outputCount = std::min(configuration.GetOutputs().GetCount(), m_outputStreamCount);
    const bool isSilent = ConnectInputs(inputs, frames, inputCount, DSP::GetInputBusChannelsCount(configuration, 1)) && inputCount > 0;
    ConnectOutputs(outputs, frames, outputCount);

    DSP::CAudioStreams inputStreams(m_inputStreams.get(), inputCount);
    DSP::CAudioStreams outputStreams(m_outputStreams.get(), outputCount);
    const Nexel::Containers::TConstVectorAdapter<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent, const decltype(m_midiInput)> midiInput(
        m_midiInput);
    CRTASMIDITarget midiOutput(m_midiOutputNode.get());
    const CRTASTransportInfo transport(m_transport.get(), GetSampleRate());

    DSP::CProcessContext context;
    context.inputs = &inputStreams;
    context.outputs = &outputStreams;
    context.frameCount = frames;
    context.midiInput = &midiInput;
    context.midiOutput = m_midiOutputNode ? &midiOutput : nullptr;
    context.transportInfo = m_transport ? &transport : nullptr;
    m_internals.ProcessBlock(context, isSilent);

    if (outputCount == 0) {
        for (int i = 0; i < m_hostOutputCount; ++i) {
            if (i < GetInputChannelCount())
                std::copy_n(inputs[i], frames, outputs[i]);
            else
                std::fill_n(outputs[i], frames, 0.0f);
        }
    }

    if (m_internals.TakeOutputsDue())
        PublishOutputs();
    m_internals.RetryOutputs();
    m_midiInput.SetSize(0);
}

bool CRTASEffectProcess::ConnectInputs(float** inputs, std::int32_t frames, int inputCount, int sideChainCount) {
    bool isSilent = true;
    int next = 0;
    for (; next < std::min(GetInputChannelCount(), inputCount); ++next) {
        m_inputStreams[next].PointAt(inputs[next], frames);
        isSilent = isSilent && IsSilent(inputs[next], frames);
    }

    // Hosts give one channel for the side chain, which all its channels share.
    if (std::int32_t channel = 0; m_usesSideChain && GetSideChainInput(channel)) {
        float* const sideChain = inputs[channel - 1];
        for (const int end = std::min(next + sideChainCount, inputCount); next < end; ++next)
            m_inputStreams[next].PointAt(sideChain, frames);
        isSilent = isSilent && IsSilent(sideChain, frames);
    }
    for (; next < inputCount; ++next)
        m_inputStreams[next].PointAt(&m_zeroSample, frames, 0);
    return isSilent;
}

void CRTASEffectProcess::ConnectOutputs(float** outputs, std::int32_t frames, int outputCount) {
    for (int i = 0; i < outputCount; ++i) {
        if (i < m_hostOutputCount)
            m_outputStreams[i].PointAt(outputs[i], frames);
        else
            m_outputStreams[i].PointAt(&m_sinkSample, frames, 0);
    }
}

void CRTASEffectProcess::ReadMIDIInput(std::int32_t frames) {
    const SRTASMIDITiming* const timing = GetMIDITiming();
    if (!m_midiInputNode || !timing)
        return;
    if (m_midiInputNode->GetTimeBase() != timing->timeBase)
        m_midiInputNode->SetTimeBase(timing->timeBase);
    if (m_midiInputNode->RequestPackets(timing->position, frames) != kRTASSuccess)
        return;

    bool isMessage = false;
    const SRTASMIDIPacket* const packets = m_midiInputNode->GetPackets();
    for (int i = 0; i < m_midiInputNode->GetPacketCount(); ++i) {
        MIDI::CMIDIEvent event;
        std::copy(std::begin(packets[i].data), std::end(packets[i].data), event.GetData());
        event.SetLength(std::clamp<std::int32_t>(packets[i].length, 0, sizeof packets[i].data));
        event.SetTime(packets[i].time);

        // The processor gets as many as there is room for; parameters and programs follow all of them.
        if (const int count = m_midiInput.GetSize(); count < kMIDIEventCount) {
            m_midiInput.SetSize(count + 1);
            m_midiInput[count] = event;
        }
        isMessage = m_internals.HandleMIDIEvent(event, m_ccMessage) || isMessage;
    }
    if (isMessage)
        m_internals.GetMIDIController().GetLastCCMessage().CopyFrom(m_ccMessage, true);
}

void CRTASEffectProcess::PublishOutputs() {
    const auto& values = m_internals.GetProcessor().GetOutputParamsValues();
    const auto& settings = m_internals.GetMIDIController().GetOutputSettings();
    for (int i = 0; i < m_outputParams.GetCount(); ++i) {
        if (settings.Get(i).IsAutomationEnabled())
            m_outputParams.GetItem(i).SetValue(values.Get(i));
        else
            m_outputParams.GetItem(i).SetValueFromProcessor(values.Get(i));
        SendMIDIOutput(i);
    }
    m_internals.UpdateOutputs(false);
}

void CRTASEffectProcess::SendMIDIOutput(int outputParam) {
    if (!m_midiOutputNode || !m_internals.GetMIDICCOutputEvent(outputParam, m_outputEvent))
        return;
    const int length = std::min(m_outputEvent.GetLength(), 3);
    if (length <= 0)
        return;
    SRTASMIDIPacket packet{};
    packet.length = 3;
    std::copy_n(m_outputEvent.GetData(), length, packet.data);
    m_midiOutputNode->Send(packet);
}

// --- The bundle.

CProcess* CreateEffectProcess() {
    return new CRTASEffectProcess;
}

CProcessGroup* CreateProcessGroup() {
    // Only a processor knows its layouts. They are the same for all of them.
    static const DSP::CProcessInfo processInfo = [] {
        const std::unique_ptr<DSP::IFilter> processor(Plugin::CreateFilter());
        return DSP::CProcessInfo(processor->GetProcessInfo());
    }();
    return new CRTASProcessGroup(Plugin::GetPluginGroupCode(), CreateEffectProcess, *Plugin::GetProductInfo(), processInfo, 1);
}

}
