#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

#include "EventCounter.h"
#include "datamodel/EnumToText.h"
#include "datamodel/ParamDataToText.h"
#include "datamodel/ParamValueToText.h"
#include "datamodel/RatioToText.h"
#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kRefused = -12345.0;

std::string Show(const IParamValueToText& converter, double value) {
    return GetValueText(converter, value).GetString();
}

double Read(const IParamValueToText& converter, const char* text) {
    double value = kRefused;
    const bool understood = converter.TextToValue(text, value);
    EXPECT_EQ(understood, value != kRefused) << text;
    return value;
}

CParamValueToTextWithOffThreshold CutLow() {
    CParamValueToTextWithOffThreshold converter(5.01, "%.2f", "--", true, "{value}");
    converter.SetSignificantDigits(3);
    converter.SetDropTrailingZeros(true);
    converter.SetAddSpaceAfterValue(true);
    return converter;
}

TEST(ValueTexts, ReadsByValueType) {
    // clang-format off
    const struct {
        const char* text;
        int valueType;
        double value;
    } cases[] = {
        {" 2.5 dB", kReal, 2.5}, {"dB", kReal, kRefused},   {"", kReal, kRefused},
        {nullptr, kReal, kRefused}, {"nan", kReal, kRefused}, {"2.5", kInteger, 2.0},
        {"yes", kInteger, kRefused}, {"yes", kTwoState, 1.0}, {"no", kTrigger, 0.0},
        {"Yes", kTwoState, kRefused}, {"yes!", kTwoState, kRefused}, {"1x", kTwoState, 1.0},
        {"2", kTwoState, 2.0}, {"2.5", 7, 2.5},
    };
    // clang-format on
    for (const auto& c : cases) {
        double value = kRefused;
        EXPECT_EQ(TextToValue(c.text, value, c.valueType), c.value != kRefused);
        EXPECT_EQ(value, c.value) << (c.text ? c.text : "null") << " as " << c.valueType;
    }
}

// Formats come from skins.
TEST(ValueTexts, NeverFollowsAFormatThatReachesBeyondTheNumber) {
    // clang-format off
    const struct {
        const char* format;
        const char* text;
    } cases[] = {
        {"%+.1f", "+3.1"},   {"%05.1lf dB", "003.1 dB"}, {"100%% %g", "100% 3.14159"}, {"no number", "no number"},
        {"%s", "3.14"},      {"%n", "3.14"},             {"%*f", "3.14"},              {"%.*f", "3.14"},
        {"%f %f", "3.14"},   {"%d", "3.14"},             {"%Lf", "3.14"},              {"%", "3.14"},
        {"%1$f", "3.14"},    {"%9999999f", "3.14"},      {"%.9999999f", "3.14"},       {"%.1f %s", "3.14"},
        {"%lld", "3.14"},
    };
    // clang-format on
    for (const auto& c : cases)
        EXPECT_STREQ(FormatNumber(c.format, 3.14159).GetString(), c.text) << c.format;
    EXPECT_EQ(FormatNumber("%.600f", 1.0).GetLength(), 602);
}

TEST(ParamValueToText, FillsItsTemplate) {
    // clang-format off
    const struct {
        const char* content;
        const char* text;
    } cases[] = {
        {"{value} dB", "-6.0 dB"}, {"{{value}}", "{value}}"}, {"{unit}", "{unit}"}, {"x{a", "x{a"},
        {"{a{{b}", "{a{{b}"},      {"{a{value}", "{a{value}-6.0"}, {"a}b{value}{value}c", "a}b-6.0-6.0c"},
        {"{{{value}", "{-6.0"},    {"{", "{"}, {"", ""}, {"{a{b{c}", "{a{b{c}"},
    };
    // clang-format on
    for (const auto& c : cases) {
        EXPECT_EQ(Show(CParamValueToText("%.1f", false, c.content), -6.02), c.text);
        EXPECT_EQ(Show(CParamDataToText("%.1f", false, c.content), -6.02), std::string(c.content) == "{unit}" ? "" : c.text);
    }
}

