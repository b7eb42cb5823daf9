#include "core/CharString.h"

#include <cctype>
#include <cstdarg>
#include <cstdio>
#include <new>
#include <string_view>

#include "core/StringFunctions.h"

namespace Nexel::Core {

namespace {

/// A text that can't be counted ends like one that can't be stored.
int ToLength(std::int64_t length) {
    if (length >= std::numeric_limits<int>::max())
        throw std::bad_alloc();
    return static_cast<int>(length);
}

int ToLength(const char* text) {
    return ToLength(static_cast<std::int64_t>(std::strlen(text)));
}

int ToIndex(std::size_t position) {
    return position == std::string_view::npos ? -1 : static_cast<int>(position);
}

std::string_view View(const CCharString& text) {
    return {text.GetString(), static_cast<std::size_t>(text.GetLength())};
}

std::string_view ViewWithTerminator(const CCharString& text) {
    return {text.GetString(), static_cast<std::size_t>(text.GetLength()) + 1};
}

}

CCharString::CCharString(const char* text) {
    Set(text);
}

CCharString::CCharString(char* text, bool adopt) {
    if (adopt)
        Attach(text);
    else
        Set(text);
}

CCharString::CCharString(const CCharString& other) : Base() {
    Set(other);
}

CCharString& CCharString::operator=(const char* text) {
    Set(text);
    return *this;
}

CCharString& CCharString::operator=(const CCharString& other) {
    Set(other);
    return *this;
}

void CCharString::Set(const char* text, bool allowShrink) {
    if (text)
        Assign(text, ToLength(text), allowShrink);
    else
        Attach(nullptr);
}

void CCharString::Set(const CCharString& other, bool allowShrink) {
    if (other.IsEmpty())
        Clear(allowShrink);
    else if (&other != this)
        Assign(other.m_data, other.GetLength(), allowShrink);
}

void CCharString::Attach(char* text) {
    Adopt(text, text ? ToLength(text) : 0);
}

char* CCharString::Detach() {
    char* text = m_data;
    m_data = nullptr;
    m_size = m_capacity = 0;
    return text;
}

char* CCharString::Duplicate() const {
    return DuplicateText({GetString(), static_cast<std::size_t>(GetLength())});
}

void CCharString::Reserve(int length, bool allowShrink) {
    const int size = std::max(m_size, 1);
    const bool wasEmpty = m_size == 0;
    SetSize(std::max(length + 1, size), allowShrink);
    SetSize(size);
    if (wasEmpty)
        m_data[0] = 0;
}

void CCharString::Clear(bool allowShrink) {
    SetSize(0, allowShrink);
    if (m_data)
        m_data[0] = 0;
}

const char* CCharString::GetAt(int index) const {
    return index >= 0 && index <= GetLength() ? GetString() + index : nullptr;
}

bool CCharString::operator==(const CCharString& other) const {
    return std::strcmp(GetString(), other.GetString()) == 0;
}

bool CCharString::operator==(const char* text) const {
    return std::strcmp(GetString(), text ? text : "") == 0;
}

bool CCharString::operator<(const CCharString& other) const {
    return std::strcmp(GetString(), other.GetString()) < 0;
}

int CCharString::Find(char character, int start) const {
    return ToIndex(ViewWithTerminator(*this).find(character, static_cast<std::size_t>(start)));
}

int CCharString::Find(const char* pattern, int start) const {
    if (!pattern || start >= GetLength())
        return -1;
    return ToIndex(View(*this).find(pattern, static_cast<std::size_t>(start)));
}

int CCharString::ReverseFind(char character, int start) const {
    // A negative start is beyond every end, where the search begins at the end.
    return ToIndex(ViewWithTerminator(*this).rfind(character, static_cast<std::size_t>(start)));
}

int CCharString::FindOneOf(const char* characters, int start) const {
    if (start < 0 || start >= m_size)
        return -1;
    return static_cast<int>(std::strcspn(GetString() + start, characters ? characters : ""));
}

int CCharString::Count(const char* pattern) const {
    const std::string_view searched = pattern ? pattern : "";
    if (searched.empty())
        return 0;
    const std::string_view text = View(*this);
    int count = 0;
    for (std::size_t at = 0; (at = text.find(searched, at)) != std::string_view::npos; at += searched.size())
        ++count;
    return count;
}

bool CCharString::ToInt(int* value, int base) const {
    return StrToInt(GetString(), value, base) > 0;
}

bool CCharString::ToDouble(double* value) const {
    return StrToDouble(GetString(), value) > 0;
}

void CCharString::Append(const char* text, bool allowShrink) {
    if (text && *text)
        Append(text, ToLength(text), allowShrink);
}

void CCharString::Append(const CCharString& other, bool allowShrink) {
    if (!other.IsEmpty())
        Append(other.m_data, other.GetLength(), allowShrink);
}

void CCharString::Append(const char* bytes, int count, bool allowShrink) {
    if (!bytes || count < 0)
        return;
    const int length = GetLength();
    const std::ptrdiff_t ownOffset = Holds(bytes) ? bytes - m_data : -1;
    SetSize(ToLength(std::int64_t{length} + count) + 1, allowShrink);
    std::memmove(m_data + length, ownOffset < 0 ? bytes : m_data + ownOffset, static_cast<std::size_t>(count));
    m_data[length + count] = 0;
}

void CCharString::Insert(const char* text, int position) {
    const int length = GetLength();
    if (!text || !*text || position < 0 || position > length)
        return;
    if (Holds(text)) {
        const CCharString copy(text);
        Insert(copy.GetString(), position);
        return;
    }
    const int count = ToLength(text);
    SetSize(ToLength(std::int64_t{length} + count) + 1);
    std::memmove(m_data + position + count, m_data + position, static_cast<std::size_t>(length - position));
    std::memcpy(m_data + position, text, static_cast<std::size_t>(count));
    m_data[length + count] = 0;
}

void CCharString::Truncate(int length, bool allowShrink) {
    length = std::max(length, 0);
    if (length >= GetLength())
        return;
    m_data[length] = 0;
    SetSize(length + 1, allowShrink);
}

void CCharString::SetLeft(const CCharString& source, int count, bool allowShrink) {
    if (count < 1)
        Attach(nullptr);
    else
        Assign(source.GetString(), std::min(count, source.GetLength()), allowShrink);
}

void CCharString::SetSubString(const CCharString& source, int start, int end, bool allowShrink) {
    const int last = source.GetLength() - 1;
    start = std::max(start, 0);
    if (end == -1 || end > last)
        end = last;
    if (start > last)
        Attach(nullptr);
    else if (end < start)
        Clear(allowShrink);
    else
        Assign(source.m_data + start, end - start + 1, allowShrink);
}

void CCharString::GetSubString(int start, int end, CCharString& result) const {
    result.SetSubString(*this, start, end);
}

int CCharString::Replace(const char* pattern, const char* replacement) {
    const int count = Count(pattern);
    if (count == 0)
        return 0;
    const std::string_view text = View(*this), searched = pattern, inserted = replacement ? replacement : "";
    const auto growth = static_cast<std::int64_t>(inserted.size()) - static_cast<std::int64_t>(searched.size());
    const int length = ToLength(GetLength() + growth * count);
    if (length == 0) {
        Attach(nullptr);
        return count;
    }
    char* const result = new char[static_cast<std::size_t>(length) + 1];
    char* out = result;
    std::size_t copied = 0;
    for (std::size_t at; (at = text.find(searched, copied)) != std::string_view::npos; copied = at + searched.size()) {
        out = std::copy(text.begin() + copied, text.begin() + at, out);
        out = std::copy(inserted.begin(), inserted.end(), out);
    }
    out = std::copy(text.begin() + copied, text.end(), out);
    *out = 0;
    Adopt(result, length);
    return count;
}

void CCharString::Format(const char* format, ...) {
    // Arguments may lie in this text, so that it stays until everything is printed.
    char buffer[512];
    std::va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(buffer, sizeof buffer, format, arguments);
    va_end(arguments);
    if (length < 0)
        return;
    if (length < static_cast<int>(sizeof buffer)) {
        Assign(buffer, length, false);
        return;
    }
    CCharString result;
    result.Reserve(length);
    va_start(arguments, format);
    std::vsnprintf(result.m_data, static_cast<std::size_t>(length) + 1, format, arguments);
    va_end(arguments);
    Assign(result.m_data, length, false);
}

void CCharString::ToLower() {
    StrToLower(m_data);
}

void CCharString::ToUpper() {
    StrToUpper(m_data);
}

void CCharString::Split(char separator, TIArgCommand<const char*>& callback) const {
    CCharString segment;
    for (int start = 0, end; start < GetLength(); start = end + 1) {
        end = Find(separator, start);
        if (end < 0)
            end = GetLength();
        if (end == start)
            continue;
        segment.SetSubString(*this, start, end - 1);
        callback.Execute(segment.GetString());
    }
}

void CCharString::Assign(const char* bytes, int count, bool allowShrink) {
    if (Holds(bytes)) {
        std::memmove(m_data, bytes, static_cast<std::size_t>(count));
        SetSize(count + 1, allowShrink);
    } else {
        // New storage needs nothing of the old text.
        Storage::SetSize(count + 1, allowShrink);
        std::memcpy(m_data, bytes, static_cast<std::size_t>(count));
    }
    m_data[count] = 0;
}

void CCharString::Adopt(char* buffer, int length) {
    if (buffer != m_data)
        delete[] m_data;
    m_data = buffer;
    m_size = m_capacity = buffer ? length + 1 : 0;
}

bool CCharString::Holds(const char* bytes) const {
    return m_data && bytes >= m_data && bytes < m_data + m_capacity;
}

}
