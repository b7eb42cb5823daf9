#include "platform/rtas/HostTransport.h"

#include <cmath>

#include "platform/rtas/MIDINodes.h"

CHostTransport::CHostTransport(CMIDINodeList* nodes) : m_nodes(nodes) {}

const SRTASTransport* CHostTransport::GetRecord() const {
    const SRTASBlock* block = m_nodes ? m_nodes->GetBlock() : nullptr;
    return block ? block->transport : nullptr;
}

int32_t CHostTransport::GetTempo(double& quarterNotesPerMinute) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport)
        return kRTASHostTooOld;
    quarterNotesPerMinute = transport->tempo;
    return kRTASSuccess;
}

int32_t CHostTransport::GetMeter(int32_t& numerator, int32_t& denominator) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport)
        return kRTASHostTooOld;
    numerator = transport->meterNumerator;
    denominator = transport->meterDenominator;
    return kRTASSuccess;
}

int32_t CHostTransport::IsPlaying(bool& playing) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport)
        return kRTASHostTooOld;
    playing = transport->playing != 0;
    return kRTASSuccess;
}

int32_t CHostTransport::GetTickPosition(int64_t& ticks) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport)
        return kRTASHostTooOld;
    ticks = transport->tickPosition;
    return kRTASSuccess;
}

int32_t CHostTransport::GetPlayingSamplePosition(int64_t& position) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport || !transport->playing)
        return kRTASHostTooOld;
    position = transport->samplePosition;
    return kRTASSuccess;
}

int32_t CHostTransport::GetStoppedSamplePosition(int64_t& position) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport || transport->playing)
        return kRTASHostTooOld;
    position = transport->samplePosition;
    return kRTASSuccess;
}

int32_t CHostTransport::GetLoop(bool& enabled, int64_t& startTicks, int64_t& endTicks) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport)
        return kRTASHostTooOld;
    enabled = transport->looping != 0;
    startTicks = transport->loopStart;
    endTicks = transport->loopEnd;
    return kRTASSuccess;
}

int32_t CHostTransport::GetBarAndBeat(int64_t samplePosition, int32_t& bar, int32_t& beat, int64_t& ticksIntoBeat) const {
    const SRTASTransport* transport = GetRecord();
    if (!transport || transport->meterNumerator <= 0 || transport->meterDenominator <= 0 || m_nodes->GetSampleRate() <= 0)
        return kRTASHostTooOld;

    const double ticksPerSample = transport->tempo / 60.0 * kRTASTicksPerQuarterNote / m_nodes->GetSampleRate();
    const int64_t ticks = transport->tickPosition +
                          std::llround(static_cast<double>(samplePosition - transport->samplePosition) * ticksPerSample);
    const int64_t ticksPerBar = kRTASTicksPerQuarterNote * 4 * transport->meterNumerator / transport->meterDenominator;
    const int64_t intoBar = (ticks % ticksPerBar + ticksPerBar) % ticksPerBar;
    bar = static_cast<int32_t>((ticks - intoBar) / ticksPerBar + 1);
    beat = static_cast<int32_t>(intoBar / kRTASTicksPerQuarterNote + 1);
    ticksIntoBeat = intoBar % kRTASTicksPerQuarterNote;
    return kRTASSuccess;
}