TEST(ParamValueToText, ShowsFrequenciesAndReadsThemBack) {
    const CParamValueToTextWithOffThreshold converter = CutLow();
    const struct {
        double value;
        const char* text;
        double readBack;
    } cases[] = {
        {5.01, "--", 5.01},           {5.0100001, "5.01 ", 5.01},   {440.0, "440 ", 440.0},
        {999.4, "999 ", 999.0},       {999.6, "1.00 k", 1000.0},    {1500.0, "1.50 k", 1500.0},
        {12345.0, "12.3 k", 12300.0}, {15000.0, "15.0 k", 15000.0}, {6.0, "6.00 ", 6.0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Show(converter, c.value), c.text);
        EXPECT_DOUBLE_EQ(Read(converter, c.text), c.readBack) << c.text;
    }
    EXPECT_DOUBLE_EQ(Read(converter, "1.50 kHz"), 1500.0);
    EXPECT_DOUBLE_EQ(Read(converter, "1.50 k Hz"), 1500.0);
    EXPECT_DOUBLE_EQ(Read(converter, "1.50k"), 1500.0);
    EXPECT_DOUBLE_EQ(Read(converter, "1.50  k"), 1.5);
    EXPECT_DOUBLE_EQ(Read(converter, "5 ms"), 5.0);
    EXPECT_DOUBLE_EQ(Read(CParamValueToText("%.2f", true, "{value}"), "5.00 m"), 5.0);
    EXPECT_DOUBLE_EQ(Read(CParamValueToText("%.2f", false, "{value}"), "1.50k"), 1.5);
    EXPECT_EQ(Read(converter, "-"), kRefused);
}

TEST(ParamValueToText, ScalesToEngineeringPrefixes) {
    const CParamValueToText converter("%.2f", true, "{value}");
    // clang-format off
    const struct {
        double value;
        const char* text;
    } cases[] = {
        {1500.0, "1.50k"}, {1000.0, "1.00k"},  {999.0, "999.00"}, {0.5, "0.50"},      {0.002, "0.00"},
        {0.0005, "0.50m"}, {5e-7, "0.50\xC2\xB5"}, {2.5e6, "2.50M"},  {2.5e12, "2.50T"}, {-1500.0, "-1500.00"},
        {0.0, "0.00"},     {kInfinity, "inf"}, {1e15, "1000000000000000.00"},
    };
    // clang-format on
    for (const auto& c : cases) {
        EXPECT_EQ(Show(converter, c.value), c.text);
    }
    EXPECT_DOUBLE_EQ(Read(converter, "0.50\xC2\xB5"), 5e-7);
}

TEST(ParamValueToText, DropsTrailingZeros) {
    const struct {
        double value;
        const char* format;
        int digits;
        const char* text;
    } cases[] = {
        {2.0, "%.2f", 2, "2.0"},       {2.0, "%.2f", -1, "2"},
        {10.5, "%.2f", -1, "10.5"},    {100.0, "%.0f", -1, "100"},
        {1.5e10, "%g", -1, "1.5e+10"}, {0.0, "%.2f", -1, "0"},
        {2.0, "%.2f", 3, "2.00"},      {0.0, "%.2f", std::numeric_limits<int>::max(), "0.00"},
    };
    for (const auto& c : cases) {
        CParamValueToText converter(c.format, false, "{value}");
        converter.SetDropTrailingZeros(true);
        converter.SetSignificantDigits(c.digits);
        EXPECT_EQ(Show(converter, c.value), c.text);
    }
}

TEST(ParamValueToText, OffCeilingCoversNaNToo) {
    const CParamValueToTextWithOffCeiling converter(21999.99, "%.0f", "off", false, "{value}");
    EXPECT_EQ(Show(converter, 22000.0), "off");
    EXPECT_EQ(Show(converter, kNaN), "off");
    EXPECT_EQ(Show(converter, 21999.0), "21999");
    EXPECT_EQ(Read(converter, "off"), 21999.99);
}

