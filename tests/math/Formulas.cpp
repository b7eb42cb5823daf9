#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <string>

#include "Fixtures.h"
#include "tests/core/CommaLocale.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "math/Formula.h"
#include "math/FormulaParser.h"
#include "math/Function.h"

namespace Nexel::Math {
namespace {

/// The tree as text: (operator operand operand), names and calls with their type.
std::string Print(const CFormulaNode& node) {
    if (node.GetChildCount() == 0 && node.GetType() != EFormulaToken::IDENT)
        return std::string(node.GetText());
    std::string text = node.GetType() == EFormulaToken::IDENT ? "call:" : "(";
    text += node.GetText();
    if (node.GetType() == EFormulaToken::PARAM)
        return std::string(node.GetChild(0).GetText());
    for (int i = 0; i < node.GetChildCount(); ++i)
        text += (i == 0 && text[0] != '(' ? "(" : " ") + Print(node.GetChild(i));
    return text + (node.GetChildCount() > 0 ? ")" : "()");
}

/// Null for a syntax error.
std::string Parse(const std::string& formula) {
    FormulaLexer lexer(formula);
    FormulaParser parser(lexer);
    const CFormulaNode* tree = parser.Parse();
    EXPECT_EQ(tree == nullptr, parser.GetErrorCount() > 0);
    return tree ? Print(*tree) : "error";
}

TEST(FormulaLanguage, Trees) {
    const struct {
        const char* formula;
        const char* tree;
    } cases[] = {
        {"1 + 2 * 3", "(+ 1 (* 2 3))"},
        {"(1 + 2) * 3", "(* (+ 1 2) 3)"},
        {"1 - 2 - 3", "(- (- 1 2) 3)"},
        {"2 ^ 3 ^ 2", "(^ (^ 2 3) 2)"},
        {"-2 ^ 2", "(^ (NEGATE 2) 2)"},
        {"2 ^ -1", "(^ 2 (NEGATE 1))"},
        {"-(-x)", "(NEGATE (NEGATE x))"},
        {"not a or b and c = d < e + f * g ^ !h", "(or (not a) (and b (= c (< d (+ e (* f (^ g (! h))))))))"},
        {"a < b <= c > d >= e", "(>= (> (<= (< a b) c) d) e)"},
        {"a || b && c == d != e <> f", "(|| a (&& b (<> (!= (== c d) e) f)))"},
        {"f() + g(1, x, -2)", "(+ call:f() call:g(1 x (NEGATE 2)))"},
        {"or.x + true_ + orbit + or1 + OR + $gain", "(+ (+ (+ (+ (+ or.x true_) orbit) or1) OR) $gain)"},
        {"a or(b)", "(or a b)"},
        {".5 + 1.25", "(+ .5 1.25)"},
        {"'it\\'s \\u00e9' = #1.2.2003#", "(= 'it\\'s \\u00e9' #1.2.2003#)"},
        {"\ttrue\r\n+\ffalse ", "(+ true false)"},
        // Foreign characters are passed over.
        {"x + ?2", "(+ x 2)"},
        {"x & + 2", "(+ x 2)"},
        {"x \x80\xff+ 2", "(+ x 2)"},
        {"x ? 2", "error"},
        {"x + 1.", "error"},
        {"x 'never closed", "x"},
        {"x #never closed", "x"},
        {"x '\\q' ", "x"},
        {"", "error"},
        {"  ", "error"},
        {"--x", "error"},
        {"-!x", "error"},
        {"f(1,)", "error"},
        {"f(,1)", "error"},
        {"1e3", "error"},
        {"x y", "error"},
        {"(1", "error"},
        {"1)", "error"},
        {"* 2", "error"},
        {"1 +", "error"},
        {"f(1", "error"},
    };
    for (const auto& [formula, tree] : cases)
        EXPECT_EQ(Parse(formula), tree) << formula;
}

TEST(Formulas, Constants) {
    // clang-format off
    const struct {
        const char* formula;
        double value;
    } cases[] = {
        {"2 ^ 10", 1024}, {"2 ^ 3 ^ 2", 64}, {"-2 ^ 2", 4},       {"7 % 2", 1},           {"true + true", 2},
        {"!0.5", 0},      {"not 0", 1},      {"pi", 3.141592653589793}, {"min(3, 2) + max(3, 2)", 5}, {"1 < 2 < 3", 1},
        {"abs(-3) * sqrt(16)", 12},          {"2 or 0 and 0", 1}, {"round(2.5) + floor(-0.5) + ceil(0.5)", 3},
        {"exp(0) + log(1) + cosh(0) + sinh(0) + tanh(0) + cos(0) + sin(0) + tan(0)", 3},
    };
    // clang-format on
    for (const auto& [formula, value] : cases) {
        const std::unique_ptr<IConstant> constant(CreateConstantFromFormula(formula));
        ASSERT_TRUE(constant) << formula;
        EXPECT_EQ(constant->GetValue(), value) << formula;
    }
}

TEST(Formulas, VariablesByName) {
    const std::unique_ptr<IFunction> root(CreateFunctionFromFormula("sqrt(t) * 2", "t"));
    ASSERT_TRUE(root);
    EXPECT_EQ(root->GetValue(9), 6);
    const std::unique_ptr<IBinaryFunction> product(CreateBinaryFunctionFromFormula("x * -y + 1", "x", "y"));
    ASSERT_TRUE(product);
    EXPECT_EQ(product->GetValue(3, 4), -11);
    const std::unique_ptr<IBinaryFunction> first(CreateBinaryFunctionFromFormula("a", "a", "a"));
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetValue(3, 4), 3);
    const std::unique_ptr<IFunction> stored = WriteAndRead(*root);
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->GetValue(9), 6);
}

