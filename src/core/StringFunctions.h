#pragma once

#include <string_view>

namespace Nexel::Core {

class CCharString;

/// A new text, to be released with `delete[]`.
[[nodiscard]] char* DuplicateText(std::string_view text);

// Functions on plain texts. A null text is accepted wherever a text is read: it has no characters and holds nothing.

int StrLength(const char* text);
/// Two nulls are equal; null and a text are not.
bool StrEquals(const char* first, const char* second);

// Searches answer an index, or -1.
int StrFindChar(const char* text, char character, int start = 0);
/// The last occurrence at or before `start`; 0 or less: from the end.
int StrReverseFindChar(const char* text, char character, int start = 0);
int StrFind(const char* text, const char* pattern, int start = 0);
/// How many characters stand between `start` and the first one that is in the set (or the end).
int StrFindOneOf(const char* text, const char* characters, int start = 0);

// These answer how many characters were read. Numbers beyond 32 bits become the nearest limit.
int StrToInt(const char* text, int* value, int base = 10);
/// A number as the user writes it, in the notation of the process's locale.
int StrToDouble(const char* text, double* value);
/// A number as documents, skins and formulas write it: with a point in every locale.
int StrToDoubleClassic(const char* text, double* value);

/// Decimal text without any grouping, in every locale.
void IntToString(const int& value, CCharString& text, bool allowShrink = false);

void StrToUpper(char* text);
void StrToLower(char* text);
/// Makes the first character upper case.
void StrCapitalize(char* text);

bool StrHasWildcard(const char* text);
/// '*' in the pattern stands for any characters, every other character for itself.
/// Both texts end at `stop` as well, unless it is 0. Only A to Z are folded when the case doesn't count.
bool StrMatchWildcard(const char* text, const char* pattern, bool caseSensitive = true, char stop = 0);

}
