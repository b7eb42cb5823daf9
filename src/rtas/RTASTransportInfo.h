#pragma once

#include <cstdint>
#include <optional>

#include "audio/ITransportInfo.h"

class CHostTransport;

namespace NexelExt::RTASPlugin {

/// The host's transport for one block, on the audio thread. Loop and bar are asked for once at most.
class CRTASTransportInfo : public Nexel::Audio::DSP::ITransportInfo {
public:
    /// Without a query object every answer is 0 or false.
    CRTASTransportInfo(const CHostTransport* transport, double sampleRate);

    double GetTempo() const override;
    int GetTimeSignatureNumerator() const override;
    int GetTimeSignatureDenominator() const override;
    bool IsPlaying() const override;
    bool IsLooping() const override;
    bool IsRecording() const override;
    std::int64_t GetSamplePosition() const override;
    double GetPositionInSeconds() const override;
    double GetPositionInQuarterNotes() const override;
    double GetBarStartPosition() const override;
    double GetLoopStart() const override;
    double GetLoopEnd() const override;
    int GetFrameRate() const override;
    double GetFrameOffset() const override;

private:
    struct SLoop {
        bool enabled = false;
        double start = 0.0;
        double end = 0.0;
    };

    const SLoop& GetLoop() const;
    double QueryBarStart() const;

    const CHostTransport* m_transport;
    double m_sampleRate;
    mutable std::optional<SLoop> m_loop;
    mutable std::optional<double> m_barStart;
};

}
