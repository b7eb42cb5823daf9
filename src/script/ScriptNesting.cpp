#include "script/ScriptNesting.h"

#include <vector>

#include "script/AngelScript.h"

namespace Nexel::AngelScriptEngine {
namespace {

// What each takes of the compiler's stack or time, in a unit of which 2000 fit into a megabyte. Threads have eight.
constexpr int kMaxWeight = 8000;
constexpr int kBracketWeight = 10;
constexpr int kConditionWeight = 20;
constexpr int kAssignmentWeight = 3;
constexpr int kStatementWeight = 3;
constexpr int kOperatorWeight = 1;

struct SLevel {
    int statements = 0;
    int expression = 0;
};

bool IsStatement(std::string_view token) {
    for (const char* word : {"if", "for", "while", "do", "switch", "try", "catch"})
        if (token == word)
            return true;
    return false;
}

}

bool IsCompilable(const asIScriptEngine& engine, std::string_view text) {
    std::vector<SLevel> levels(1);
    int weight = 0;
    bool ended = false;
    while (!text.empty()) {
        asUINT length = 0;
        const asETokenClass kind = engine.ParseToken(text.data(), text.size(), &length);
        if (length == 0)
            break;
        // The library counts the missing end of a text, too.
        const std::string_view token = text.substr(0, length);
        text.remove_prefix(token.size());
        if (kind == asTC_COMMENT || kind == asTC_WHITESPACE)
            continue;

        // Only an else goes on with the statement before it.
        if (ended && token != "else") {
            weight -= levels.back().statements;
            levels.back().statements = 0;
        }
        ended = false;
        if (kind != asTC_KEYWORD)
            continue;

        int& expression = levels.back().expression;
        const auto add = [&](int& sum, int amount) { sum += amount, weight += amount; };
        const auto endExpression = [&] { add(levels.back().expression, -levels.back().expression); };
        if (token == "(" || token == "[" || token == "{") {
            add(expression, kBracketWeight);
            levels.emplace_back();
        } else if (token == ")" || token == "]" || token == "}") {
            weight -= levels.back().statements + levels.back().expression;
            if (levels.size() > 1) {
                levels.pop_back();
                add(levels.back().expression, -kBracketWeight);
            } else {
                levels.back() = {};
            }
            if (token == "}")
                endExpression(), ended = true;
        } else if (token == ";" || token == ",") {
            endExpression();
            ended = token == ";";
        } else if (IsStatement(token)) {
            add(levels.back().statements, kStatementWeight);
        } else {
            add(expression, token == "?" ? kConditionWeight : token == "=" ? kAssignmentWeight : kOperatorWeight);
        }
        if (weight > kMaxWeight)
            return false;
    }
    return true;
}

}
