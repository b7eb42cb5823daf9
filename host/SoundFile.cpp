#include "host/SoundFile.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <mpg123.h>
#include <numeric>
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
    // So it says of a file that is named .mp3 and holds none.
    return reason.starts_with("File does not exist") ? "Format not recognised" : reason;
}

/// Whether an Ogg file holds several songs in a row, of which the library plays the first.
bool HasNextSong(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    bool hasBegun = false;
    for (char page[27]; file.read(page, sizeof page) && std::memcmp(page, "OggS", 4) == 0;) {
        const bool isFirst = page[5] & 2;
        if (isFirst && hasBegun)
            return true;
        hasBegun = !isFirst;
        std::vector<uint8_t> sizes(static_cast<uint8_t>(page[26]));
        file.read(reinterpret_cast<char*>(sizes.data()), static_cast<std::streamsize>(sizes.size()));
        file.seekg(std::accumulate(sizes.begin(), sizes.end(), 0), std::ios::cur);
    }
    return false;
}

}

void CloseMPEG::operator()(mpg123_handle_struct* file) const {
    mpg123_delete(file);
}

SoundReader::SoundReader(const std::filesystem::path& path) : m_name(path.string()), m_input(m_name) {
    std::error_code ignored;
    if (!std::filesystem::exists(path, ignored))
        throw Error("there is no file " + m_name);
    if (std::filesystem::is_directory(path, ignored))
        throw Error(m_name + " is a folder, not a sound file");
    SF_INFO info{};
    m_source.emplace(m_input.GetPathToRead());
    m_file = m_source->Open(info);
    if (!m_file)
        throw Error(m_name + " can't be read as a sound file: " + GetReason(nullptr));
    if (info.samplerate > kHighestSampleRate)
        throw Error(m_name + " has " + std::to_string(info.samplerate) + " Hz; the highest rate that can be played is " +
                    std::to_string(kHighestSampleRate) + " Hz");
    if (m_source->BreaksOff(info.frames))
        throw Error(m_name + " is damaged: it ends before its length");
    if (m_source->HasSeveralBlocks())
        throw Error(m_name + " holds its sound in several blocks; only files with one can be played");
    const bool isOgg = (info.format & SF_FORMAT_TYPEMASK) == SF_FORMAT_OGG, hasSound = isOgg || m_source->HasSound();
    m_channels = info.channels;
    m_sampleRate = info.samplerate;
    if (isOgg && HasNextSong(m_input.GetPathToRead()))
        throw Error(m_name + " holds several songs; only files with one can be played");
    // WAV files can hold it too.
    if (const int codec = info.format & SF_FORMAT_SUBMASK; codec >= SF_FORMAT_MPEG_LAYER_I && codec <= SF_FORMAT_MPEG_LAYER_III)
        OpenMPEG();
    else
        m_frames = info.frames == SF_COUNT_MAX ? CountFrames() : info.frames;
    if (m_frames == 0 && hasSound)
        throw Error(m_name + " was never finished: no sound in it can be played");
}

/// Few MP3 files tell their length, and some a wrong one. The sound library guesses, and stops there; the decoder can count.
void SoundReader::OpenMPEG() {
    m_mpeg.reset(mpg123_new(nullptr, nullptr));
    mpg123_handle* const file = m_mpeg.get();
    mpg123_param(file, MPG123_REMOVE_FLAGS, MPG123_AUTO_RESAMPLE, 0);
    mpg123_param(file, MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_FORCE_FLOAT, 0);
    // However much of the file is damaged, the sound goes on behind it.
    mpg123_param(file, MPG123_RESYNC_LIMIT, -1, 0);
    mpg123_format_none(file);
    mpg123_format(file, m_sampleRate, m_channels, MPG123_ENC_FLOAT_32);
    if (mpg123_open(file, m_input.GetPathToRead().c_str()) != MPG123_OK ||
        mpg123_getformat(file, nullptr, nullptr, nullptr) != MPG123_OK || mpg123_scan(file) != MPG123_OK)
        throw Error(m_name + " can't be read as a sound file: " + mpg123_strerror(file));
    m_frames = mpg123_length(file);
}

/// For files that don't tell their length, as a FLAC that was written into a pipe.
int64_t SoundReader::CountFrames() {
    constexpr int64_t block = 1 << 16;
    m_interleaved.resize(block * m_channels);
    int64_t frames = 0;
    while (const int64_t read = ReadInterleaved(block))
        frames += read;
    if (sf_error(m_file.get()) != SF_ERR_NO_ERROR || sf_seek(m_file.get(), 0, SEEK_SET) != 0)
        throw Error(m_name + " is damaged: it can't be read to its end");
    return frames;
}

int64_t SoundReader::ReadInterleaved(int64_t frames) {
    if (!m_mpeg)
        return sf_readf_float(m_file.get(), m_interleaved.data(), frames);
    size_t bytes = 0;
    const size_t frameSize = m_channels * sizeof(float);
    const int status = mpg123_read(m_mpeg.get(), reinterpret_cast<unsigned char*>(m_interleaved.data()), frames * frameSize, &bytes);
    if (status != MPG123_OK && status != MPG123_DONE)
        throw Error(m_name + " can't be read to its end: " +
                    (mpg123_errcode(m_mpeg.get()) == MPG123_BAD_OUTFORMAT ? "it is damaged, or its sample rate changes"
                                                                          : mpg123_strerror(m_mpeg.get())));
    return static_cast<int64_t>(bytes / frameSize);
}

int32_t SoundReader::Read(float* const* channels, int32_t frames) {
    const auto wanted = static_cast<int32_t>(std::clamp<int64_t>(m_frames - m_position, 0, frames));
    m_interleaved.resize(static_cast<size_t>(frames) * m_channels);
    if (wanted > 0 && ReadInterleaved(wanted) != wanted)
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
