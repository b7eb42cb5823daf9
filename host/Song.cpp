#include "host/Song.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ostream>

#include "host/Error.h"
#include "host/Format.h"

namespace Host {

namespace {

constexpr double kTempo = 120.0;
/// A plug-in glides to new values through a block, however long that is.
constexpr double kProgramChangeSeconds = 0.01;
constexpr uint8_t kProgramChange = 0xc0;

}

Song::Song(const Options& options, SoundReader& input, Instance& instance)
    : m_options(options),
      m_input(input),
      m_instance(instance),
      m_channels(input.GetChannelCount()),
      m_latency(instance.GetLatency()),
      m_length(input.GetFrameCount() > 0 ? input.GetFrameCount() + m_latency : 0),
      m_inputBuffers(m_channels + 1, options.blockSize),
      m_outputBuffers(m_channels + instance.GetAuxiliaryChannelCount(), options.blockSize) {
    if (!options.sideChain.empty())
        OpenSideChain();
    CollectMIDI();
    for (const Instance::Control& control : m_instance.GetControls())
        if (const bool isLimiter = control.name.find("Limiter") != control.name.npos;
            control.isOutput && (isLimiter || control.name.find("GR") != control.name.npos))
            m_meters.push_back({control.number, isLimiter});
}

void Song::OpenSideChain() {
    m_sideChain = std::make_unique<SoundReader>(m_options.sideChain);
    if (m_sideChain->GetSampleRate() != m_input.GetSampleRate())
        throw Error(m_options.sideChain + " has " + std::to_string(m_sideChain->GetSampleRate()) + " Hz, but " + m_options.input +
                    " has " + std::to_string(m_input.GetSampleRate()) + " Hz");
    m_sideChainBuffers = std::make_unique<Buffers>(m_sideChain->GetChannelCount(), m_options.blockSize);
}

void Song::CollectMIDI() {
    for (const MIDIOption& option : m_options.midi) {
        const double frame = std::round(option.seconds * m_input.GetSampleRate());
        if (frame >= static_cast<double>(m_input.GetFrameCount()))
            throw Error(Format("the MIDI message at %g s comes after the end of ", option.seconds) + m_options.input);
        MIDIMessage message{static_cast<int64_t>(frame), {}};
        message.packet.length = static_cast<int32_t>(option.bytes.size());
        std::copy(option.bytes.begin(), option.bytes.end(), message.packet.data);
        m_midi.push_back(message);
    }
    std::stable_sort(m_midi.begin(), m_midi.end(), [](const MIDIMessage& a, const MIDIMessage& b) { return a.frame < b.frame; });
    m_packets.resize(m_midi.size());
}

int64_t Song::FindEndOfPiece() const {
    int64_t end = std::min((m_position / m_options.blockSize + 1) * m_options.blockSize, m_length);
    for (size_t i = m_nextMIDI; i < m_midi.size() && m_midi[i].frame < end; ++i) {
        const auto& [frame, packet] = m_midi[i];
        if ((packet.data[0] & 0xf0) == kProgramChange)
            end = frame > m_position
                      ? frame
                      : std::min<int64_t>(end, frame + 1 + std::lround(kProgramChangeSeconds * m_input.GetSampleRate()));
    }
    return end;
}

bool Song::HasEndedBlock() const {
    return m_position > 0 && (m_position % m_options.blockSize == 0 || m_position == m_length);
}

void Song::PlayOn(SoundWriter& output) {
    const int64_t position = m_position;
    const auto frames = static_cast<int32_t>(FindEndOfPiece() - position);
    const int32_t read = m_input.Read(m_inputBuffers.Get(), frames);
    m_before.Add(m_inputBuffers.Get(), m_channels, read);
    if (m_sideChain)
        ReadSideChain(frames);

    const double ticksPerSample = kTempo / 60 * kRTASTicksPerQuarterNote / m_input.GetSampleRate();
    const SRTASTransport transport{kTempo, 4, 4, 1, 0, position, std::llround(static_cast<double>(position) * ticksPerSample), 0, 0};
    const SRTASMIDITiming timing{position, position};
    SRTASBlock block{};
    block.inputs = m_inputBuffers.Get();
    block.outputs = m_outputBuffers.Get();
    block.frames = frames;
    block.transport = &transport;
    block.midiTiming = &timing;
    block.midiInput = m_packets.data();
    for (; m_nextMIDI < m_midi.size() && m_midi[m_nextMIDI].frame < position + frames; ++m_nextMIDI) {
        SRTASMIDIPacket& packet = m_packets[block.midiInputCount++];
        packet = m_midi[m_nextMIDI].packet;
        packet.time = static_cast<uint32_t>(m_midi[m_nextMIDI].frame - position);
    }
    m_instance.Render(block);

    // What comes out before the latency is over belongs to nothing in the file.
    const auto early = static_cast<int32_t>(std::clamp<int64_t>(m_latency - position, 0, frames));
    std::vector<const float*> rest(m_outputBuffers.Get(), m_outputBuffers.Get() + m_channels);
    for (const float*& channel : rest)
        channel += early;
    output.Write(rest.data(), frames - early);
    m_after.Add(rest.data(), m_channels, frames - early);
    std::vector<int32_t> reading;
    for (const Meter& meter : m_meters)
        reading.push_back(m_instance.GetValue(meter.control));
    m_readings.insert(reading);
    m_position = position + frames;
}

double Song::GetLargestReduction() const {
    double largest = 0;
    for (const std::vector<int32_t>& reading : m_readings) {
        double channel = 0, limiter = 0;
        for (size_t i = 0; i < reading.size(); ++i) {
            double& lowest = m_meters[i].isLimiter ? limiter : channel;
            lowest = std::min(lowest, std::strtod(m_instance.GetText(m_meters[i].control, reading[i]).c_str(), nullptr));
        }
        largest = std::min(largest, channel + limiter);
    }
    return largest;
}

/// The side chain is one channel: of a file with more it hears the average.
void Song::ReadSideChain(int32_t frames) {
    float** const channels = m_sideChainBuffers->Get();
    m_sideChain->Read(channels, frames);
    float* const sideChain = m_inputBuffers.Get()[m_channels];
    const int32_t count = m_sideChain->GetChannelCount();
    for (int32_t i = 0; i < frames; ++i) {
        float sum = 0;
        for (int32_t channel = 0; channel < count; ++channel)
            sum += channels[channel][i];
        sideChain[i] = sum / static_cast<float>(count);
    }
}

void Song::Report(std::ostream& report) const {
    report << "before  " << m_before.Describe() << "\n"
           << "after   " << m_after.Describe() << (m_after.GetPeak() > 1.0 ? ", louder than most players can play" : "") << "\n";
    if (!m_meters.empty())
        report << "largest gain reduction " << Format("%.1f dB", GetLargestReduction()) << "\n";
}

}
