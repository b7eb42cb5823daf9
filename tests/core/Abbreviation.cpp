#include "core/Abbreviation.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

using namespace Nexel::CoreUtilities;

TEST(Abbreviation, ShortensInStages) {
    const struct {
        const char* text;
        int length;
        bool aggressive;
        const char* expected;
    } cases[] = {
        {"Mix", 8, false, "Mix"},
        {"Input Gain", 10, false, "Input Gain"},
        {"A B C D", 5, false, "A BCD"},
        {"Input Gain", 8, false, "InputGan"},
        {"Output Level", 6, false, "OtptLl"},
        {"Output Level", 3, false, "OtL"},
        {"Output Level", 2, false, "OL"},
        {"Gain (L)", 5, false, "Gn(L)"},
        {"Low-Cut", 6, true, "LowCut"},
        {"Low-Cut", 6, false, "Low-Ct"},
        {"Press", 3, false, "Prs"},
        {"ABCDEF", 4, false, "ABCD"},
        {"      ", 3, false, "   "},
        {"Left / Mid", 5, true, "LftMd"},
        {"Lead - Vocal", 2, true, "LV"},
        {"- ... !", 0, true, ""},
        {"\u00DC\u00DC\u00DC", 5, false, "\u00DC\u00DC"},
        {"Word", 0, false, ""},
        {"Word", -3, false, ""},
    };
    for (const auto& item : cases) {
        const Nexel::Core::CCharString result = AbbreviateString(item.text, item.length, nullptr, item.aggressive);
        EXPECT_STREQ(result.GetString(), item.expected) << item.text << " " << item.length;
    }
}

TEST(Abbreviation, LeavesWholeCharactersOfAnyText) {
    const std::string characters[] = {" ", " ", "-", "/", ".", "(", "a", "e", "l", "l", "L", "7", "\u00E9", "\u30C3", "\U0001F3B8"};
    std::mt19937 random(1);
    for (int round = 0; round < 20000; ++round) {
        std::vector<std::string> parts(random() % 14);
        std::string text;
        for (std::string& part : parts)
            text += part = characters[random() % std::size(characters)];
        const int length = static_cast<int>(random() % (text.size() + 3)) - 1;
        const std::string result = AbbreviateString(text.c_str(), length, nullptr, round % 2).GetString();

        SCOPED_TRACE('"' + text + "\" in " + std::to_string(length) + ": " + result);
        const int wanted = std::clamp<int>(length, 0, text.size());
        ASSERT_LE(std::ssize(result), wanted);
        ASSERT_GE(std::ssize(result), wanted - 3);
        std::string_view rest = result;
        for (const std::string& part : parts)
            if (rest.starts_with(part))
                rest.remove_prefix(part.size());
        ASSERT_EQ(rest, "");
    }
}

TEST(Abbreviation, SubstitutesOnlyWhatIsTooLong) {
    Substitutions substitutions;
    substitutions["Frequency"] = "Freq";
    EXPECT_STREQ(AbbreviateString("Frequency 1", 11, &substitutions, false).GetString(), "Frequency 1");
    EXPECT_STREQ(AbbreviateString("Frequency 1", 6, &substitutions, false).GetString(), "Freq 1");
    EXPECT_STREQ(AbbreviateString("Frequency 1", 4, &substitutions, false).GetString(), "Frq1");
}

TEST(Abbreviation, PacksTheLastFourDigits) {
    EXPECT_EQ(IntToFourCharCode(0), 0x30303030u);
    EXPECT_EQ(IntToFourCharCode(7), 0x30303037u);
    EXPECT_EQ(IntToFourCharCode(12345), 0x32333435u);
    EXPECT_EQ(IntToFourCharCode(-5), 0x30302d35u);
}
