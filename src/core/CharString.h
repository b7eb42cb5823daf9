#pragma once

#include "core/DynamicVector.h"
#include "core/ICommand.h"

namespace Nexel::Core {

/// The owned text of the whole system: bytes, by convention UTF-8, with a terminating zero. Reading never gives null.
/// A null text that is handed in reads as the empty text.
///
/// `allowShrink` tells whether the buffer may become smaller; leave it out where a text is built in a loop.
/// Texts given away (Duplicate, Detach) are released with `delete[]`, and texts taken over come from `new char[]`.
class CCharString : public TDynamicVector<char, CExpGrowthStrategy, TMemoryCopier<char>> {
    using Base = TDynamicVector<char, CExpGrowthStrategy, TMemoryCopier<char>>;
    using Storage = TNCDynamicVector<char, CExpGrowthStrategy>;

public:
    CCharString() = default;
    CCharString(const char* text);
    /// With `adopt` the string takes the buffer itself, else it copies the text.
    CCharString(char* text, bool adopt);
    CCharString(const CCharString& other);
    CCharString(CCharString&& other) noexcept = default;

    CCharString& operator=(const char* text);
    CCharString& operator=(const CCharString& other);
    CCharString& operator=(CCharString&& other) noexcept = default;

    void Set(const char* text, bool allowShrink = true);
    void Set(const CCharString& other, bool allowShrink = true);

    void Attach(char* text);
    /// Gives the buffer away, null when there is none.
    [[nodiscard]] char* Detach();
    [[nodiscard]] char* Duplicate() const;

    /// Makes room for `length` characters; with `allowShrink` the text must not be longer than that.
    void Reserve(int length, bool allowShrink = false);
    void Clear(bool allowShrink = false);

    const char* GetString() const { return m_size < 2 ? "" : m_data; }
    const char* GetText() const { return GetString(); }
    char* GetBuffer() { return m_data; }
    int GetLength() const { return m_size > 0 ? m_size - 1 : 0; }
    bool IsEmpty() const { return m_size < 2; }
    /// The character at the index, the terminating zero included; null outside the text.
    const char* GetAt(int index) const;

    bool operator==(const CCharString& other) const;
    bool operator==(const char* text) const;
    /// The order of the bytes.
    bool operator<(const CCharString& other) const;

    // Searches start at an index of 0 or more and answer an index, or -1.
    int Find(char character, int start = 0) const;
    int Find(const char* pattern, int start = 0) const;
    /// The last occurrence at or before `start`; negative: from the end.
    int ReverseFind(char character, int start = -1) const;
    /// How many characters stand between `start` and the first one that is in the set (or the end).
    int FindOneOf(const char* characters, int start = 0) const;
    /// Occurrences that don't overlap; none of an empty pattern.
    int Count(const char* pattern) const;

    // True when the text begins with a number. The user's own notation counts: see StringFunctions.h for documents.
    bool ToInt(int* value, int base = 10) const;
    bool ToDouble(double* value) const;

    void Append(const char* text, bool allowShrink = false);
    void Append(const CCharString& other, bool allowShrink = false);
    void Append(const char* bytes, int count, bool allowShrink = false);
    /// Does nothing for a position outside the text.
    void Insert(const char* text, int position);
    void Truncate(int length, bool allowShrink = false);
    /// Becomes the first `count` characters of the source.
    void SetLeft(const CCharString& source, int count, bool allowShrink = false);
    /// Becomes the source's characters `start` to `end`, both included; `end` -1 is the source's end.
    void SetSubString(const CCharString& source, int start, int end, bool allowShrink = false);
    void GetSubString(int start, int end, CCharString& result) const;
    /// Replaces every occurrence, left to right, and answers how many there were.
    int Replace(const char* pattern, const char* replacement);
    /// As printf; the buffer grows when needed.
    void Format(const char* format, ...) __attribute__((format(printf, 2, 3)));
    void ToLower();
    void ToUpper();

    /// Calls back for every segment between separators that is not empty.
    void Split(char separator, TIArgCommand<const char*>& callback) const;

private:
    /// The bytes may lie in the own buffer.
    void Assign(const char* bytes, int count, bool allowShrink);
    void Adopt(char* buffer, int length);
    bool Holds(const char* bytes) const;
};

}