TEST(Formulas, WhatDoesNotBuild) {
    const std::string many = [] {
        std::string text = "1";
        for (int i = 0; i < 100000; ++i)
            text += "+1";
        return text;
    }();
    const std::string formulas[] = {
        "",
        "1 + (2",
        "PI",
        "y",
        "sin(x, 1)",
        "min(x)",
        "f()",
        "f(x)",
        "if(x, 1, 2)",
        "1 + 'a'",
        "#now#",
        many,
        std::string(100000, '(') + "x" + std::string(100000, ')'),
        std::string(1000000, '('),
        std::string(1000000, '?'),
    };
    for (const std::string& formula : formulas) {
        EXPECT_EQ(CreateFunctionFromFormula(formula.c_str(), "x"), nullptr) << formula.substr(0, 40);
    }
    EXPECT_EQ(CreateFunctionFromFormula(nullptr, "x"), nullptr);
    EXPECT_EQ(CreateFunctionFromFormula("x", nullptr), nullptr);
    EXPECT_EQ(CreateParametrizedConstantFromFormula(nullptr), nullptr);
    EXPECT_EQ(CreateParametrizedConstantFromFormula("a + if(b, 1, 2)"), nullptr);
}

TEST(Formulas, AsDeepAsPeopleWriteThem) {
    std::string sum = "x";
    for (int i = 0; i < 400; ++i)
        sum += " + 1";
    const std::unique_ptr<IFunction> function(CreateFunctionFromFormula(sum.c_str(), "x"));
    ASSERT_TRUE(function);
    EXPECT_EQ(function->GetValue(1), 401);
    EXPECT_EQ(Parse(std::string(400, '(') + "x" + std::string(400, ')')), "x");
}

// A library call whose argument fails was once tried again as a parameter, twice as often on every level.
TEST(Formulas, DeepFailuresAreQuick) {
    std::string formula = "'text'";
    for (int i = 0; i < 200; ++i)
        formula = (i % 2 ? "abs(" : "min(1, ") + formula + ")";
    EXPECT_EQ(CreateParametrizedFunctionFromFormula(formula.c_str(), "x"), nullptr);
}

