#pragma once

#include <cstddef>

namespace Nexel::Core {

// Bytes as text and back: base64 (byte blocks in documents), hexadecimal, base32, and XML character references.
// Everything is stateless. New arrays are released with `delete[]`.

class CTextEncoder {
public:
    CTextEncoder() = delete;

    /// A new text, empty for no bytes.
    static char* Base64Encode(const void* bytes, unsigned count);

    // These write no terminating zero and answer how many characters they wrote.
    static unsigned HexEncodedSize(unsigned count) { return 2 * count; }
    static unsigned HexEncode(char* out, const void* bytes, unsigned count);
    static unsigned Base32EncodedSize(unsigned count) { return (count / 5 + (count % 5 ? 1 : 0)) * 8; }
    static unsigned Base32Encode(char* out, const void* bytes, unsigned count);

    /// A new text with markup and control characters escaped; null for an empty text. What follows "&#x" stays as it is
    /// up to the next ";", so text from outside must not come to its place in a document through here.
    static char* XmlEscape(const char* text);
};

/// Characters outside an alphabet are not detected: check what comes out.
class CTextDecoder {
public:
    CTextDecoder() = delete;

    /// 0 for a length that is not a multiple of 4.
    static unsigned Base64DecodedSize(const char* text, unsigned length);
    /// Answers how many bytes it wrote: the size above.
    static unsigned Base64Decode(char* out, const char* text);
    /// A new array of exactly the decoded size; null, and the size as it was, when the length is not a multiple of 4.
    static char* Base64DecodeAlloc(const char* text, unsigned& size);
    /// The same, but the size becomes 0 when there is no result.
    static char* Base64DecodeAlloc(const char* text, std::size_t& size);

    static unsigned HexDecodedSize(unsigned length) { return length % 2 ? 0 : length / 2; }
    /// 0 for an odd length.
    static unsigned HexDecode(char* out, const char* text, unsigned length);

    /// The room to reserve; padding is not looked at.
    static unsigned Base32DecodedSize(unsigned length) { return length % 8 ? 0 : length / 8 * 5; }
    /// Writes 5 bytes a group and answers how many of them count.
    static unsigned Base32Decode(char* out, const char* text, unsigned length);

    /// `at` is an ampersand. Answers the place after the reference, with its character in `out` and 1 in `decoded`;
    /// after a lone ampersand with 0 in `decoded`; or null for a malformed character reference.
    static const char* DecodeXmlReference(const char* at, char& out, int& decoded);
    /// The same for any character, which stands for itself unless it is an ampersand.
    static const char* DecodeXmlChar(const char* at, char& out, int& decoded);
    /// A new text, null when nothing was decoded. A lone ampersand is dropped; a malformed reference ends the text.
    static char* XmlUnescape(const char* text);
};

}
