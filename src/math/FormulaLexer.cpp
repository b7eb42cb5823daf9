#include "math/FormulaLexer.h"

#include <cstdio>

namespace {

bool IsDigit(int c) {
    return c >= '0' && c <= '9';
}

bool IsHexDigit(int c) {
    return IsDigit(c) || (c >= 'A' && c <= 'F') || (c >= 'a' && c <= 'f');
}

bool StartsName(int c) {
    return c == '$' || c == '_' || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

bool ContinuesName(int c) {
    return StartsName(c) || IsDigit(c) || c == '.';
}

bool IsSpace(int c) {
    return c == ' ' || c == '\t' || c == '\n' || c == '\f' || c == '\r';
}

EFormulaToken GetNameType(std::string_view name) {
    if (name == "or")
        return EFormulaToken::OR;
    if (name == "and")
        return EFormulaToken::AND;
    if (name == "not")
        return EFormulaToken::NOT;
    if (name == "true" || name == "false")
        return EFormulaToken::BOOLEAN;
    return EFormulaToken::IDENT;
}

// A text full of foreign characters must not flood the host's log.
constexpr int kMaxReports = 4;

}

SFormulaToken FormulaLexer::Next() {
    for (;;) {
        while (IsSpace(Peek()))
            ++m_position;
        SFormulaToken token;
        token.position = m_position;
        if (m_position >= m_text.size())
            return token;

        if (Scan(token.type)) {
            token.text = m_text.substr(token.position, m_position - token.position);
            return token;
        }

        if (++m_errorCount <= kMaxReports) {
            std::fprintf(stderr, "formula: no token at character %zu\n", token.position + 1);
        }
        if (m_position < m_text.size())
            ++m_position;
    }
}

bool FormulaLexer::Scan(EFormulaToken& type) {
    const int first = Peek();
    if (IsDigit(first) || first == '.')
        return ScanNumber(type);
    if (StartsName(first)) {
        const std::size_t start = m_position;
        while (ContinuesName(Peek()))
            ++m_position;
        type = GetNameType(m_text.substr(start, m_position - start));
        return true;
    }

    const auto accept = [&](EFormulaToken accepted) {
        ++m_position;
        type = accepted;
        return true;
    };
    switch (first) {
    case '(': return accept(EFormulaToken::OPEN);
    case ')': return accept(EFormulaToken::CLOSE);
    case ',': return accept(EFormulaToken::COMMA);
    case '+': return accept(EFormulaToken::PLUS);
    case '-': return accept(EFormulaToken::MINUS);
    case '*': return accept(EFormulaToken::MULT);
    case '/': return accept(EFormulaToken::DIV);
    case '%': return accept(EFormulaToken::MOD);
    case '^': return accept(EFormulaToken::POW);
    case '|': accept(EFormulaToken::OR); return Accept('|');
    case '&': accept(EFormulaToken::AND); return Accept('&');
    case '=':
        accept(EFormulaToken::EQUALS);
        Accept('=');
        return true;
    case '!':
        accept(EFormulaToken::NOT);
        if (Accept('='))
            type = EFormulaToken::NOTEQUALS;
        return true;
    case '<':
        accept(EFormulaToken::LTH);
        if (Accept('='))
            type = EFormulaToken::LTEQ;
        else if (Accept('>'))
            type = EFormulaToken::NOTEQUALS;
        return true;
    case '>':
        accept(EFormulaToken::GT);
        if (Accept('='))
            type = EFormulaToken::GTEQ;
        return true;
    case '\'': accept(EFormulaToken::STRING); return ScanString();
    case '#': accept(EFormulaToken::DATETIME); return ScanDate();
    default: return false;
    }
}

bool FormulaLexer::ScanNumber(EFormulaToken& type) {
    type = EFormulaToken::INTEGER;
    while (IsDigit(Peek()))
        ++m_position;
    if (!Accept('.'))
        return true;

    type = EFormulaToken::FLOAT;
    if (!IsDigit(Peek()))
        return false;
    while (IsDigit(Peek()))
        ++m_position;
    return true;
}

bool FormulaLexer::ScanString() {
    while (Peek() >= ' ') {
        if (Accept('\''))
            return true;
        if (!Accept('\\'))
            ++m_position;
        else if (!ScanEscape())
            return false;
    }
    return false;
}

bool FormulaLexer::ScanEscape() {
    if (Accept('u')) {
        for (int i = 0; i < 4; ++i) {
            if (!IsHexDigit(Peek()))
                return false;
            ++m_position;
        }
        return true;
    }
    return Accept('\'') || Accept('\\') || Accept('n') || Accept('r') || Accept('t');
}

bool FormulaLexer::ScanDate() {
    const std::size_t end = m_text.find('#', m_position);
    m_position = end == std::string_view::npos ? m_text.size() : end + 1;
    return end != std::string_view::npos;
}

int FormulaLexer::Peek() const {
    return m_position < m_text.size() ? static_cast<unsigned char>(m_text[m_position]) : -1;
}

bool FormulaLexer::Accept(char character) {
    if (Peek() != static_cast<unsigned char>(character))
        return false;
    ++m_position;
    return true;
}