TEST(Formulas, NumbersHaveAPointInEveryLocale) {
    const CCommaLocale locale;
    if (!locale.IsSet())
        GTEST_SKIP() << "no locale with a decimal comma can be had";
    const std::unique_ptr<IConstant> constant(CreateConstantFromFormula("0.5 + 1.25"));
    ASSERT_TRUE(constant);
    EXPECT_EQ(constant->GetValue(), 1.75);
}

std::set<std::string> GetNames(Containers::IConstValueIterator<const char*>* created) {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> iterator(created);
    std::set<std::string> names;
    for (iterator->First(); !iterator->IsEnd(); iterator->Next())
        EXPECT_TRUE(names.insert(iterator->GetValue()).second);
    return names;
}

using Names = std::set<std::string>;

TEST(ParametrizedFormulas, Constants) {
    const std::unique_ptr<TIParametrizedFunction<IConstant>> formula(CreateParametrizedConstantFromFormula("a + 2 * b * a"));
    ASSERT_TRUE(formula);
    EXPECT_EQ(GetNames(formula->CreateConstantParameterNamesIterator()), (Names{"a", "b"}));
    EXPECT_EQ(GetNames(formula->CreateFunctionParameterNamesIterator()), Names());
    EXPECT_EQ(formula->GetFunction()->GetValue(), 0);
    EXPECT_TRUE(formula->SetConstantParameter("a", 2));
    EXPECT_TRUE(formula->SetConstantParameter("b", 3));
    EXPECT_EQ(formula->GetFunction()->GetValue(), 14);
    EXPECT_FALSE(formula->SetConstantParameter("c", 3));
    EXPECT_FALSE(formula->SetConstantParameter(nullptr, 3));
    EXPECT_FALSE(formula->SetFunctionParameter("a", CConstantFunction(1)));
}

TEST(ParametrizedFormulas, Curves) {
    const int before = CCountedFunction::alive;
    {
        const std::unique_ptr<TIParametrizedFunction<IFunction>> formula(
            CreateParametrizedFunctionFromFormula("curve(x) + gain + curve(2 * x) + abs(0) * pi", "x"));
        ASSERT_TRUE(formula);
        EXPECT_EQ(GetNames(formula->CreateConstantParameterNamesIterator()), Names{"gain"});
        EXPECT_EQ(GetNames(formula->CreateFunctionParameterNamesIterator()), Names{"curve"});
        EXPECT_EQ(formula->GetFunction()->GetValue(1), 3);

        formula->SetConstantParameter("gain", 100);
        EXPECT_TRUE(formula->SetFunctionParameter("curve", CCountedFunction(5)));
        EXPECT_TRUE(formula->SetFunctionParameter("curve", CCountedFunction(10)));
        EXPECT_EQ(formula->GetFunction()->GetValue(1), 130);
        EXPECT_EQ(CCountedFunction::alive, before + 1) << "one copy serves both calls";

        const std::unique_ptr<IFunction> copy(formula->GetFunction()->Clone());
        formula->SetFunctionParameter("curve", CConstantFunction(0));
        EXPECT_EQ(copy->GetValue(1), 130);
    }
    EXPECT_EQ(CCountedFunction::alive, before);
}

TEST(ParametrizedFormulas, Surfaces) {
    const std::unique_ptr<TIParametrizedFunction<IBinaryFunction>> formula(
        CreateParametrizedBinaryFunctionFromFormula("surf(x, y) + sin(0, 0) + x(0)", "x", "y"));
    ASSERT_TRUE(formula);
    EXPECT_EQ(GetNames(formula->CreateBinaryFunctionParameterNamesIterator()), (Names{"surf", "sin"}));
    EXPECT_EQ(GetNames(formula->CreateFunctionParameterNamesIterator()), Names{"x"});
    EXPECT_EQ(formula->GetFunction()->GetValue(2, 4), 3);
    EXPECT_TRUE(formula->SetBinaryFunctionParameter("surf", TBinaryFunction<&FunctionsLibrary::Product>::GetInstance()));
    EXPECT_EQ(formula->GetFunction()->GetValue(2, 4), 8);
}

}
}
