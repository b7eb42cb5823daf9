#include "rtas/RTASMIDITarget.h"

#include <algorithm>

#include "audio/IMIDIEvent.h"
#include "platform/rtas/MIDINodes.h"

namespace NexelExt::RTASPlugin {

using Nexel::Audio::MIDI::IConstMIDIEvent;

bool CRTASMIDITarget::SendEvent(const IConstMIDIEvent& event) {
    if (!m_node)
        return false;

    SRTASMIDIPacket packet{};
    packet.time = static_cast<std::uint32_t>(static_cast<std::int64_t>(event.GetTime()));
    packet.length = std::clamp(event.GetLength(), 0, static_cast<int>(sizeof packet.data));
    if (event.GetData())
        std::copy_n(event.GetData(), packet.length, packet.data);
    return m_node->Send(packet) != kRTASHostTooOld;
}

bool CRTASMIDITarget::SendEvents(const Nexel::Containers::IConstVector<IConstMIDIEvent>& events) {
    for (int i = 0; i < events.GetCount(); ++i) {
        if (!SendEvent(events.Get(i)))
            return false;
    }
    return true;
}

}
