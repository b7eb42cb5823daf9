#include "host/SoundFile.h"

#include <algorithm>
#include <sndfile.h>
#include <string_view>

#include "host/Error.h"

namespace Host {

namespace {

/// What a plug-in keeps of the sound grows with the rate, and a damaged file may claim any.
constexpr int32_t kHighestSampleRate = 768000;

/// The sound library's words for what went wrong, as the end of a sentence.
std::string GetReason(SNDFILE* file) {
    std::string reason = sf_strerror(file);
    if (constexpr std::string_view prefix = "System error : "; reason.starts_with(prefix))
        reason.erase(0, prefix.size());
    while (reason.ends_with('.'))
        reason.pop_back();
    return reason;
}

}

void CloseSoundFile::operator()(sf_private_tag* file) const {
    sf_close(file);
}

SoundReader::SoundReader(const std::filesystem::path& path) : m_name(path.string()) {
    std::error_code ignored;
    if (!std::filesystem::exists(path, ignored))
        throw Error("there is no file " + m_name);
    if (std::filesystem::is_directory(path, ignored))
        throw Error(m_name + " is a folder, not a sound file");
    SF_INFO info{};
    m_file.reset(sf_open(path.c_str(), SFM_READ, &info));
    if (!m_file)
        throw Error(m_name + " can't be read as a sound file: " + GetReason(nullptr));
    if (info.samplerate > kHighestSampleRate)
        throw Error(m_name + " has " + std::to_string(info.samplerate) + " Hz; the highest rate that can be played is " +
                    std::to_string(kHighestSampleRate) + " Hz");
    m_channels = info.channels;
    m_sampleRate = info.samplerate;
    m_frames = info.frames;
}

int32_t SoundReader::Read(float* const* channels, int32_t frames) {
    const auto wanted = static_cast<int32_t>(std::clamp<int64_t>(m_frames - m_position, 0, frames));
    m_interleaved.resize(static_cast<size_t>(frames) * m_channels);
    const sf_count_t read = wanted > 0 ? sf_readf_float(m_file.get(), m_interleaved.data(), wanted) : 0;
    if (read != wanted)
        throw Error(m_name + " is damaged: it ends before its length");
    std::fill(m_interleaved.begin() + static_cast<ptrdiff_t>(wanted) * m_channels, m_interleaved.end(), 0.0f);
    m_position += wanted;

    for (int32_t channel = 0; channel < m_channels; ++channel)
        for (int32_t i = 0; i < frames; ++i)
            channels[channel][i] = m_interleaved[static_cast<size_t>(i) * m_channels + channel];
    return wanted;
}

SoundWriter::SoundWriter(const NewFile& target, int32_t channels, int32_t sampleRate, int64_t frames)
    : m_target(target), m_channels(channels) {
    SF_INFO info{};
    info.channels = channels;
    info.samplerate = sampleRate;
    // Plain WAV counts its bytes in 32 bits.
    const bool isLong = frames >= (INT64_C(0xffffffff) - 1024) / static_cast<int64_t>(channels * sizeof(float));
    info.format = (isLong ? SF_FORMAT_RF64 : SF_FORMAT_WAV) | SF_FORMAT_FLOAT;
    m_file.reset(sf_open(m_target.GetPathToWrite().c_str(), SFM_WRITE, &info));
    if (!m_file)
        throw Error(m_target.GetName() + " can't be written: " + GetReason(nullptr));
    // The peak chunk holds the time of day: the same sound would give another file each time.
    sf_command(m_file.get(), SFC_SET_ADD_PEAK_CHUNK, nullptr, SF_FALSE);
}

void SoundWriter::Write(const float* const* channels, int32_t frames) {
    m_interleaved.resize(static_cast<size_t>(frames) * m_channels);
    for (int32_t channel = 0; channel < m_channels; ++channel)
        for (int32_t i = 0; i < frames; ++i)
            m_interleaved[static_cast<size_t>(i) * m_channels + channel] = channels[channel][i];
    if (sf_writef_float(m_file.get(), m_interleaved.data(), frames) != frames)
        throw Error(m_target.GetName() + " can't be written: " + GetReason(m_file.get()));
}

void SoundWriter::Close() {
    if (sf_close(m_file.release()) != 0)
        throw Error(m_target.GetName() + " can't be written to its end");
}

}
