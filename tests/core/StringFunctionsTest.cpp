#include <climits>

#include <gtest/gtest.h>

#include "core/CharString.h"
#include "core/StringFunctions.h"
#include "tests/core/CommaLocale.h"

using namespace Nexel::Core;

TEST(StringFunctions, AcceptNull) {
    int number = 5;
    double real = 5.0;
    EXPECT_EQ(StrLength(nullptr), 0);
    EXPECT_TRUE(StrEquals(nullptr, nullptr));
    EXPECT_FALSE(StrEquals(nullptr, ""));
    EXPECT_EQ(StrFindChar(nullptr, 'a'), -1);
    EXPECT_EQ(StrReverseFindChar(nullptr, 'a'), -1);
    EXPECT_EQ(StrFind(nullptr, "a"), -1);
    EXPECT_EQ(StrFindOneOf(nullptr, "a"), -1);
    EXPECT_EQ(StrToInt(nullptr, &number), 0);
    EXPECT_EQ(StrToDouble(nullptr, &real), 0);
    EXPECT_EQ(number + real, 10.0);
    StrToUpper(nullptr);
    StrCapitalize(nullptr);
    EXPECT_FALSE(StrHasWildcard(nullptr));
}

TEST(StringFunctions, Search) {
    EXPECT_EQ(StrReverseFindChar("a/b/c", '/'), 3) << "0 is the end here";
    EXPECT_EQ(StrReverseFindChar("a/b/c", '/', 2), 1);
    EXPECT_EQ(StrFindChar("a/b/c", '/', 2), 3);
    EXPECT_EQ(StrFindChar("a/b/c", '/', 9), -1);
    EXPECT_EQ(StrFind("abab", "ab", 1), 2);
    EXPECT_EQ(StrFind("abab", "ab", 4), -1);
    EXPECT_EQ(StrFindOneOf("ab;c", ";,", 1), 1);
}

TEST(StringFunctions, ReadIntegersWithinTheirLimits) {
    struct SCase {
        const char* text;
        int base;
        int value;
        int length;
    };
    const SCase cases[] = {{"  42x", 10, 42, 4},
                           {"x", 10, 0, 0},
                           {"FF8000", 16, 0xFF8000, 6},
                           {"99999999999", 10, INT_MAX, 11},
                           {"-99999999999", 10, INT_MIN, 12},
                           {"", 10, 0, 0}};
    for (const SCase& each : cases) {
        int value = 77;
        EXPECT_EQ(StrToInt(each.text, &value, each.base), each.length) << each.text;
        EXPECT_EQ(value, each.value) << each.text;
        EXPECT_EQ(CCharString(each.text).ToInt(&value, each.base), each.length > 0) << each.text;
    }
}

TEST(StringFunctions, DocumentsHaveAPointInEveryLocale) {
    double value = 0.0;
    EXPECT_EQ(StrToDoubleClassic("-0.5dB", &value), 4);
    EXPECT_EQ(value, -0.5);

    const CCommaLocale locale;
    if (!locale.IsSet())
        GTEST_SKIP() << "no locale with a decimal comma can be had";
    EXPECT_EQ(StrToDoubleClassic("0.25", &value), 4);
    EXPECT_EQ(value, 0.25);
    EXPECT_EQ(StrToDouble("0,75", &value), 4);
    EXPECT_EQ(value, 0.75);
    CCharString text;
    IntToString(-1234567, text);
    EXPECT_EQ(text, "-1234567");
}

TEST(StringFunctions, WriteIntegers) {
    CCharString text;
    for (const int value : {0, -1234567, INT_MIN, INT_MAX}) {
        IntToString(value, text);
        EXPECT_EQ(text, std::to_string(value).c_str());
    }
}

TEST(StringFunctions, ChangeCase) {
    char text[] = "gain 2\xC3\xA4";
    StrCapitalize(text);
    EXPECT_STREQ(text, "Gain 2\xC3\xA4");
    StrToUpper(text);
    EXPECT_STREQ(text, "GAIN 2\xC3\xA4");
    StrToLower(text);
    EXPECT_STREQ(text, "gain 2\xC3\xA4");
}

TEST(StringFunctions, MatchWildcards) {
    struct SCase {
        const char* text;
        const char* pattern;
        bool caseSensitive;
        char stop;
        bool matches;
    };
    // clang-format off
    const SCase cases[] = {
        {"Track 12", "t*2", false, 0, true},   {"Track 12", "t*2", true, 0, false}, {"abc", "a?c", true, 0, false},
        {"name.ext", "n*e", true, '.', true},  {"name.ext", "n*x", true, '.', false}, {"", "*", true, 0, true},
        {"", "", true, 0, true},               {"a", "", true, 0, false},           {"abab", "*ab", true, 0, true},
        {"abcabd", "*abd", true, 0, true},     {"aXbXc", "a*b*d", true, 0, false},  {"abc", "abc*", true, 0, true},
        {"abc", "a**c", true, 0, true},        {"abc", "abcd", true, 0, false},     {"a]", "A}", false, 0, false},
    };
    // clang-format on
    for (const SCase& each : cases)
        EXPECT_EQ(StrMatchWildcard(each.text, each.pattern, each.caseSensitive, each.stop), each.matches)
            << each.text << " against " << each.pattern;
}
