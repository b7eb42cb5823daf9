#include "plugin/AudioPluginFromCore.h"

#include <algorithm>

#include "audio/IAudioStream.h"
#include "audio/IMIDITarget.h"
#include "audio/IProcessInfo.h"
#include "audio/MIDIEvent.h"
#include "audio/StreamFunctions.h"
#include "plugin/SharedAudioPluginInternals.h"

namespace Nexel::Audio::Plugin {

namespace {

constexpr float kSilenceThreshold = 1e-10f;
constexpr int kBypass = 0;

}

CAudioPluginFromCore::CAudioPluginFromCore(const char* pluginName, const CAudioPluginDescription& description,
                                           CAudioPluginInternalsBase* internals)
    : m_internals(CreateSharedAudioPluginInternals(pluginName, description, internals)),
      m_processor(*m_internals),
      m_editor(description.editor ? new CPluginEditor(*description.editor) : nullptr) {}

CAudioPluginFromCore::CAudioProcessor::CAudioProcessor(CAudioPluginInternalsBase& internals)
    : m_internals(internals),
      m_params(internals.GetInputParamsInfo().GetCount() + internals.GetOutputParamsInfo().GetCount()),
      m_inputParams(m_params, 0, internals.GetInputParamsInfo().GetCount()),
      m_outputParams(m_params, internals.GetInputParamsInfo().GetCount(), internals.GetOutputParamsInfo().GetCount()) {
    for (int i = 0; i < m_params.GetCount(); ++i) {
        const int output = i - m_inputParams.GetCount();
        const DataModel::Objects::IConstParamInfo& info = output < 0 ? internals.GetInputParamsInfo().Get(i)
                                                                     : internals.GetOutputParamsInfo().Get(output);
        m_params.GetItem(i).GetWritableInfo() = info;
        m_params.GetItem(i).SetValue(info.GetDefaultValue());
    }
    m_internals.Initialize(&m_inputParams, &m_outputParams, nullptr, &m_outputNotification);
    m_internals.GetPresetsManager().LoadDefaultPreset();
}

const DSP::IProcessInfo& CAudioPluginFromCore::CAudioProcessor::GetProcessInfo() const {
    return m_internals.GetProcessor().GetProcessInfo();
}

const DSP::IIOConfiguration& CAudioPluginFromCore::CAudioProcessor::GetCurrentIOConfiguration() const {
    return m_internals.GetProcessor().GetCurrentIOConfiguration();
}

int CAudioPluginFromCore::CAudioProcessor::GetTailSize() const {
    return m_internals.GetProcessor().GetTailSize();
}

int CAudioPluginFromCore::CAudioProcessor::GetLatency() const {
    return m_internals.GetProcessor().GetLatency();
}

void CAudioPluginFromCore::CAudioProcessor::Initialize(double sampleRate, const DSP::CAudioInitParams& params) {
    m_sampleRate = sampleRate;
    m_initParams = params;
    m_initParams.resetState = false;
    m_internals.AudioInit(sampleRate, params);
    CopyOutputParams();
}

void CAudioPluginFromCore::CAudioProcessor::Reinitialize() {
    m_internals.AudioInit(m_sampleRate, m_initParams);
    CopyOutputParams();
}

void CAudioPluginFromCore::CAudioProcessor::Process(const DSP::CProcessContext& context) {
    if (context.midiInput)
        HandleMIDIInput(*context.midiInput);
    m_internals.BeginProcessing();
    m_internals.GetBypassManager().SetBypass(IsBypassed());
    m_internals.ProcessBlock(context, IsSilent(context));
    if (m_internals.TakeOutputsDue()) {
        CopyOutputParams();
        m_internals.UpdateOutputs(false);
        if (context.midiOutput)
            SendOutputParams(*context.midiOutput);
    }
    m_internals.EndProcessing();
}

void CAudioPluginFromCore::CAudioProcessor::HandleMIDIInput(const Containers::IConstVector<MIDI::IConstMIDIEvent>& events) {
    bool received = false;
    for (int i = 0; i < events.GetCount(); ++i)
        received = m_internals.HandleMIDIEvent(events.Get(i), m_ccMessage) || received;
    if (received)
        m_internals.GetMIDIController().GetLastCCMessage().CopyFrom(m_ccMessage, true);
}

bool CAudioPluginFromCore::CAudioProcessor::IsSilent(const DSP::CProcessContext& context) const {
    if (!context.inputs)
        return true;
    const Containers::IConstVector<DSP::IAudioStream>& inputs = *context.inputs;
    const int count = std::min(GetCurrentIOConfiguration().GetInputs().GetCount(), inputs.GetCount());
    for (int i = 0; i < count; ++i)
        if (!DSP::IsStreamSilent(inputs.Get(i), kSilenceThreshold))
            return false;
    return true;
}

void CAudioPluginFromCore::CAudioProcessor::CopyOutputParams() {
    const auto& values = m_internals.GetProcessor().GetOutputParamsValues();
    for (int i = 0; i < m_outputParams.GetCount(); ++i)
        m_params.Get(m_inputParams.GetCount() + i).SetValue(values.Get(i));
}

void CAudioPluginFromCore::CAudioProcessor::SendOutputParams(MIDI::IMIDITarget& target) {
    MIDI::CMIDIEvent event;
    for (int i = 0; i < m_outputParams.GetCount(); ++i)
        if (m_internals.GetMIDICCOutputEvent(i, event))
            target.SendEvent(event);
}

void CAudioPluginFromCore::CAudioProcessor::Reset() {
    // In a pause the worker uses the processor.
    m_internals.BeginProcessing();
    m_internals.LockProcessing();
    m_internals.GetProcessor().Reset();
    m_internals.UnlockProcessing();
    m_internals.EndProcessing();
}

void CAudioPluginFromCore::CAudioProcessor::SetBypass(bool bypassed) {
    DataModel::ICaptureParam& bypass = m_params.Get(kBypass);
    const bool wasCaptured = bypass.IsCaptured();
    bypass.BeginCapture();
    bypass.SetValue(bypassed ? 1.0 : 0.0);
    if (!wasCaptured)
        bypass.EndCapture();
}

bool CAudioPluginFromCore::CAudioProcessor::IsBypassed() const {
    return m_params.Get(kBypass).GetValue() > 0.5;
}

void CAudioPluginFromCore::CAudioProcessor::SetParameterValue(int index, double value) {
    if (index >= 0 && index < m_params.GetCount())
        m_params.Get(index).SetValue(value);
}

}
