#include "host/SoundSource.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdlib>
#include <sndfile.h>
#include <string_view>
#include <unistd.h>

#include "host/Error.h"

namespace Host {

/// A kind of file that consists of chunks. An AU file begins with something like one, and has no others.
struct SoundSource::Container {
    std::string_view magic;
    int firstChunk;
    int idSize;
    int lengthSize;
    bool isBigEndian;
    int alignment;
    int countedHeader; ///< how much of a chunk's length is its own header
    int soundHeader;   ///< what comes before the sound in its chunk
};

const SoundSource::Container SoundSource::kContainers[] = {
    {"RIFF", 12, 4, 4, false, 2, 0, 0}, {"RIFX", 12, 4, 4, true, 2, 0, 0}, {"RF64", 12, 4, 4, false, 2, 0, 0},
    {"FORM", 12, 4, 4, true, 2, 0, 8},  {"caff", 8, 4, 8, true, 1, 0, 4},  {"riff", 40, 16, 8, false, 8, 24, 0},
    {".snd", 0, 8, 4, true, 1, 0, 0},   {"dns.", 0, 8, 4, false, 1, 0, 0},
};

namespace {

/// Where AVR, WVE, MPC and MAT files tell their number of frames, in 32 bits.
struct FrameCount {
    std::string_view magic;
    int position;
    bool isBigEndian;
};

constexpr FrameCount kFrameCounts[] = {
    {"2BIT", 26, true},
    {"ALawSoundFile", 18, true},
    {"\1\4", 30, false},
    {{"\0\0\0\0\1\0\0", 8}, 47, false},
    {{"\0\0\3\xe8\0\0\0\1", 8}, 47, true},
};

/// A chunk that breaks off tells no more than this. Sound that reads like one tells any number.
constexpr int64_t kLongestBrokenChunk = 1 << 24;

/// What programs write that don't know the length yet: about as much as the number can hold, with a sign or without.
bool IsPlaceholder(uint64_t length, int size) {
    const uint64_t half = UINT64_C(1) << (8 * size - 1), nearness = half >> 7;
    return length > nearness && (length + nearness) % half < 2 * nearness;
}

bool IsName(std::string_view id) {
    return std::ranges::all_of(id, [](char letter) { return letter >= ' ' && letter <= '~'; });
}

}

void CloseSoundFile::operator()(sf_private_tag* file) const {
    sf_close(file);
}

SoundSource::SoundSource(const std::string& path) : m_path(path), m_file(std::fopen(path.c_str(), "rb")) {
    if (!m_file)
        ThrowSystemError(path + " can't be read", errno);
    m_end = std::max<int64_t>(lseek(fileno(m_file.get()), 0, SEEK_END), 0);
    SkipRepeatedHeaders();
    SkipTags();
    const std::string magic = GetBytes(m_start, 4);
    for (const Container& container : kContainers)
        if (magic == container.magic)
            FindSound(container);
    if (magic == "Crea")
        CheckBlocks();
}

/// What the library sees there; answers how much that is.
int64_t SoundSource::Read(int64_t position, char* bytes, int64_t count) const {
    const int64_t read = pread(fileno(m_file.get()), bytes, std::clamp<int64_t>(m_end - position, 0, count), position);
    for (const Correction& correction : m_corrections)
        for (size_t i = 0; i < correction.bytes.size(); ++i)
            if (const int64_t place = correction.position + static_cast<int64_t>(i) - position; place >= 0 && place < read)
                bytes[place] = correction.bytes[i];
    return std::max<int64_t>(read, 0);
}

std::string SoundSource::GetBytes(int64_t position, int64_t count) const {
    std::string bytes(count, 0);
    bytes.resize(Read(position, bytes.data(), count));
    return bytes;
}

uint64_t SoundSource::GetNumber(int64_t position, int size, bool isBigEndian) const {
    std::string bytes = GetBytes(position, size);
    if (!isBigEndian)
        std::ranges::reverse(bytes);
    uint64_t number = 0;
    for (const char byte : bytes)
        number = number << 8 | static_cast<uint8_t>(byte);
    return number;
}

void SoundSource::Correct(int64_t position, int size, bool isBigEndian, uint64_t number) {
    std::string bytes;
    for (int i = 0; i < size; ++i)
        bytes += static_cast<char>(number >> 8 * i);
    if (isBigEndian)
        std::ranges::reverse(bytes);
    m_corrections.push_back({position, bytes});
}

/// Some programs write the header when they begin, when they know more and when they end. In a pipe all of them stay: two before the
/// sound, and behind it the right one.
void SoundSource::SkipRepeatedHeaders() {
    constexpr int64_t recognized = 12, longest = 4096;
    const std::string start = GetBytes(0, longest + recognized), header = start.substr(0, recognized);
    // What comes again and again is no header of the whole file.
    const size_t again = start.find(header, 1);
    if (again == start.npos || again != start.rfind(header))
        return;
    m_start = static_cast<int64_t>(again);
    if (const int64_t last = m_end - m_start; last > m_start && GetBytes(last, recognized) == header) {
        m_corrections.push_back({m_start, GetBytes(last, m_start)});
        m_end = last;
    }
}

/// With tags in front, the library would leave out as many bytes at the end of the sound.
void SoundSource::SkipTags() {
    while (GetBytes(m_start, 3) == "ID3") {
        const bool hasFooter = GetNumber(m_start + 5, 1, true) & 0x10;
        uint64_t length = 0;
        for (int i = 6; i < 10; ++i)
            length = length << 7 | GetNumber(m_start + i, 1, true);
        m_start += static_cast<int64_t>(length) + (hasFooter ? 20 : 10);
    }
}

SoundSource::Chunk SoundSource::GetChunk(const Container& container, int64_t position) const {
    const int64_t lengthPosition = position + container.idSize;
    return {GetBytes(position, 4), lengthPosition, lengthPosition + container.lengthSize,
            GetNumber(lengthPosition, container.lengthSize, container.isBigEndian) - container.countedHeader};
}

/// Where the next one begins.
int64_t SoundSource::GetEnd(const Container& container, const Chunk& chunk) const {
    const int64_t there = std::max<int64_t>(m_end - chunk.start, 0);
    const uint64_t gap = -chunk.length % container.alignment;
    return chunk.start + static_cast<int64_t>(std::min<uint64_t>(chunk.length, there) + gap);
}

/// Whether a chunk or a tag begins there, and not more sound.
bool SoundSource::IsChunk(const Container& container, int64_t position) const {
    Chunk chunk = GetChunk(container, position);
    // An empty one needs another behind it: sound can read like that, too.
    if (chunk.length == 0 && IsName(chunk.id))
        chunk = GetChunk(container, chunk.start);
    return chunk.id.starts_with("ID3") || chunk.id.starts_with("TAG") || chunk.id == "APET" ||
           (IsName(chunk.id) && chunk.start <= m_end && chunk.length > 0 &&
            chunk.length <= static_cast<uint64_t>(std::max(m_end - chunk.start, kLongestBrokenChunk)));
}

/// Whether the same byte is repeated from there to the end.
bool SoundSource::IsPadding(int64_t position) const {
    constexpr int64_t block = 1 << 16;
    const std::string first = GetBytes(position, 1);
    while (position < m_end && GetBytes(position, block).find_first_not_of(first) == first.npos)
        position += block;
    return position >= m_end;
}

/// VOC files hold their sound in blocks. The library takes the heads of all but the first for sound.
void SoundSource::CheckBlocks() {
    const auto findEnd = [this](int64_t block) { return block + 4 + static_cast<int64_t>(GetNumber(block + 1, 3, false)); };
    const int64_t next = findEnd(m_start + 26), end = findEnd(next);
    m_breaksOff = next > m_end;
    m_hasSeveralBlocks = GetBytes(next, 1) == "\2" && end > next + 4 && end <= m_end;
}

/// 0 when the file tells none.
uint64_t SoundSource::GetToldFrames() const {
    const std::string start = GetBytes(m_start, 1024);
    for (const auto& [magic, position, isBigEndian] : kFrameCounts)
        if (start.starts_with(magic))
            return GetNumber(m_start + position, 4, isBigEndian);
    constexpr std::string_view count = "\nsample_count -i ";
    const size_t place = start.starts_with("NIST") ? start.find(count) : start.npos;
    return place == start.npos ? 0 : std::strtoull(start.c_str() + place + count.size(), nullptr, 10);
}

bool SoundSource::BreaksOff(int64_t frames) const {
    const uint64_t told = GetToldFrames();
    return m_breaksOff || (told > static_cast<uint64_t>(frames) && !IsPlaceholder(told, 4));
}

/// Finds out how much of the file is sound, and makes the header tell that.
void SoundSource::FindSound(const Container& container) {
    const bool isAU = container.firstChunk == 0;
    int64_t longLength = 0, frameCount = 0;
    Chunk sound = GetChunk(container, m_start + container.firstChunk);
    if (isAU)
        sound.start = m_start + static_cast<int64_t>(GetNumber(m_start + 4, 4, container.isBigEndian));
    while (!isAU && sound.start <= m_end && sound.id != "data" && sound.id != "SSND" && sound.id != "BODY") {
        if (!IsName(sound.id))
            return;
        if (sound.id == "ds64")
            longLength = sound.start + 8;
        if (sound.id == "COMM")
            frameCount = sound.start + 2;
        // In W64 files the library takes every extensible format for whole numbers.
        if (sound.id == "fmt " && container.magic == "riff" && GetNumber(sound.start, 2, false) == 0xfffe)
            m_corrections.push_back({sound.start, GetBytes(sound.start + 24, 2)});
        sound = GetChunk(container, GetEnd(container, sound));
    }
    if (sound.start > m_end) {
        m_breaksOff = sound.lengthPosition - container.idSize < m_end;
        return;
    }

    const uint64_t stored = sound.length;
    const bool isLong = longLength > 0 && stored == UINT32_MAX;
    if (isLong)
        sound.length = GetNumber(longLength, 8, false);
    sound.length = MeasureSound(container, sound, isLong ? 8 : container.lengthSize, frameCount);
    // The library takes AU files of more than 2 GB for broken ones.
    if (sound.length != stored || isAU)
        CorrectLength(container, sound, frameCount);
    // The library may need what follows the sound in these: a packet table, or the description.
    if (container.magic != "caff" && (sound.id != "SSND" || frameCount > 0))
        m_end = sound.start + static_cast<int64_t>(sound.length);
}

/// Compares the length that the file tells with what lies there. `lengthSize`: of the number that tells it.
uint64_t SoundSource::MeasureSound(const Container& container, const Chunk& sound, int lengthSize, int64_t frameCount) {
    const auto there = static_cast<uint64_t>(m_end - sound.start), size = static_cast<uint64_t>(m_end - m_start);
    const bool isEmpty = sound.length <= static_cast<uint64_t>(container.soundHeader);
    const bool isPlaceholder = isEmpty || IsPlaceholder(sound.length, lengthSize);
    if (sound.length > there) {
        // Some programs count their header in, or a few bytes too many.
        m_breaksOff = !isPlaceholder && sound.length > there + 44 && sound.length != size && sound.length + 8 != size;
        return there;
    }
    Chunk whole = sound;
    // Above 4 GB some write what is left of the length in 32 bits.
    if (lengthSize == 4)
        whole.length += (there - whole.length) >> 32 << 32;
    const int64_t end = whole.start + static_cast<int64_t>(whole.length), next = GetEnd(container, whole);
    const bool isFollowed = next >= m_end || IsChunk(container, end) || IsChunk(container, next);
    // Only a header that was finished tells of something behind the sound. What RF64 and CAF files have in that place always does.
    const Chunk file = GetChunk(container, m_start);
    const bool isFinished = GetEnd(container, file) > next && (file.length <= size || !IsPlaceholder(file.length, lengthSize));
    if (isFollowed && (isFinished || !isEmpty))
        return whole.length;
    const bool mayGoOn = (isPlaceholder && !isFinished) || !IsPadding(next);
    return isEmpty || (mayGoOn && GoesOn(container, whole, frameCount)) ? there : whole.length;
}

/// Whether a recording went on after its header had told this length. Sound changes by less than a sixth of full scale from frame to
/// frame; what else was appended jumps when it is played.
bool SoundSource::GoesOn(const Container& container, Chunk sound, int64_t frameCount) {
    const std::vector<Correction> corrections = m_corrections;
    const double part = static_cast<double>(sound.length) / (m_end - sound.start);
    sound.length = m_end - sound.start;
    CorrectLength(container, sound, frameCount);
    SF_INFO info{};
    const SoundFileHandle file = Open(info);
    m_corrections = corrections;

    constexpr int64_t block = 4096;
    std::vector<float> samples(block * info.channels);
    const auto start = static_cast<int64_t>(part * info.frames);
    // Some kinds can only be read from the start.
    if (sf_seek(file.get(), start, SEEK_SET) < 0)
        for (int64_t i = 0; i < start; i += block)
            sf_readf_float(file.get(), samples.data(), std::min(block, start - i));
    float sum = 0;
    while (const int64_t frames = sum < 1000 && sum > -10000 ? sf_readf_float(file.get(), samples.data(), block) : 0)
        for (int64_t i = info.channels; i < frames * info.channels; ++i)
            sum += 1.0f / 6 - std::abs(samples[i] - samples[i - info.channels]);
    return sum > 100;
}

void SoundSource::CorrectLength(const Container& container, const Chunk& sound, int64_t frameCount) {
    // 32 bits may have no room for it. But there are numbers that make the library take all that it finds.
    const uint64_t all = container.firstChunk == 0 ? UINT32_MAX : 0;
    Correct(sound.lengthPosition, container.lengthSize, container.isBigEndian,
            container.lengthSize == 8 ? sound.length + container.countedHeader : all);
    if (frameCount > 0)
        Correct(frameCount, 4, container.isBigEndian, 0);
    if (container.magic.starts_with('R')) {
        m_corrections.push_back({m_start, container.isBigEndian ? "RIFX" : "RIFF"});
        Correct(m_start + 4, 4, container.isBigEndian, 8);
    }
}

SoundFileHandle SoundSource::Open(SF_INFO& info) {
    SF_VIRTUAL_IO file{};
    file.get_filelen = [](void* source) -> sf_count_t {
        const auto& self = *static_cast<SoundSource*>(source);
        return self.m_end - self.m_start;
    };
    file.seek = [](sf_count_t offset, int from, void* source) -> sf_count_t {
        auto& self = *static_cast<SoundSource*>(source);
        return self.m_position = offset + (from == SEEK_SET ? 0 : from == SEEK_CUR ? self.m_position : self.m_end - self.m_start);
    };
    file.read = [](void* bytes, sf_count_t count, void* source) -> sf_count_t {
        auto& self = *static_cast<SoundSource*>(source);
        const int64_t read = self.Read(self.m_start + self.m_position, static_cast<char*>(bytes), count);
        self.m_position += read;
        return read;
    };
    file.tell = [](void* source) -> sf_count_t { return static_cast<SoundSource*>(source)->m_position; };
    m_position = 0;
    SoundFileHandle result(sf_open_virtual(&file, SFM_READ, &info, this));
    if (!result && m_corrections.empty()) {
        // Some kinds are only known by their names.
        info = {};
        result.reset(sf_open(m_path.c_str(), SFM_READ, &info));
    }
    return result;
}

}
