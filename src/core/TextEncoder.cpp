#include "core/TextEncoder.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <string>
#include <string_view>

#include "core/StringFunctions.h"

namespace Nexel::Core {

namespace {

constexpr std::string_view HexAlphabet = "0123456789ABCDEF";
constexpr std::string_view Base32Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZ234567";
constexpr std::string_view Base64Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

/// The value of each character, all bits set outside the alphabet.
struct SDecodingTable {
    constexpr SDecodingTable(std::string_view alphabet, bool foldCase) : values() {
        values.fill(0xFF);
        for (std::size_t i = 0; i < alphabet.size(); ++i) {
            const char character = alphabet[i];
            values[static_cast<unsigned char>(character)] = static_cast<std::uint8_t>(i);
            if (foldCase && character >= 'A')
                values[static_cast<unsigned char>(character - 'A' + 'a')] = static_cast<std::uint8_t>(i);
        }
    }

    unsigned operator[](char character) const { return values[static_cast<unsigned char>(character)]; }

    std::array<std::uint8_t, 256> values;
};

constexpr SDecodingTable HexTable(HexAlphabet, true);
constexpr SDecodingTable Base32Table(Base32Alphabet, true);
constexpr SDecodingTable Base64Table(Base64Alphabet, false);

/// Writes each group of bytes as a group of characters of equal bits, the last one filled up with "=".
template <unsigned BytesPerGroup, unsigned BitsPerCharacter>
unsigned EncodeGroups(std::string_view alphabet, char* out, const void* source, unsigned count) {
    constexpr unsigned charactersPerGroup = BytesPerGroup * 8 / BitsPerCharacter;
    const auto* bytes = static_cast<const std::uint8_t*>(source);
    char* const begin = out;
    for (unsigned done = 0; done < count; done += BytesPerGroup) {
        const unsigned used = count - done < BytesPerGroup ? count - done : BytesPerGroup;
        std::uint64_t bits = 0;
        for (unsigned i = 0; i < BytesPerGroup; ++i)
            bits = bits << 8 | (i < used ? bytes[done + i] : 0u);
        const unsigned characters = (used * 8 + BitsPerCharacter - 1) / BitsPerCharacter;
        for (unsigned i = 0; i < charactersPerGroup; ++i) {
            const unsigned shift = (charactersPerGroup - 1 - i) * BitsPerCharacter;
            *out++ = i < characters ? alphabet[bits >> shift & ((1u << BitsPerCharacter) - 1)] : '=';
        }
    }
    return static_cast<unsigned>(out - begin);
}

/// How many bytes a base64 group gives.
unsigned GetBase64GroupSize(const char* group) {
    return group[3] != '=' ? 3 : group[2] != '=' ? 2 : 1;
}

/// How many bytes of a base32 group count.
unsigned GetBase32GroupSize(const char* group) {
    if (group[7] != '=')
        return 5;
    if (group[6] != '=')
        return 4;
    if (group[4] != '=')
        return 3;
    return group[2] != '=' ? 2 : 1;
}

struct SXmlEntity {
    char character;
    std::string_view text;
};

constexpr SXmlEntity XmlEntities[] = {{'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}, {'"', "&quot;"}, {'\'', "&apos;"}};

}

char* CTextEncoder::Base64Encode(const void* bytes, unsigned count) {
    const std::size_t length = (std::size_t{count} + 2) / 3 * 4;
    char* text = new char[length + 1];
    EncodeGroups<3, 6>(Base64Alphabet, text, bytes, count);
    text[length] = 0;
    return text;
}

unsigned CTextEncoder::HexEncode(char* out, const void* bytes, unsigned count) {
    return EncodeGroups<1, 4>(HexAlphabet, out, bytes, count);
}

unsigned CTextEncoder::Base32Encode(char* out, const void* bytes, unsigned count) {
    return EncodeGroups<5, 5>(Base32Alphabet, out, bytes, count);
}

char* CTextEncoder::XmlEscape(const char* text) {
    if (!text || !*text)
        return nullptr;
    const std::string_view source = text;
    std::string escaped;
    for (std::size_t at = 0; at < source.size(); ++at) {
        if (source.substr(at, 3) == "&#x") {
            const std::size_t end = std::min(source.find(';', at), source.size() - 1);
            escaped += source.substr(at, end - at);
            at = end;
        }
        const char character = source[at];
        const SXmlEntity* entity = std::find_if(std::begin(XmlEntities), std::end(XmlEntities),
                                                [&](const SXmlEntity& each) { return each.character == character; });
        if (entity != std::end(XmlEntities)) {
            escaped += entity->text;
        } else if (character > 0 && character < 32) {
            char reference[8];
            std::snprintf(reference, sizeof reference, "&#x%02X;", character);
            escaped += reference;
        } else {
            escaped += character;
        }
    }
    return DuplicateText(escaped);
}

unsigned CTextDecoder::Base64DecodedSize(const char* text, unsigned length) {
    if (!text || length % 4)
        return 0;
    unsigned size = 0;
    for (unsigned at = 0; at < length; at += 4)
        size += GetBase64GroupSize(text + at);
    return size;
}

unsigned CTextDecoder::Base64Decode(char* out, const char* text) {
    const std::size_t length = text ? std::strlen(text) : 0;
    if (!out || length % 4)
        return 0;
    char* const begin = out;
    for (const char* group = text; group != text + length; group += 4) {
        const unsigned a = Base64Table[group[0]], b = Base64Table[group[1]];
        const unsigned c = Base64Table[group[2]], d = Base64Table[group[3]];
        const unsigned size = GetBase64GroupSize(group);
        *out++ = static_cast<char>(a << 2 | b >> 4);
        if (size > 1)
            *out++ = static_cast<char>(b << 4 | c >> 2);
        if (size > 2)
            *out++ = static_cast<char>(c << 6 | d);
    }
    return static_cast<unsigned>(out - begin);
}

char* CTextDecoder::Base64DecodeAlloc(const char* text, unsigned& size) {
    const std::size_t length = text ? std::strlen(text) : 0;
    if (!text || length % 4)
        return nullptr;
    size = Base64DecodedSize(text, static_cast<unsigned>(length));
    char* bytes = new char[size];
    Base64Decode(bytes, text);
    return bytes;
}

char* CTextDecoder::Base64DecodeAlloc(const char* text, std::size_t& size) {
    unsigned decoded = 0;
    char* bytes = Base64DecodeAlloc(text, decoded);
    size = decoded;
    return bytes;
}

unsigned CTextDecoder::HexDecode(char* out, const char* text, unsigned length) {
    if (!out || !text || length % 2)
        return 0;
    for (unsigned i = 0; i < length / 2; ++i)
        out[i] = static_cast<char>(HexTable[text[2 * i]] << 4 | HexTable[text[2 * i + 1]]);
    return length / 2;
}

unsigned CTextDecoder::Base32Decode(char* out, const char* text, unsigned length) {
    if (!out || !text || length % 8)
        return 0;
    unsigned size = 0;
    for (const char* group = text; group != text + length; group += 8) {
        std::uint64_t bits = 0;
        for (int i = 0; i < 8; ++i)
            bits = bits << 5 | (group[i] == '=' ? 0 : Base32Table[group[i]] & 31);
        for (int shift = 32; shift >= 0; shift -= 8)
            *out++ = static_cast<char>(bits >> shift);
        size += GetBase32GroupSize(group);
    }
    return size;
}

const char* CTextDecoder::DecodeXmlReference(const char* at, char& out, int& decoded) {
    decoded = 0;
    if (at[1] == '#' && at[2]) {
        const bool isHex = at[2] == 'x';
        const char* digit = at + (isHex ? 3 : 2);
        const char* end = std::strchr(digit, ';');
        if (!end)
            return nullptr;
        const unsigned base = isHex ? 16 : 10;
        unsigned code = 0;
        for (; digit != end; ++digit) {
            const unsigned value = HexTable[*digit];
            if (value >= base)
                return nullptr;
            code = code * base + value;
        }
        // Only the low eight bits count; unsigned overflow leaves them right for hexadecimal and decimal numbers alike.
        out = static_cast<char>(code);
        decoded = 1;
        return end + 1;
    }
    for (const SXmlEntity& entity : XmlEntities) {
        if (std::strncmp(at, entity.text.data(), entity.text.size()) != 0)
            continue;
        out = entity.character;
        decoded = 1;
        return at + entity.text.size();
    }
    return at + 1;
}

const char* CTextDecoder::DecodeXmlChar(const char* at, char& out, int& decoded) {
    if (*at == '&')
        return DecodeXmlReference(at, out, decoded);
    out = *at;
    decoded = 1;
    return at + 1;
}

char* CTextDecoder::XmlUnescape(const char* text) {
    std::string result;
    char character = 0;
    int decoded = 0;
    while (text && *text) {
        text = DecodeXmlChar(text, character, decoded);
        if (decoded)
            result += character;
    }
    return result.empty() ? nullptr : DuplicateText(result);
}

}