TEST(ParamValueToText, FiresOnlyForRealChanges) {
    CParamValueToText converter("%.1f", false, "{value}");
    CEventCounter changes(converter.GetChangeEvent());
    converter.SetContent("a");
    converter.SetContent("a");
    converter.SetValueFormat("%.1f");
    converter.SetValueSuffix(false);
    EXPECT_EQ(changes.Take(), 1);
    converter.SetValueFormat(nullptr);
    converter.SetValueSuffix(true);
    EXPECT_EQ(changes.Take(), 2);
}

TEST(ParamDataToText, ShowsTheDescription) {
    CParamDataToText converter("%.1f", false, "{name}: {text_value} {unit} ({min}..{max}, {default}, {comment}) {value}");
    converter.SetParamInfo(CParamInfo(kTwoState, 0.0, 1.0, 0.0, "Listen", nullptr, "side chain", new CEnumToText("Off;On", 0)));
    EXPECT_EQ(Show(converter, 1.0), "Listen: On  (0.0..1.0, 0.0, side chain) 1.0");
    EXPECT_EQ(Read(converter, "on"), 1.0);
    EXPECT_EQ(Read(converter, "yes"), 1.0);

    const std::unique_ptr<IParamValueToText> clone(converter.Clone());
    EXPECT_EQ(Show(*clone, 1.0), ": 1.00  (0.0..0.0, 0.0, ) 1.0");
}

TEST(EnumToText, MapsLabelsAndIntegers) {
    CEnumToText converter("Off;On; Auto;", 0);
    // clang-format off
    const struct {
        double value;
        const char* text;
    } cases[] = {
        {0.0, "Off"},  {0.49, "Off"}, {0.5, "On"}, {-0.49, "Off"}, {-0.51, "Out Of Bounds"}, {2.0, " Auto"}, {3.0, ""},
        {4.0, "Out Of Bounds"}, {kNaN, "Out Of Bounds"}, {1e300, "Out Of Bounds"}, {-kInfinity, "Out Of Bounds"},
    };
    // clang-format on
    for (const auto& c : cases)
        EXPECT_EQ(Show(converter, c.value), c.text) << c.value;

    EXPECT_EQ(Read(converter, "on"), 1.0);
    EXPECT_EQ(Read(converter, "7"), 7.0);
    EXPECT_EQ(Read(converter, "Auto"), kRefused);
    EXPECT_EQ(Read(converter, nullptr), kRefused);
    converter.SetCaseSensitive(true);
    EXPECT_EQ(Read(converter, "on"), kRefused);

    EXPECT_EQ(Show(CEnumToText("", 0), 0.0), "Out Of Bounds");
    EXPECT_EQ(Show(CEnumToText("a;b", -1), -1.0), "a");
    EXPECT_EQ(Read(CEnumToText("a;b", -1), "B"), 0.0);
}

TEST(RatioToText, ShowsAndReadsRatios) {
    const CRatioToText converter("%.1f");
    const struct {
        double value;
        const char* text;
    } cases[] = {{0.0, "oo:1"}, {0.25, "4.0:1"}, {1.0, "1:1"}, {4.0, "1:4.0"}, {-0.5, "-2.0:1"}};
    for (const auto& c : cases) {
        EXPECT_EQ(Show(converter, c.value), c.text);
        EXPECT_EQ(Read(converter, c.text), c.value);
    }
    EXPECT_EQ(Show(converter, kNaN), "oo:1");
    EXPECT_EQ(Read(converter, "0:3"), 0.0);
    EXPECT_EQ(Read(converter, "3"), 3.0);
    EXPECT_EQ(Read(converter, "3:"), 3.0);
    EXPECT_EQ(Read(converter, "inf:inf"), kInfinity);
    EXPECT_EQ(Read(converter, "x:1"), kRefused);
}

}
}
