#include "hosting/vst3/VST3HostObjects.h"

#include <string>

namespace Nexel::Audio::VST3Host {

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

void ToUTF16(const char* text, Vst::String128 result) {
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

tresult CEventList::getEvent(std::int32_t index, Vst::Event& event) {
    if (index < 0 || index >= getEventCount())
        return kInvalidArgument;
    event = m_events[index];
    return kResultOk;
}

tresult CEventList::addEvent(Vst::Event& event) {
    if (m_events.size() == m_events.capacity())
        return Steinberg::kResultFalse;
    m_events.push_back(event);
    return kResultOk;
}

Vst::IParamValueQueue* CParameterChanges::addParameterData(const Vst::ParamID& id, std::int32_t& index) {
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
        return kInvalidArgument;
    sampleOffset = m_points[index].sampleOffset;
    value = m_points[index].value;
    return kResultOk;
}

tresult CParameterChanges::CQueue::addPoint(std::int32_t sampleOffset, double value, std::int32_t& index) {
    if (m_count == static_cast<std::int32_t>(m_points.size()))
        return Steinberg::kResultFalse;
    index = m_count;
    m_points[m_count++] = {sampleOffset, value};
    return kResultOk;
}

}
