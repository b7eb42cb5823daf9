#pragma once

#include "audio/IMIDITarget.h"

class CEffectMIDIRTASBufferedOutputNode;

namespace NexelExt::RTASPlugin {

/// Sends a processor's MIDI to the host, during one block.
class CRTASMIDITarget : public Nexel::Audio::MIDI::IMIDITarget {
public:
    /// Without a node nothing is sent.
    explicit CRTASMIDITarget(CEffectMIDIRTASBufferedOutputNode* node) : m_node(node) {}

    bool SendEvent(const Nexel::Audio::MIDI::IConstMIDIEvent& event) override;
    /// Ends with the first event that the host doesn't take.
    bool SendEvents(const Nexel::Containers::IConstVector<Nexel::Audio::MIDI::IConstMIDIEvent>& events) override;

private:
    CEffectMIDIRTASBufferedOutputNode* m_node;
};

}
