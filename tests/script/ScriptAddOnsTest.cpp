#include <algorithm>
#include <locale>
#include <thread>

#include "tests/core/CommaLocale.h"
#include "tests/script/ScriptFixture.h"

namespace Nexel::AngelScriptEngine {
namespace {

using CScriptAddOnsTest = CScriptTest;

struct CGermanNumbers : std::numpunct<char> {
    char do_decimal_point() const override { return ','; }
    char do_thousands_sep() const override { return '.'; }
    std::string do_grouping() const override { return "\3"; }
};

TEST_F(CScriptAddOnsTest, NumbersAreTheSameInEveryHost) {
    const CCommaLocale comma;
    const std::locale outer = std::locale::global(std::locale(std::locale::classic(), new CGermanNumbers));
    const struct {
        const char* expression;
        const char* result;
    } cases[] = {
        {"'' + 0.1 + ' ' + 0.5f + ' ' + -12345 + ' ' + uint(12345)", "0.1 0.5 -12345 12345"},
        {"formatInt(-42, '0', 6) + formatUInt(255, 'H', 3)", "-00042 FF"},
        {"formatFloat(3.14159, '', 6, 2) + formatFloat(3.14159, 'e', 9, 2)", "  3.14 3.14e+00"},
        {"formatFloat(-1e300, '', 0, 2)", "-1.00e+300"},
        {"parseFloat('3.25xyz') + ' ' + parseFloat('3,25')", "3.25 3"},
    };
    for (const auto& each : cases) {
        std::string text = "print(" + std::string(each.expression) + ");";
        std::replace(text.begin(), text.end(), '\'', '"');
        EXPECT_EQ(Run(text), std::string(each.result) + "\n") << each.expression;
    }
    std::locale::global(outer);
}

TEST_F(CScriptAddOnsTest, MisuseOnlyStopsTheScript) {
    ASSERT_TRUE(engine.AddScriptSection("a", "class CPlain {} class CFailing { CFailing() { int zero = 0; zero = 1 / zero; } }"));
    ASSERT_TRUE(engine.Build());
    const struct {
        const char* text;
        const char* messages;
    } cases[] = {
        {"string s; s.insert(2, s);", "Exception: Out of range"},
        {"try { string s; s.erase(2); } catch { print(\"caught\"); }", "caught"},
        {"formatInt(1, \"\", 4294967276);", "Exception: The width or precision is too large"},
        {"any a(1); a.retrieve(null);", "Exception: Invalid argument"},
        {"CPlain plain; ref r(plain); r.opCast(plain);", "Exception: Invalid argument"},
        {"try { array<double> a(4000000000); } catch {}", "Exception: Too large array size"},
        {"try { array<CFailing> a(2); } catch {}", "Exception: An exception occurred in a nested call"},
        {"print(join(\"a,b\".split(\"\"), \"-\") + join(\"a,,b\".split(\",\"), \"-\"));", "a,ba--b"},
    };
    for (const auto& each : cases) {
        const std::string messages = Run(each.text);
        EXPECT_TRUE(messages.starts_with(each.messages)) << each.text << "\n" << messages;
    }
}

TEST_F(CScriptAddOnsTest, EnginesOnOtherThreadsShareTheirConstants) {
    const auto work = [] {
        for (int round = 0; round < 5; ++round) {
            CASEngine own;
            ASSERT_TRUE(own.Initialize());
            EXPECT_TRUE(
                own.Execute("for (int i = 0; i < 100; ++i) { double x; eval(\"parseFloat(\\\"\" + i + \".5\\\")\").retrieve(x);"
                            "int right = x == i + 0.5 ? 1 : 0; right = 1 / right; }"));
        }
    };
    const std::jthread first(work), second(work);
}

TEST_F(CScriptAddOnsTest, WorkTogether) {
    EXPECT_EQ(Run("dictionary d = {{\"one\", 1}, {\"two\", \"zwei\"}}; string text; d.get(\"two\", text);"
                  "array<string>@ keys = d.getKeys(); keys.sortAsc(); print(text + keys[0] + keys[1] + keys.find(\"two\"));"),
              "zweionetwo1\n");
    EXPECT_EQ(Run("any a(string(\"kept\")); string text; a.retrieve(text); print(text);"), "kept\n");
}

}
}
