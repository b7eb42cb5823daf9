#pragma once

#include <atomic>
#include <iosfwd>
#include <memory>
#include <set>
#include <vector>

#include "host/Buffers.h"
#include "host/Instance.h"
#include "host/LevelMeter.h"
#include "host/Options.h"
#include "host/SoundFile.h"

namespace Host {

/// A sound file's way through a plug-in, block by block, with its side chain and its MIDI. Throws Error.
class Song {
public:
    /// The instance must be ready to play.
    Song(const Options& options, SoundReader& input, Instance& instance);

    /// Plays a block, or a piece of it where a program changes. Belongs to the sound's thread.
    void PlayOn(SoundWriter& output);
    bool HasEndedBlock() const;

    /// Any thread; in frames, the plug-in's latency included.
    int64_t GetPosition() const { return m_position; }
    int64_t GetLength() const { return m_length; }

    /// The levels before and after, and the largest gain reduction.
    void Report(std::ostream& report) const;

private:
    struct MIDIMessage {
        int64_t frame;
        SRTASMIDIPacket packet;
    };

    /// Of gain reduction: of a channel, or of the limiter behind them all.
    struct Meter {
        int32_t control;
        bool isLimiter;
    };

    void OpenSideChain();
    void ReadSideChain(int32_t frames);
    void CollectMIDI();
    int64_t FindEndOfPiece() const;
    double GetLargestReduction() const;

    const Options& m_options;
    SoundReader& m_input;
    Instance& m_instance;
    const int32_t m_channels;
    const int64_t m_latency;
    const int64_t m_length;
    std::atomic<int64_t> m_position{0};
    Buffers m_inputBuffers;
    Buffers m_outputBuffers;
    std::unique_ptr<SoundReader> m_sideChain;
    std::unique_ptr<Buffers> m_sideChainBuffers;
    std::vector<MIDIMessage> m_midi;
    std::vector<SRTASMIDIPacket> m_packets;
    size_t m_nextMIDI = 0;
    std::vector<Meter> m_meters;
    std::set<std::vector<int32_t>> m_readings; ///< all that these meters showed together
    LevelMeter m_before;
    LevelMeter m_after;
};

}
