#pragma once

#include <atomic>
#include <memory>

#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// Lets MIDI move an instance's parameters and choose its program, and turns output values into MIDI. What belongs to the
/// audio thread here never waits for a lock of its own and never allocates.
class CMIDIControl {
public:
    /// All three must outlive this object.
    CMIDIControl(IPluginInstance& instance, CMIDIController& controller, CPresetsManager& presets);

    /// For every event that arrives, on the audio thread. True for a control change, which `message` then holds.
    bool HandleMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message);

    /// Fills the event and answers true when the output parameter's value must be sent. Audio thread.
    bool GetMIDICCOutputEvent(int outputIndex, MIDI::IMIDIEvent& event);
    /// Every output parameter is sent again, once.
    void ForgetSentValues();

    /// Loads the program that MIDI has asked for, if any. Called every 50 ms or so, never on an audio thread that has to keep time.
    void ApplyPendingProgram();

    double ParamValueFromMIDICC(int inputIndex, int value) const;
    /// 0 to 127.
    int ParamValueToMIDICC(int outputIndex, double value) const;

private:
    void HandleProgramMessage(const MIDI::IConstMIDIEvent& event);

    static constexpr int kNone = -1;

    IPluginInstance& m_instance;
    CMIDIController& m_controller;
    CPresetsManager& m_presets;
    std::unique_ptr<std::atomic<int>[]> m_sentValues;
    int m_outputCount;
    /// Of the last bank select that no program change has used yet.
    int m_bankMSB = kNone;
    int m_bankLSB = kNone;
    std::atomic<int> m_pendingProgram{kNone};
};

}
