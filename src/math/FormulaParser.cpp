#include "math/FormulaParser.h"

#include <algorithm>
#include <cstdio>

namespace {

/// Precedence of a binary operator, 0 for every other token.
int GetLevel(EFormulaToken type) {
    switch (type) {
    case EFormulaToken::OR: return 1;
    case EFormulaToken::AND: return 2;
    case EFormulaToken::EQUALS:
    case EFormulaToken::NOTEQUALS: return 3;
    case EFormulaToken::LTH:
    case EFormulaToken::LTEQ:
    case EFormulaToken::GT:
    case EFormulaToken::GTEQ: return 4;
    case EFormulaToken::PLUS:
    case EFormulaToken::MINUS: return 5;
    case EFormulaToken::MULT:
    case EFormulaToken::DIV:
    case EFormulaToken::MOD: return 6;
    case EFormulaToken::POW: return 7;
    default: return 0;
    }
}

}

FormulaParser::FormulaParser(FormulaLexer& lexer) : m_lexer(lexer), m_token(lexer.Next()) {}

const CFormulaNode* FormulaParser::Parse() {
    const CFormulaNode* tree = ParseExpression(1);
    if (tree && m_token.type != EFormulaToken::END_OF_FORMULA)
        return Fail("unexpected token");
    return tree;
}

const CFormulaNode* FormulaParser::ParseExpression(int lowestLevel) {
    // Counted on the way down too, because the tree shows its depth only on the way back and parentheses leave no node.
    if (m_nesting == kMaxDepth)
        return Fail("nested too deeply");
    ++m_nesting;
    const CFormulaNode* left = ParseUnary();
    while (left) {
        const int level = GetLevel(m_token.type);
        if (level == 0 || level < lowestLevel)
            break;

        CFormulaNode& operation = Add(m_token.type, m_token.text);
        m_token = m_lexer.Next();
        const CFormulaNode* right = ParseExpression(level + 1);
        left = AddChild(operation, left) && AddChild(operation, right) ? &operation : nullptr;
    }
    --m_nesting;
    return left;
}

const CFormulaNode* FormulaParser::ParseUnary() {
    const SFormulaToken token = m_token;
    if (!Accept(EFormulaToken::NOT) && !Accept(EFormulaToken::MINUS))
        return ParsePrimary();

    const bool isNot = token.type == EFormulaToken::NOT;
    CFormulaNode& operation = isNot ? Add(token.type, token.text) : Add(EFormulaToken::NEGATE, "NEGATE");
    return AddChild(operation, ParsePrimary()) ? &operation : nullptr;
}

const CFormulaNode* FormulaParser::ParsePrimary() {
    const SFormulaToken token = m_token;
    switch (token.type) {
    case EFormulaToken::STRING:
    case EFormulaToken::INTEGER:
    case EFormulaToken::FLOAT:
    case EFormulaToken::DATETIME:
    case EFormulaToken::BOOLEAN: m_token = m_lexer.Next(); return &Add(token.type, token.text);

    case EFormulaToken::IDENT: {
        m_token = m_lexer.Next();
        if (m_token.type == EFormulaToken::OPEN)
            return ParseCall(token.text);
        CFormulaNode& parameter = Add(EFormulaToken::PARAM, "PARAM");
        return AddChild(parameter, &Add(token.type, token.text)) ? &parameter : nullptr;
    }

    case EFormulaToken::OPEN: {
        m_token = m_lexer.Next();
        const CFormulaNode* content = ParseExpression(1);
        if (!content)
            return nullptr;
        return Accept(EFormulaToken::CLOSE) ? content : Fail("missing )");
    }

    default: return Fail("expected a value");
    }
}

const CFormulaNode* FormulaParser::ParseCall(std::string_view name) {
    m_token = m_lexer.Next();
    CFormulaNode& call = Add(EFormulaToken::IDENT, name);
    if (!Accept(EFormulaToken::CLOSE)) {
        do {
            if (!AddChild(call, ParseExpression(1)))
                return nullptr;
        } while (Accept(EFormulaToken::COMMA));
        if (!Accept(EFormulaToken::CLOSE))
            return Fail("missing )");
    }
    return &call;
}

const CFormulaNode* FormulaParser::Fail(const char* reason) {
    ++m_errorCount;
    std::fprintf(stderr, "formula: %s at character %zu\n", reason, m_token.position + 1);
    return nullptr;
}

CFormulaNode& FormulaParser::Add(EFormulaToken type, std::string_view text) {
    return m_nodes.emplace_back(type, text);
}

bool FormulaParser::AddChild(CFormulaNode& parent, const CFormulaNode* child) {
    if (!child)
        return false;
    parent.m_children.push_back(child);
    parent.m_depth = std::max(parent.m_depth, child->m_depth + 1);
    if (parent.m_depth <= kMaxDepth)
        return true;
    Fail("nested too deeply");
    return false;
}

bool FormulaParser::Accept(EFormulaToken type) {
    if (m_token.type != type)
        return false;
    m_token = m_lexer.Next();
    return true;
}
