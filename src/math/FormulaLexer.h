#pragma once

#include <cstddef>
#include <string_view>

/// The kinds of tokens and syntax tree nodes of a formula. The binary operators stand together, from `OR` to `POW`.
enum class EFormulaToken : int {
    END_OF_FORMULA = -1,
    /// Tree nodes only: the root over a name that stands for a value, and over the operand of a unary minus.
    PARAM = 4,
    NEGATE = 5,
    STRING = 6,
    OR = 7,
    AND = 8,
    EQUALS = 9,
    NOTEQUALS = 10,
    LTH = 11,
    LTEQ = 12,
    GT = 13,
    GTEQ = 14,
    PLUS = 15,
    MINUS = 16,
    MULT = 17,
    DIV = 18,
    MOD = 19,
    POW = 20,
    NOT = 21,
    INTEGER = 22,
    FLOAT = 23,
    DATETIME = 24,
    BOOLEAN = 25,
    IDENT = 26,
    OPEN = 31,
    CLOSE = 32,
    COMMA = 33,
};

struct SFormulaToken {
    EFormulaToken type = EFormulaToken::END_OF_FORMULA;
    /// As written, a part of the formula's text.
    std::string_view text;
    std::size_t position = 0;
};

/// Cuts a formula text into tokens.
///
/// | token | written as |
/// |---|---|
/// | number | `12`, `1.5`, `.5`; there is no exponent |
/// | name | letters, digits, `_`, `$` and `.`, not starting with a digit or a point: `dsp.input1`, `$gain` |
/// | logic | `or` `||`, `and` `&&`, `not` `!`, `true`, `false`; as names in any other case |
/// | comparison | `=` `==`, `!=` `<>`, `<`, `<=`, `>`, `>=` |
/// | text, date | `'text'` with the escapes `\'` `\\` `\n` `\r` `\t` `\u0041`, `#date#` |
///
/// What is no token is reported on the standard error stream and skipped: alone when it starts none, else with the
/// token begun. The formula can still be valid without it.
class FormulaLexer {
public:
    /// The text is read in place and has to outlive the lexer and its tokens.
    explicit FormulaLexer(std::string_view text) : m_text(text) {}

    /// The next token, `END_OF_FORMULA` from the end on.
    SFormulaToken Next();

    int GetErrorCount() const { return m_errorCount; }

private:
    /// The type of the token at `m_position`, which moves behind it; false with `m_position` on the character that
    /// does not fit.
    bool Scan(EFormulaToken& type);
    bool ScanNumber(EFormulaToken& type);
    bool ScanString();
    bool ScanEscape();
    bool ScanDate();

    /// The character at the position, -1 behind the end.
    int Peek() const;
    bool Accept(char character);

    std::string_view m_text;
    std::size_t m_position = 0;
    int m_errorCount = 0;
};
