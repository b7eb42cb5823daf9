#pragma once

#include <deque>
#include <string_view>
#include <vector>

#include "math/FormulaLexer.h"

/// A node of a formula's syntax tree.
///
/// | node | type, text | children |
/// |---|---|---|
/// | literal | the token's | none |
/// | name that stands for a value | `PARAM`, "PARAM" | an `IDENT` leaf with the name |
/// | unary minus | `NEGATE`, "NEGATE" | the operand |
/// | not | `NOT`, as written | the operand |
/// | binary operator | the operator's, as written | both operands |
/// | call | `IDENT`, the function's name | the arguments |
class CFormulaNode {
public:
    CFormulaNode(EFormulaToken type, std::string_view text) : m_type(type), m_text(text) {}

    EFormulaToken GetType() const { return m_type; }
    std::string_view GetText() const { return m_text; }
    int GetChildCount() const { return static_cast<int>(m_children.size()); }
    const CFormulaNode& GetChild(int index) const { return *m_children[index]; }

private:
    friend class FormulaParser;

    EFormulaToken m_type;
    std::string_view m_text;
    std::vector<const CFormulaNode*> m_children;
    /// Nodes on the longest way down, this one included.
    int m_depth = 1;
};

/// Builds the syntax tree of a formula, which is one expression.
///
/// Lowest precedence first: or; and; equal, not equal; less, greater; sum, difference; product, quotient, remainder;
/// power; unary minus and not. All binary operators group to the left, 2 ^ 3 ^ 2 is 64. The unary ones bind to what
/// follows directly, -2 ^ 2 is 4, and don't repeat without parentheses.
class FormulaParser {
public:
    /// How deep a formula may nest. A sum of many terms nests too, to the left. The tree, and the functions built from
    /// it, are walked recursively, and formulas come from outside.
    static constexpr int kMaxDepth = 500;

    explicit FormulaParser(FormulaLexer& lexer);

    /// The tree, which lives as long as the parser and the formula's text; null after a syntax error, which is
    /// reported on the standard error stream.
    const CFormulaNode* Parse();

    int GetErrorCount() const { return m_errorCount; }

private:
    /// Reads operands joined by binary operators of at least this level.
    const CFormulaNode* ParseExpression(int lowestLevel);
    const CFormulaNode* ParseUnary();
    const CFormulaNode* ParsePrimary();
    const CFormulaNode* ParseCall(std::string_view name);

    const CFormulaNode* Fail(const char* reason);
    CFormulaNode& Add(EFormulaToken type, std::string_view text);
    /// False when the tree gets too deep.
    bool AddChild(CFormulaNode& parent, const CFormulaNode* child);
    bool Accept(EFormulaToken type);

    FormulaLexer& m_lexer;
    SFormulaToken m_token;
    /// A deque keeps its nodes where they are.
    std::deque<CFormulaNode> m_nodes;
    int m_nesting = 0;
    int m_errorCount = 0;
};
