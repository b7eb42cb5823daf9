#pragma once

#include <cstdint>

#include "platform/rtas/Forward.h"

/// Answers a plug-in's questions about the host's transport while a block is rendered; kRTASHostTooOld at any other time
/// and with a host that has none. What is asked for changes only on success.
class CHostTransport {
public:
    /// The list must outlive the object.
    explicit CHostTransport(CMIDINodeList* nodes);

    int32_t GetTempo(double& quarterNotesPerMinute) const;
    int32_t GetMeter(int32_t& numerator, int32_t& denominator) const;
    int32_t IsPlaying(bool& playing) const;
    int32_t GetTickPosition(int64_t& ticks) const;

    /// Only the one that fits the transport's state succeeds.
    int32_t GetPlayingSamplePosition(int64_t& position) const;
    int32_t GetStoppedSamplePosition(int64_t& position) const;

    int32_t GetLoop(bool& enabled, int64_t& startTicks, int64_t& endTicks) const;

    /// Bars and beats count from 1, a beat is a quarter note.
    int32_t GetBarAndBeat(int64_t samplePosition, int32_t& bar, int32_t& beat, int64_t& ticksIntoBeat) const;

private:
    const SRTASTransport* GetRecord() const;

    CMIDINodeList* m_nodes;
};
