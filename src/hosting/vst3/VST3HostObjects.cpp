#include "hosting/vst3/VST3HostObjects.h"

#include <cstring>
#include <string>

namespace Nexel::Audio::VST3Host {

using VST3::tresult;

namespace {

constexpr char32_t kReplacement = 0xfffd;

void AppendUTF8(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr unsigned char kMarks[] = {0, 0xc0, 0xe0, 0xf0};
    text += static_cast<char>(kMarks[following] | character >> 6 * following);
    for (int i = following - 1; i >= 0; --i)
        text += static_cast<char>(0x80 | (character >> 6 * i & 0x3f));
}

/// The character at the pointer, which moves behind it.
char32_t ReadUTF8(const unsigned char*& at) {
    const unsigned char first = *at++;
    if (first < 0x80)
        return first;
    const int following = first >= 0xf0 && first < 0xf8   ? 3
                          : first >= 0xe0 && first < 0xf0 ? 2
                          : first >= 0xc0 && first < 0xe0 ? 1
                                                          : 0;
    if (following == 0)
        return kReplacement;
    char32_t character = first & (0x3f >> following);
    for (int i = 0; i < following; ++i) {
        if ((*at & 0xc0) != 0x80)
            return kReplacement;
        character = character << 6 | (*at++ & 0x3f);
    }
    return character;
}

}

Core::CCharString ToUTF8(const char16_t* text, int length) {
    std::string result;
    for (int i = 0; i < length && text[i]; ++i) {
        char32_t character = text[i];
        if (character >= 0xd800 && character < 0xe000) {
            const char32_t second = i + 1 < length ? text[i + 1] : 0;
            if (character < 0xdc00 && second >= 0xdc00 && second < 0xe000) {
                character = 0x10000 + ((character - 0xd800) << 10) + (second - 0xdc00);
                ++i;
            } else {
                character = kReplacement;
            }
        }
        AppendUTF8(result, character);
    }
    return result.c_str();
}

void ToUTF16(const char* text, VST3::String128& result) {
    constexpr int kLength = 127;
    int count = 0;
    for (const auto* at = reinterpret_cast<const unsigned char*>(text); *at;) {
        const char32_t character = ReadUTF8(at);
        const int units = character < 0x10000 ? 1 : 2;
        if (count + units > kLength)
            break;
        if (units == 2) {
            result[count++] = static_cast<char16_t>(0xd800 + ((character - 0x10000) >> 10 & 0x3ff));
            result[count++] = static_cast<char16_t>(0xdc00 + (character & 0x3ff));
        } else {
            result[count++] = static_cast<char16_t>(character);
        }
    }
    result[count] = 0;
}

tresult CVST3HostApplication::getName(VST3::String128 name) {
    VST3::String128 text;
    ToUTF16("Tarvel's VST3 Host", text);
    std::memcpy(name, text, sizeof text);
    return VST3::kResultOk;
}

tresult CMemoryStream::read(void* buffer, std::int32_t size, std::int32_t* done) {
    const std::int64_t left = std::max<std::int64_t>(static_cast<std::int64_t>(m_bytes.size()) - m_position, 0);
    const std::int32_t count = static_cast<std::int32_t>(std::clamp<std::int64_t>(size, 0, left));
    if (count > 0)
        std::memcpy(buffer, m_bytes.data() + m_position, count);
    m_position += count;
    if (done)
        *done = count;
    return VST3::kResultOk;
}

tresult CMemoryStream::write(const void* buffer, std::int32_t size, std::int32_t* done) {
    if (done)
        *done = 0;
    if (size < 0 || m_position + size > kMaxSize)
        return VST3::kInvalidArgument;
    if (m_position + size > static_cast<std::int64_t>(m_bytes.size()))
        m_bytes.resize(m_position + size);
    if (size > 0)
        std::memcpy(m_bytes.data() + m_position, buffer, size);
    m_position += size;
    if (done)
        *done = size;
    return VST3::kResultOk;
}

tresult CMemoryStream::seek(std::int64_t position, std::int32_t mode, std::int64_t* result) {
    const std::int64_t size = static_cast<std::int64_t>(m_bytes.size());
    const std::int64_t start = mode == kIBSeekSet ? 0 : mode == kIBSeekCur ? m_position : size;
    // Beyond the end there is nothing to read, and writing there would take memory for nothing.
    if (position < -start || position > size - start)
        return VST3::kInvalidArgument;
    m_position = start + position;
    if (result)
        *result = m_position;
    return VST3::kResultOk;
}

tresult CMemoryStream::tell(std::int64_t* position) {
    *position = m_position;
    return VST3::kResultOk;
}

tresult CEventList::getEvent(std::int32_t index, VST3::Event& event) {
    if (index < 0 || index >= getEventCount())
        return VST3::kInvalidArgument;
    event = m_events[index];
    return VST3::kResultOk;
}

tresult CEventList::addEvent(VST3::Event& event) {
    if (m_events.size() == m_events.capacity())
        return VST3::kResultFalse;
    m_events.push_back(event);
    return VST3::kResultOk;
}

VST3::IParamValueQueue* CParameterChanges::addParameterData(const VST3::ParamID& id, std::int32_t& index) {
    for (index = 0; index < m_count; ++index)
        if (m_queues[index].getParameterId() == id)
            return &m_queues[index];
    if (m_count == static_cast<std::int32_t>(m_queues.size()))
        return nullptr;
    m_queues[m_count].Start(id);
    return &m_queues[m_count++];
}

tresult CParameterChanges::CQueue::getPoint(std::int32_t index, std::int32_t& sampleOffset, double& value) {
    if (index < 0 || index >= m_count)
        return VST3::kInvalidArgument;
    sampleOffset = m_points[index].sampleOffset;
    value = m_points[index].value;
    return VST3::kResultOk;
}

tresult CParameterChanges::CQueue::addPoint(std::int32_t sampleOffset, double value, std::int32_t& index) {
    if (m_count == static_cast<std::int32_t>(m_points.size()))
        return VST3::kResultFalse;
    index = m_count;
    m_points[m_count++] = {sampleOffset, value};
    return VST3::kResultOk;
}

}
