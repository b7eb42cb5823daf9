#include "plugin/MIDIControl.h"

#include <cmath>

#include "audio/IFilter.h"
#include "audio/IMIDICCMessage.h"
#include "audio/MIDIEventFunctions.h"
#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/ControlPosition.h"
#include "plugin/IPluginInstance.h"
#include "plugin/IStaticSettings.h"
#include "plugin/MIDIController.h"
#include "plugin/PresetsManager.h"

namespace Nexel::Audio::Plugin {

namespace {

constexpr int kBankSelectMSB = 0;
constexpr int kBankSelectLSB = 32;
constexpr int kMaxValue = 127;
/// Programs of one bank.
constexpr int kBankSize = 128;

}

CMIDIControl::CMIDIControl(IPluginInstance& instance, CMIDIController& controller, CPresetsManager& presets)
    : m_instance(instance), m_controller(controller), m_presets(presets), m_outputCount(instance.GetOutputParamsInfo().GetCount()) {
    m_sentValues = std::make_unique<std::atomic<int>[]>(m_outputCount);
    ForgetSentValues();
}

bool CMIDIControl::HandleMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message) {
    const int channel = MIDI::GetChannel(event);
    const int programChannel = m_instance.GetStaticSettings().GetDefaultSettings().GetProgramChangeChannel();
    if (programChannel == 0 || programChannel == channel)
        HandleProgramMessage(event);

    Containers::IVector<DataModel::ICaptureParam>* params = m_instance.GetInputParams();
    if (!params || MIDI::GetMessageType(event) != MIDI::ControlChange)
        return false;

    const int number = MIDI::GetControllerNumber(event);
    const int value = MIDI::GetControllerValue(event);
    if (value < 0)
        return false;
    message.SetChannel(channel);
    message.SetNumber(number);
    message.SetValue(value);

    const Containers::IVector<IMIDICCSetting>& settings = m_controller.GetInputSettings();
    for (int i = 0; i < settings.GetCount(); ++i) {
        const IMIDICCSetting& setting = settings.Get(i);
        if (!setting.IsMIDIEnabled() || setting.GetType() != CCType || setting.GetNumber() != number ||
            (setting.GetChannel() != 0 && setting.GetChannel() != channel))
            continue;
        const double paramValue = ParamValueFromMIDICC(i, value);
        // The setting's range comes from documents.
        if (std::isnan(paramValue))
            continue;
        DataModel::ICaptureParam& param = params->Get(i);
        const bool wasCaptured = param.IsCaptured();
        param.BeginCapture();
        param.SetValue(paramValue);
        if (!wasCaptured)
            param.EndCapture();
    }
    return true;
}

void CMIDIControl::HandleProgramMessage(const MIDI::IConstMIDIEvent& event) {
    const int type = MIDI::GetMessageType(event);
    if (type == MIDI::ProgramChange) {
        const int program = MIDI::GetProgramNumber(event);
        if (program < 0)
            return;
        if (m_bankMSB != kNone || m_bankLSB != kNone) {
            // A device that sends only one of the two means the bank itself with it.
            m_presets.SetCurrentBank(m_bankLSB == kNone ? m_bankMSB : m_bankMSB == kNone ? m_bankLSB : m_bankMSB * 128 + m_bankLSB);
            m_bankMSB = m_bankLSB = kNone;
        }
        m_pendingProgram = m_presets.GetCurrentBank() * kBankSize + program;
    } else if (type == MIDI::ControlChange) {
        m_pendingProgram = kNone;
        const int number = MIDI::GetControllerNumber(event);
        if (number == kBankSelectMSB)
            m_bankMSB = MIDI::GetControllerValue(event);
        else if (number == kBankSelectLSB)
            m_bankLSB = MIDI::GetControllerValue(event);
    }
}

void CMIDIControl::ApplyPendingProgram() {
    if (m_pendingProgram == kNone)
        return;
    // Taken first, so that the program is left to a thread that holds it already.
    Core::CAutoLock loading(m_presets.GetLoadLock());
    const int program = m_pendingProgram.exchange(kNone);
    if (program != kNone)
        m_presets.SelectMIDIProgram(program / kBankSize, program % kBankSize);
}

bool CMIDIControl::GetMIDICCOutputEvent(int outputIndex, MIDI::IMIDIEvent& event) {
    const IMIDICCSetting& setting = m_controller.GetOutputSettings().Get(outputIndex);
    if (!setting.IsMIDIEnabled())
        return false;
    const int value = ParamValueToMIDICC(outputIndex, m_instance.GetProcessor().GetOutputParamsValues().Get(outputIndex));
    if (m_sentValues[outputIndex].exchange(value) == value)
        return false;
    event.SetLength(3);
    event.SetTime(0.0);
    MIDI::SetMessageType(event, MIDI::ControlChange);
    MIDI::SetChannel(event, setting.GetChannel());
    MIDI::SetControllerNumber(event, setting.GetNumber());
    MIDI::SetControllerValue(event, value);
    return true;
}

void CMIDIControl::ForgetSentValues() {
    for (int i = 0; i < m_outputCount; ++i)
        m_sentValues[i] = kNone;
}

double CMIDIControl::ParamValueFromMIDICC(int inputIndex, int value) const {
    return ControlPositionToParamValue(m_instance.GetInputParamsInfo().Get(inputIndex),
                                       m_controller.GetInputSettings().Get(inputIndex), value * (1.0 / kMaxValue));
}

int CMIDIControl::ParamValueToMIDICC(int outputIndex, double value) const {
    const double position = kMaxValue * ParamValueToControlPosition(m_instance.GetOutputParamsInfo().Get(outputIndex),
                                                                    m_controller.GetOutputSettings().Get(outputIndex), value);
    return position >= kMaxValue ? kMaxValue : static_cast<int>(position + 0.5);
}

}
