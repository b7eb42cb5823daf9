#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/InputFile.h"
#include "host/NewFile.h"
#include "host/SoundSource.h"

struct mpg123_handle_struct;

namespace Host {

struct CloseMPEG {
    void operator()(mpg123_handle_struct* file) const;
};

/// Reads a sound file of any kind that people have, from its start to its end.
class SoundReader {
public:
    /// Throws Error.
    explicit SoundReader(const std::filesystem::path& path);

    int32_t GetChannelCount() const { return m_channels; }
    int32_t GetSampleRate() const { return m_sampleRate; }
    int64_t GetFrameCount() const { return m_frames; }

    /// One buffer a channel, full scale at 1; beyond the end of the file it reads silence. Answers how many frames were there.
    /// Throws Error when the file breaks off before the length that it tells.
    int32_t Read(float* const* channels, int32_t frames);

private:
    void OpenMPEG();
    int64_t CountFrames();
    int64_t ReadInterleaved(int64_t frames);

    std::string m_name;
    InputFile m_input;
    std::optional<SoundSource> m_source;
    SoundFileHandle m_file;
    std::unique_ptr<mpg123_handle_struct, CloseMPEG> m_mpeg; ///< reads in the place of the one above
    int32_t m_channels = 0;
    int32_t m_sampleRate = 0;
    int64_t m_frames = 0;
    int64_t m_position = 0;
    std::vector<float> m_interleaved;
};

/// Writes a 32-bit float WAV file, or RF64 from 4 GB on.
class SoundWriter {
public:
    /// `frames` is how long it will become. Throws Error, as the other operations do.
    SoundWriter(const NewFile& target, int32_t channels, int32_t sampleRate, int64_t frames);

    void Write(const float* const* channels, int32_t frames);
    void Close();

private:
    const NewFile& m_target;
    SoundFileHandle m_file;
    int32_t m_channels;
    std::vector<float> m_interleaved;
};

}
