#include "rtas/RTASTransportInfo.h"

#include "platform/rtas/Codes.h"
#include "platform/rtas/HostTransport.h"

namespace NexelExt::RTASPlugin {

namespace {

double TicksToQuarterNotes(std::int64_t ticks) {
    return static_cast<double>(ticks) / static_cast<double>(kRTASTicksPerQuarterNote);
}

}

CRTASTransportInfo::CRTASTransportInfo(const CHostTransport* transport, double sampleRate)
    : m_transport(transport), m_sampleRate(sampleRate) {}

double CRTASTransportInfo::GetTempo() const {
    double tempo = 0.0;
    if (m_transport)
        m_transport->GetTempo(tempo);
    return tempo;
}

int CRTASTransportInfo::GetTimeSignatureNumerator() const {
    std::int32_t numerator = 0, denominator = 0;
    if (m_transport)
        m_transport->GetMeter(numerator, denominator);
    return numerator;
}

int CRTASTransportInfo::GetTimeSignatureDenominator() const {
    std::int32_t numerator = 0, denominator = 0;
    if (m_transport)
        m_transport->GetMeter(numerator, denominator);
    return denominator;
}

bool CRTASTransportInfo::IsPlaying() const {
    bool playing = false;
    if (m_transport)
        m_transport->IsPlaying(playing);
    return playing;
}

bool CRTASTransportInfo::IsLooping() const {
    return GetLoop().enabled;
}
bool CRTASTransportInfo::IsRecording() const {
    return false;
}

std::int64_t CRTASTransportInfo::GetSamplePosition() const {
    std::int64_t position = 0;
    if (IsPlaying())
        m_transport->GetPlayingSamplePosition(position);
    else if (m_transport)
        m_transport->GetStoppedSamplePosition(position);
    return position;
}

double CRTASTransportInfo::GetPositionInSeconds() const {
    return m_sampleRate != 0.0 ? static_cast<double>(GetSamplePosition()) / m_sampleRate : 0.0;
}

double CRTASTransportInfo::GetPositionInQuarterNotes() const {
    std::int64_t ticks = 0;
    if (m_transport)
        m_transport->GetTickPosition(ticks);
    return TicksToQuarterNotes(ticks);
}

double CRTASTransportInfo::GetBarStartPosition() const {
    if (!m_barStart)
        m_barStart = QueryBarStart();
    return *m_barStart;
}

double CRTASTransportInfo::GetLoopStart() const {
    return GetLoop().start;
}
double CRTASTransportInfo::GetLoopEnd() const {
    return GetLoop().end;
}
int CRTASTransportInfo::GetFrameRate() const {
    return 0;
}
double CRTASTransportInfo::GetFrameOffset() const {
    return 0.0;
}

const CRTASTransportInfo::SLoop& CRTASTransportInfo::GetLoop() const {
    if (!m_loop) {
        m_loop.emplace();
        bool enabled = false;
        std::int64_t start = 0, end = 0;
        if (m_transport && m_transport->GetLoop(enabled, start, end) == kRTASSuccess)
            *m_loop = {enabled, TicksToQuarterNotes(start), TicksToQuarterNotes(end)};
    }
    return *m_loop;
}

double CRTASTransportInfo::QueryBarStart() const {
    std::int64_t ticks = 0, ticksIntoBeat = 0;
    std::int32_t bar = 0, beat = 0;
    if (!m_transport || m_transport->GetTickPosition(ticks) != kRTASSuccess ||
        m_transport->GetBarAndBeat(GetSamplePosition(), bar, beat, ticksIntoBeat) != kRTASSuccess)
        return 0.0;
    return TicksToQuarterNotes(ticks - ticksIntoBeat - (beat - 1) * kRTASTicksPerQuarterNote);
}

}
