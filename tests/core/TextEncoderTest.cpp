#include <cstring>
#include <memory>
#include <string>

#include <gtest/gtest.h>

#include "core/TextEncoder.h"

using namespace Nexel::Core;

namespace {

const std::string None = "(none)";

std::string Take(char* text) {
    const std::unique_ptr<char[]> owned(text);
    return text ? text : None;
}

}

TEST(TextEncoder, Base64) {
    // clang-format off
    const std::pair<std::string, const char*> cases[] = {
        {"", ""},         {"\x01", "AQ=="},        {"\x01\x02", "AQI="},          {"\x01\x02\x03", "AQID"},
        {"abcd", "YWJjZA=="}, {"\xFF\xFE\xFD", "//79"}, {"content{971F2261-2DC1-4dcb-9D31-CA9FBF3448FC}",
                                                       "Y29udGVudHs5NzFGMjI2MS0yREMxLTRkY2ItOUQzMS1DQTlGQkYzNDQ4RkN9"}};
    // clang-format on
    for (const auto& [bytes, text] : cases) {
        EXPECT_EQ(Take(CTextEncoder::Base64Encode(bytes.data(), static_cast<unsigned>(bytes.size()))), text);
        unsigned size = 99;
        const std::unique_ptr<char[]> decoded(CTextDecoder::Base64DecodeAlloc(text, size));
        ASSERT_TRUE(decoded);
        EXPECT_EQ(std::string(decoded.get(), size), bytes);
        EXPECT_EQ(CTextDecoder::Base64DecodedSize(text, static_cast<unsigned>(std::strlen(text))), bytes.size());
    }
}

TEST(TextEncoder, Base64RefusesOtherLengths) {
    char out[8] = "kept";
    unsigned size = 99;
    std::size_t secondSize = 99;
    for (const char* text : {static_cast<const char*>(nullptr), "AQI", "AQIDA"}) {
        EXPECT_EQ(CTextDecoder::Base64DecodeAlloc(text, size), nullptr);
        EXPECT_EQ(size, 99u);
        EXPECT_EQ(CTextDecoder::Base64DecodeAlloc(text, secondSize), nullptr);
        EXPECT_EQ(secondSize, 0u);
        EXPECT_EQ(CTextDecoder::Base64Decode(out, text), 0u);
    }
    EXPECT_EQ(CTextDecoder::Base64DecodedSize("AQI", 3), 0u);
    EXPECT_STREQ(out, "kept");
    // Nothing outside the alphabet may read outside the tables either.
    EXPECT_EQ(CTextDecoder::Base64Decode(out, "\xFF\x80\xC3\xA4"), 3u);
}

TEST(TextEncoder, HexAndBase32) {
    char out[32] = {};
    EXPECT_EQ(CTextEncoder::HexEncode(out, "\x0A\xFF", 2), 4u);
    EXPECT_STREQ(out, "0AFF");
    EXPECT_EQ(CTextDecoder::HexDecode(out, "0aFf", 4), 2u);
    EXPECT_EQ(std::string(out, 2), "\x0A\xFF");
    EXPECT_EQ(CTextDecoder::HexDecode(out, "abc", 3), 0u);

    const std::pair<std::string, std::string> cases[] = {{"", ""},
                                                         {"f", "MY======"},
                                                         {"fo", "MZXQ===="},
                                                         {"foo", "MZXW6==="},
                                                         {"foob", "MZXW6YQ="},
                                                         {"fooba", "MZXW6YTB"},
                                                         {"foobar", "MZXW6YTBOI======"}};
    for (const auto& [bytes, text] : cases) {
        const auto size = static_cast<unsigned>(bytes.size()), length = static_cast<unsigned>(text.size());
        EXPECT_EQ(CTextEncoder::Base32EncodedSize(size), length);
        EXPECT_EQ(CTextEncoder::Base32Encode(out, bytes.data(), size), length);
        EXPECT_EQ(std::string(out, length), text);
        EXPECT_EQ(CTextDecoder::Base32Decode(out, text.data(), length), size);
        EXPECT_EQ(std::string(out, size), bytes);
    }
    EXPECT_EQ(CTextDecoder::Base32Decode(out, "my======", 8), 1u);
    EXPECT_EQ(*out, 'f');
    EXPECT_EQ(CTextDecoder::Base32Decode(out, "MY", 2), 0u);
}

TEST(TextEncoder, EscapesXml) {
    const std::pair<const char*, std::string> cases[] = {{"a<b & \"c\"", "a&lt;b &amp; &quot;c&quot;"},
                                                         {"it's>", "it&apos;s&gt;"},
                                                         {"\t\n", "&#x09;&#x0A;"},
                                                         {"&#x41;&", "&#x41;&amp;"},
                                                         {"&#x4<", "&#x4&lt;"},
                                                         {"&#x", "&#x"},
                                                         {"\xC3\xA4", "\xC3\xA4"},
                                                         {"", None}};
    for (const auto& [text, escaped] : cases)
        EXPECT_EQ(Take(CTextEncoder::XmlEscape(text)), escaped) << text;
    EXPECT_EQ(CTextEncoder::XmlEscape(nullptr), nullptr);
}

TEST(TextEncoder, UnescapesXml) {
    const std::pair<const char*, std::string> cases[] = {{"&lt;&#65;&#x42;&amp;", "<AB&"},
                                                         {"&quot;&apos;&gt;", "\"'>"},
                                                         {"a&b", "ab"},
                                                         {"&lt", "lt"},
                                                         {"a&#x4G;b", "a"},
                                                         {"a&#4A;b", "a"},
                                                         {"a&#65", "a"},
                                                         {"a&#x", "a"},
                                                         {"a&#", "a#"},
                                                         {"a&#;b", "a"},
                                                         {"&#x141;", "A"},
                                                         {"&#4294967361;", "A"},
                                                         {"&#x4G;", None},
                                                         {"", None}};
    for (const auto& [text, plain] : cases)
        EXPECT_EQ(Take(CTextDecoder::XmlUnescape(text)), plain) << text;
}
