#include "script/ScriptText.h"

#include <set>

#include "script/AngelScript.h"
#include "tests/core/CommaLocale.h"
#include "tests/script/ScriptFixture.h"
#include <angelscript/scriptarray.h>
#include <angelscript/scriptfile.h>
#include <angelscript/scriptstdstring.h>

namespace Nexel::AngelScriptEngine {
namespace {

using CScriptTextTest = CScriptTest;

std::multiset<std::string> GetDeclarations(asIScriptEngine& engine, const char* typeName) {
    std::multiset<std::string> declarations;
    const asITypeInfo* type = engine.GetTypeInfoByName(typeName);
    for (asUINT index = 0; index < type->GetMethodCount(); ++index)
        declarations.insert(type->GetMethodByIndex(index)->GetDeclaration(false, true, true));
    for (asUINT index = 0; index < type->GetPropertyCount(); ++index)
        declarations.insert(type->GetPropertyDeclaration(index));
    return declarations;
}

/// Scripts are written for the library's own types.
TEST_F(CScriptTextTest, HasEverythingThatTheAddOnsHave) {
    asIScriptEngine* library = asCreateScriptEngine();
    RegisterStdString(library);
    RegisterScriptArray(library, true);
    RegisterStdStringUtils(library);
    AngelScript::RegisterScriptFile(library);
    asIScriptEngine& own = *engine.GetEngine();
    for (const char* type : {"string", "file"})
        EXPECT_EQ(GetDeclarations(own, type), GetDeclarations(*library, type));
    for (asUINT index = 0; index < library->GetGlobalFunctionCount(); ++index) {
        const char* declaration = library->GetGlobalFunctionByIndex(index)->GetDeclaration(true, true, true);
        EXPECT_TRUE(own.GetGlobalFunctionByDecl(declaration)) << declaration;
    }
    library->ShutDownAndRelease();
}

TEST_F(CScriptTextTest, Works) {
    const struct {
        const char* expression;
        const char* result;
    } cases[] = {
        {"'' + 0.1 + ' ' + 1e10 + ' ' + 123456789.0 + ' ' + 1e-7 + ' ' + 0.5f", "0.1 1e+10 1.23457e+08 1e-07 0.5"},
        {"'' + true + int8(-3) + uint(7)", "true-37"},
        {"1 + string('x') + 2", "1x2"},
        {"1.5 + string('x')", "1.5x"},
        {"formatInt(42, '', 6) + formatInt(42, 'l', 6) + formatInt(42, '0', 6) + formatInt(-42, '0', 6) + formatInt(42, '+', 6)",
         "    4242    000042-00042   +42"},
        {"formatInt(255, 'h', 6) + formatInt(255, 'H0', 6) + formatInt(-5, 'h') + formatInt(-5)", "    ff0000FFfffffffffffffffb-5"},
        {"formatUInt(uint64(-1))", "18446744073709551615"},
        {"formatFloat(3.14159, '', 10, 2) + formatFloat(3.14159) + formatFloat(3.14159, 'l', 6, 2) + '|'", "      3.1433.14  |"},
        {"formatFloat(-3.14159, '0', 10, 2) + formatFloat(3.14159, 'e', 12, 2) + formatFloat(3.14159, 'E')",
         "-000003.14    3.14e+003E+00"},
        {"formatFloat(1e300, '', 0, 4000000000).length() + ''", "1376"},
        {"parseInt('-42abc') + ' ' + parseInt('ff', 16) + ' ' + parseInt('12', 8) + ' ' + parseInt('x') + ' ' + parseInt('+7')",
         "-42 255 0 0 7"},
        {"parseUInt('42abc') + ' ' + parseUInt('-42') + ' ' + parseUInt('FF', 16)", "42 0 255"},
        {"parseFloat('3.25xyz') + ' ' + parseFloat(' 1e3') + ' ' + parseFloat('abc') + ' ' + parseFloat('-.5')", "3.25 1000 0 -0.5"},
        {"string('hello').substr(1) + string('hello').substr(1, 2) + string('hello').substr(9, 2)", "elloel"},
        {"string('hello').findFirst('l') + ' ' + string('hello').findFirst('z') + ' ' + string('hello').findLast('l')", "2 -1 3"},
        {"string('hello').findLast('l', 2) + ' ' + string('hello').findFirstOf('ol') + ' ' + string('hello').findLastNotOf('ol')",
         "2 2 1"},
        {"'' + (string('a') < 'b') + (string('a') == 'a') + string('b').opCmp('a')", "truetrue1"},
        {"join(string('a,b,,c').split(','), '-') + string('').split(',').length() + string('abc').split('').length()", "a-b--c11"},
    };
    for (const bool comma : {false, true}) {
        const std::unique_ptr<CCommaLocale> locale(comma ? new CCommaLocale : nullptr);
        for (const auto& each : cases) {
            std::string text = "print(" + std::string(each.expression) + ");";
            std::replace(text.begin(), text.end(), '\'', '"');
            EXPECT_EQ(Run(text), std::string(each.result) + "\n") << each.expression;
        }
    }

    EXPECT_EQ(Run("uint count; parseInt(\"-42abc\", 10, count); print(\"\" + count);"), "3\n");
    EXPECT_EQ(Run("string s = \"hello\"; s += s; s.insert(2, s); s[0] = s[1]; s.erase(3, 14); print(s);"), "eehllo\n");
    EXPECT_EQ(Run("string s = \"hello\"; s.erase(3); s.resize(2); print(s + s.length() + s.isEmpty());"), "he2false\n");
    for (const char* text : {"string s = \"a\"; s[1] = 1;", "string s = \"a\"; s.insert(2, \"b\");", "string s = \"a\"; s.erase(2);"})
        EXPECT_EQ(Run(text).substr(0, 23), "Exception: Out of range") << text;
}

TEST_F(CScriptTextTest, WorksWithTheOtherTypes) {
    EXPECT_EQ(Run("dictionary d = {{\"one\", 1}, {\"two\", \"zwei\"}}; string text; d.get(\"two\", text);"
                  "array<string>@ keys = d.getKeys(); keys.sortAsc(); print(text + keys[0] + keys[1] + keys.find(\"two\"));"),
              "zweionetwo1\n");
    EXPECT_EQ(Run("any a(string(\"kept\")); string text; a.retrieve(text); print(text);"), "kept\n");
}

}
}
