#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <vector>

struct SF_INFO;
struct sf_private_tag;

namespace Host {

struct CloseSoundFile {
    void operator()(sf_private_tag* file) const;
};
using SoundFileHandle = std::unique_ptr<sf_private_tag, CloseSoundFile>;

/// A sound file as its writer would have finished it, for the sound library, which takes the header for true. But a writer that was
/// ended or wrote into a pipe couldn't go back there to tell the length, and some headers have no room for one above 4 GB.
class SoundSource {
public:
    /// Throws Error.
    explicit SoundSource(const std::string& path);

    /// Null when the library can't read it. The source has to outlive what it opens.
    SoundFileHandle Open(SF_INFO& info);

    /// Whether the file ends before the length that it tells. `frames`: how many the library has found.
    bool BreaksOff(int64_t frames) const;
    /// Whether the library would play more than the sound.
    bool HasSeveralBlocks() const { return m_hasSeveralBlocks; }
    /// After opening: whether anything follows the header.
    bool HasSound() const { return m_start + m_position < m_end; }

private:
    struct CloseFile {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    /// A part of a file that tells its own length.
    struct Chunk {
        std::string id;
        int64_t lengthPosition;
        int64_t start;
        uint64_t length;
    };

    struct Correction {
        int64_t position;
        std::string bytes;
    };

    struct Container;
    static const Container kContainers[];

    int64_t Read(int64_t position, char* bytes, int64_t count) const;
    std::string GetBytes(int64_t position, int64_t count) const;
    uint64_t GetNumber(int64_t position, int size, bool isBigEndian) const;
    void Correct(int64_t position, int size, bool isBigEndian, uint64_t number);

    void SkipRepeatedHeaders();
    void SkipTags();
    Chunk GetChunk(const Container& container, int64_t position) const;
    int64_t GetEnd(const Container& container, const Chunk& chunk) const;
    bool IsChunk(const Container& container, int64_t position) const;
    bool IsPadding(int64_t position) const;
    void CheckBlocks();
    uint64_t GetToldFrames() const;
    void FindSound(const Container& container);
    uint64_t MeasureSound(const Container& container, const Chunk& sound, int lengthSize, int64_t frameCount);
    bool GoesOn(const Container& container, Chunk sound, int64_t frameCount);
    void CorrectLength(const Container& container, const Chunk& sound, int64_t frameCount);

    std::string m_path;
    std::unique_ptr<std::FILE, CloseFile> m_file;
    int64_t m_start = 0;
    int64_t m_end = 0;
    int64_t m_position = 0;
    std::vector<Correction> m_corrections;
    bool m_breaksOff = false;
    bool m_hasSeveralBlocks = false;
};

}
