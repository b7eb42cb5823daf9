#include "core/StringFunctions.h"

#include <locale.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <string_view>

#include "core/CharString.h"

namespace Nexel::Core {

namespace {

int ToIndex(std::size_t position) {
    return position == std::string_view::npos ? -1 : static_cast<int>(position);
}

std::string_view ViewWithTerminator(const char* text) {
    return {text, std::strlen(text) + 1};
}

char FoldCase(char character) {
    return character >= 'A' && character <= 'Z' ? static_cast<char>(character - 'A' + 'a') : character;
}

template <class Convert>
void ConvertEach(char* text, Convert convert) {
    for (; text && *text; ++text)
        *text = static_cast<char>(convert(static_cast<unsigned char>(*text)));
}

}

char* DuplicateText(std::string_view text) {
    char* const copy = new char[text.size() + 1];
    copy[text.copy(copy, text.size())] = 0;
    return copy;
}

int StrLength(const char* text) {
    return text ? static_cast<int>(std::strlen(text)) : 0;
}

bool StrEquals(const char* first, const char* second) {
    return first == second || (first && second && std::strcmp(first, second) == 0);
}

int StrFindChar(const char* text, char character, int start) {
    return text ? ToIndex(ViewWithTerminator(text).find(character, static_cast<std::size_t>(start))) : -1;
}

int StrReverseFindChar(const char* text, char character, int start) {
    if (!text)
        return -1;
    return ToIndex(ViewWithTerminator(text).rfind(character, start > 0 ? static_cast<std::size_t>(start) : std::string_view::npos));
}

int StrFind(const char* text, const char* pattern, int start) {
    if (!text || !pattern || start < 0 || start >= StrLength(text))
        return -1;
    return ToIndex(std::string_view(text).find(pattern, static_cast<std::size_t>(start)));
}

int StrFindOneOf(const char* text, const char* characters, int start) {
    if (start < 0 || start >= StrLength(text))
        return -1;
    return static_cast<int>(std::strcspn(text + start, characters ? characters : ""));
}

int StrToInt(const char* text, int* value, int base) {
    if (!text)
        return 0;
    char* end = const_cast<char*>(text);
    const long number = std::strtol(text, &end, base);
    *value = static_cast<int>(std::clamp<long>(number, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
    return static_cast<int>(end - text);
}

int StrToDouble(const char* text, double* value) {
    if (!text)
        return 0;
    char* end = nullptr;
    *value = std::strtod(text, &end);
    return static_cast<int>(end - text);
}

int StrToDoubleClassic(const char* text, double* value) {
    static const locale_t classic = newlocale(LC_ALL_MASK, "C", nullptr);
    if (!text)
        return 0;
    char* end = nullptr;
    *value = strtod_l(text, &end, classic);
    return static_cast<int>(end - text);
}

void IntToString(const int& value, CCharString& text, bool allowShrink) {
    char digits[16];
    *std::to_chars(digits, digits + sizeof digits - 1, value).ptr = 0;
    text.Set(digits, allowShrink);
}

void StrToUpper(char* text) {
    ConvertEach(text, [](int character) { return std::toupper(character); });
}

void StrToLower(char* text) {
    ConvertEach(text, [](int character) { return std::tolower(character); });
}

void StrCapitalize(char* text) {
    if (text && *text)
        *text = static_cast<char>(std::toupper(static_cast<unsigned char>(*text)));
}

bool StrHasWildcard(const char* text) {
    return text && std::strchr(text, '*');
}

bool StrMatchWildcard(const char* text, const char* pattern, bool caseSensitive, char stop) {
    const auto isEnd = [stop](const char* at) { return !*at || *at == stop; };
    const auto isSame = [caseSensitive](char a, char b) { return a == b || (!caseSensitive && FoldCase(a) == FoldCase(b)); };
    text = text ? text : "";
    pattern = pattern ? pattern : "";
    // After a mismatch only the latest '*' needs to take in another character: earlier ones can't do better.
    const char* afterStar = nullptr;
    const char* retryAt = nullptr;
    while (!isEnd(text)) {
        if (!isEnd(pattern) && *pattern == '*') {
            afterStar = ++pattern;
            retryAt = text;
        } else if (!isEnd(pattern) && isSame(*text, *pattern)) {
            ++text;
            ++pattern;
        } else if (afterStar) {
            pattern = afterStar;
            text = ++retryAt;
        } else {
            return false;
        }
    }
    while (!isEnd(pattern) && *pattern == '*')
        ++pattern;
    return isEnd(pattern);
}

}
