#include "script/ScriptText.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <new>

#include "core/StringFunctions.h"
#include "script/AngelScript.h"
#include "script/ScriptException.h"
#include "script/ScriptMemory.h"
#include <angelscript/scriptarray.h>

namespace Nexel::AngelScriptEngine {
namespace {

using CText = CScriptText;

/// Texts in the code of scripts.
class CTextFactory : public asIStringFactory {
public:
    const void* GetStringConstant(const char* data, asUINT length) override {
        CText* constant = new CText;
        constant->text.assign(data, length);
        return constant;
    }
    int ReleaseStringConstant(const void* constant) override {
        delete static_cast<const CText*>(constant);
        return asSUCCESS;
    }
    int GetRawStringData(const void* constant, char* data, asUINT* length) const override {
        const std::string& text = static_cast<const CText*>(constant)->text;
        if (length)
            *length = asUINT(text.size());
        if (data)
            std::memcpy(data, text.data(), text.size());
        return asSUCCESS;
    }
};

void Construct(void* place) {
    new (place) CText;
}
void CopyConstruct(const CText& other, void* place) {
    new (place) CText(other);
}
void Destruct(CText& text) {
    text.~CText();
}

std::string_view View(const CText& text) {
    return text.text;
}

CText& Assign(const CText& other, CText& text) {
    return text.Assign(View(other));
}
CText& Append(const CText& other, CText& text) {
    return text.Append(View(other));
}
CText Join(std::string_view first, std::string_view second) {
    CText joined(first);
    joined.Append(second);
    return joined;
}
CText Add(const CText& other, const CText& text) {
    return Join(View(text), View(other));
}
bool Equals(const CText& other, const CText& text) {
    return text.text == other.text;
}
int Compare(const CText& other, const CText& text) {
    const int order = text.text.compare(other.text);
    return (order > 0) - (order < 0);
}

asUINT GetLength(const CText& text) {
    return asUINT(text.text.size());
}
bool IsEmpty(const CText& text) {
    return text.text.empty();
}
void Resize(asUINT length, CText& text) {
    text.Resize(length);
}

char* GetAt(asUINT index, CText& text) {
    if (index < text.text.size())
        return &text.text[index];
    ThrowInScript("Out of range");
    return nullptr;
}

CText GetPart(asUINT start, int count, const CText& text) {
    if (start >= text.text.size())
        return {};
    return CText(View(text).substr(start, count < 0 ? std::string::npos : std::size_t(count)));
}

using CFind = std::size_t (std::string::*)(const std::string&, std::size_t) const noexcept;

template <CFind Find>
int FindForward(const CText& other, asUINT start, const CText& text) {
    return int((text.text.*Find)(other.text, start));
}
template <CFind Find>
int FindBackward(const CText& other, int start, const CText& text) {
    return int((text.text.*Find)(other.text, start < 0 ? std::string::npos : std::size_t(start)));
}

void Insert(asUINT position, const CText& other, CText& text) {
    text.Insert(position, View(other));
}
void Erase(asUINT position, int count, CText& text) {
    if (position > text.text.size())
        ThrowInScript("Out of range");
    else
        text.text.erase(position, count < 0 ? std::string::npos : std::size_t(count));
}

class CNumberText {
public:
    explicit CNumberText(double value) { End(std::to_chars(m_text, std::end(m_text), value, std::chars_format::general, 6).ptr); }
    explicit CNumberText(float value) : CNumberText(double(value)) {}
    explicit CNumberText(asINT64 value) { End(std::to_chars(m_text, std::end(m_text), value).ptr); }
    explicit CNumberText(asQWORD value) { End(std::to_chars(m_text, std::end(m_text), value).ptr); }
    explicit CNumberText(bool value) { End(std::copy_n(value ? "true" : "false", value ? 4 : 5, m_text)); }
    operator std::string_view() const { return {m_text, m_length}; }

private:
    void End(const char* end) { m_length = std::size_t(end - m_text); }

    char m_text[32];
    std::size_t m_length;
};

template <class T>
CText& AssignNumber(T value, CText& text) {
    return text.Assign(CNumberText(value));
}
template <class T>
CText& AppendNumber(T value, CText& text) {
    return text.Append(CNumberText(value));
}
template <class T>
CText AddNumber(T value, const CText& text) {
    return Join(View(text), CNumberText(value));
}
template <class T>
CText AddToNumber(T value, const CText& text) {
    return Join(CNumberText(value), View(text));
}

bool HasOption(const CText& options, char option) {
    return options.text.find(option) != std::string::npos;
}

/// As printf: "l" for the left, "0" for leading zeros, "+" or " " in front of positive numbers.
CText Pad(std::string_view digits, bool negative, bool plain, const CText& options, asUINT width) {
    const std::string_view sign = negative ? "-" : HasOption(options, '+') ? "+" : HasOption(options, ' ') ? " " : "";
    const std::size_t length = sign.size() + digits.size();
    const std::size_t filling = width > length ? width - length : 0;
    const bool left = HasOption(options, 'l'), zeros = !left && plain && HasOption(options, '0');

    CText text;
    text.Resize(length + filling);
    if (text.text.empty())
        return text;
    char* out = text.text.data();
    if (!left && !zeros)
        out = std::fill_n(out, filling, ' ');
    out = std::copy(sign.begin(), sign.end(), out);
    if (zeros)
        out = std::fill_n(out, filling, '0');
    out = std::copy(digits.begin(), digits.end(), out);
    if (left)
        std::fill_n(out, filling, ' ');
    return text;
}

CText FormatInteger(asQWORD magnitude, asQWORD bits, bool negative, const CText& options, asUINT width) {
    const bool upper = HasOption(options, 'H'), hexadecimal = upper || HasOption(options, 'h');
    char digits[24];
    char* end = std::to_chars(digits, std::end(digits), hexadecimal ? bits : magnitude, hexadecimal ? 16 : 10).ptr;
    if (upper)
        std::transform(digits, end, digits, [](char c) { return c >= 'a' ? char(c - 32) : c; });
    return Pad({digits, end}, negative && !hexadecimal, true, options, width);
}

CText FormatInt(asINT64 value, const CText& options, asUINT width) {
    const asQWORD bits = asQWORD(value);
    return FormatInteger(value < 0 ? 0 - bits : bits, bits, value < 0, options, width);
}
CText FormatUInt(asQWORD value, const CText& options, asUINT width) {
    return FormatInteger(value, value, false, options, width);
}

CText FormatFloat(double value, const CText& options, asUINT width, asUINT precision) {
    const bool upper = HasOption(options, 'E'), exponent = upper || HasOption(options, 'e');
    // No double has more decimals than this, and none more than 309 digits before the point.
    constexpr asUINT kMaxPrecision = 1074;
    char digits[kMaxPrecision + 320];
    char* end = std::to_chars(digits, std::end(digits), std::fabs(value),
                              exponent ? std::chars_format::scientific : std::chars_format::fixed,
                              int(std::min(precision, kMaxPrecision)))
                    .ptr;
    if (upper)
        std::replace(digits, end, 'e', 'E');
    return Pad({digits, end}, std::signbit(value), std::isfinite(value), options, width);
}

/// Too large a number wraps around.
asQWORD ParseDigits(std::string_view text, asUINT base, asUINT& byteCount) {
    asQWORD value = 0;
    byteCount = 0;
    if (base != 10 && base != 16)
        return 0;
    for (const char c : text) {
        const asUINT digit = c >= '0' && c <= '9'   ? asUINT(c - '0')
                             : c >= 'a' && c <= 'f' ? asUINT(c - 'a' + 10)
                             : c >= 'A' && c <= 'F' ? asUINT(c - 'A' + 10)
                                                    : 16;
        if (digit >= base)
            break;
        value = value * base + digit;
        ++byteCount;
    }
    return value;
}

asQWORD ParseUInt(const CText& text, asUINT base, asUINT* byteCount) {
    return ParseDigits(View(text), base, *byteCount);
}

asINT64 ParseInt(const CText& text, asUINT base, asUINT* byteCount) {
    const std::string_view digits = View(text);
    const bool negative = digits.starts_with('-'), hasSign = negative || digits.starts_with('+');
    const asQWORD value = ParseDigits(digits.substr(hasSign), base, *byteCount);
    if (*byteCount && hasSign)
        ++*byteCount;
    return asINT64(negative ? 0 - value : value);
}

double ParseFloat(const CText& text, asUINT* byteCount) {
    double value = 0;
    *byteCount = asUINT(std::max(0, Core::StrToDoubleClassic(text.text.c_str(), &value)));
    return *byteCount ? value : 0;
}

CScriptArray* Split(const CText& delimiter, const CText& text) {
    const std::string_view all = View(text), mark = View(delimiter);
    std::size_t count = 1;
    if (!mark.empty())
        for (std::size_t at = all.find(mark); at != std::string::npos; at = all.find(mark, at + mark.size()))
            ++count;

    asIScriptContext* context = asGetActiveContext();
    if (!context)
        return nullptr;
    if (!CScriptMemory::HasRoom(count * (sizeof(CText) + 16))) {
        ThrowInScript("Out of memory");
        return nullptr;
    }
    CScriptArray* parts = CScriptArray::Create(context->GetEngine()->GetTypeInfoByDecl("array<string>"), asUINT(count));
    if (!parts)
        return nullptr;
    std::size_t start = 0;
    for (std::size_t index = 0; index < count; ++index) {
        const std::size_t end = index + 1 < count ? all.find(mark, start) : all.size();
        static_cast<CText*>(parts->At(asUINT(index)))->Assign(all.substr(start, end - start));
        start = end + mark.size();
    }
    return parts;
}

CText JoinAll(const CScriptArray& parts, const CText& delimiter) {
    CText text;
    for (asUINT index = 0; index < parts.GetSize(); ++index) {
        if (index)
            text.Append(View(delimiter));
        text.Append(View(*static_cast<const CText*>(parts.At(index))));
    }
    return text;
}

/// Short texts have none.
std::ptrdiff_t GetBufferSize(const std::string& text) {
    static const std::size_t shortLength = std::string().capacity();
    return text.capacity() > shortLength ? std::ptrdiff_t(text.capacity()) : 0;
}

void AddMethod(asIScriptEngine& engine, const std::string& declaration, const asSFuncPtr& function) {
    engine.RegisterObjectMethod("string", declaration.c_str(), function, asCALL_CDECL_OBJLAST);
}

template <class T>
void AddNumberMethods(asIScriptEngine& engine, const std::string& type) {
    AddMethod(engine, "string &opAssign(" + type + ")", asFUNCTION(AssignNumber<T>));
    AddMethod(engine, "string &opAddAssign(" + type + ")", asFUNCTION(AppendNumber<T>));
    AddMethod(engine, "string opAdd(" + type + ") const", asFUNCTION(AddNumber<T>));
    AddMethod(engine, "string opAdd_r(" + type + ") const", asFUNCTION(AddToNumber<T>));
}

}

CScriptText::~CScriptText() {
    CScriptMemory::AddText(-GetBufferSize(text));
}

bool CScriptText::Reserve(std::size_t length) {
    if (length <= text.capacity())
        return true;
    if (!CScriptMemory::HasRoom(length)) {
        ThrowInScript("Out of memory");
        return false;
    }
    const std::ptrdiff_t before = GetBufferSize(text);
    // Twice as much, so that a text that grows in a loop is not copied each time.
    text.reserve(std::max(length, text.capacity() * 2));
    CScriptMemory::AddText(GetBufferSize(text) - before);
    return true;
}

CScriptText& CScriptText::Assign(std::string_view other) {
    // A part of the own text is never longer, so that it stays where it is.
    if (Reserve(other.size()))
        text.assign(other);
    return *this;
}

CScriptText& CScriptText::Append(std::string_view other) {
    const std::size_t length = text.size() + other.size();
    const bool own = other.data() >= text.data() && other.data() <= text.data() + text.size();
    const std::size_t offset = own ? std::size_t(other.data() - text.data()) : 0;
    if (Reserve(length))
        text.append(own ? std::string_view(text).substr(offset, other.size()) : other);
    return *this;
}

void CScriptText::Resize(std::size_t length) {
    if (Reserve(length))
        text.resize(length);
}

void CScriptText::Insert(std::size_t position, std::string_view other) {
    if (position > text.size()) {
        ThrowInScript("Out of range");
        return;
    }
    const std::string copy(other);
    if (Reserve(text.size() + copy.size()))
        text.insert(position, copy);
}

void RegisterScriptText(asIScriptEngine& engine) {
    static CTextFactory factory;
    engine.RegisterObjectType("string", sizeof(CText), asOBJ_VALUE | asGetTypeTraits<CText>());
    engine.RegisterStringFactory("string", &factory);
    engine.RegisterObjectBehaviour("string", asBEHAVE_CONSTRUCT, "void f()", asFUNCTION(Construct), asCALL_CDECL_OBJLAST);
    engine.RegisterObjectBehaviour("string", asBEHAVE_CONSTRUCT, "void f(const string &in)", asFUNCTION(CopyConstruct),
                                   asCALL_CDECL_OBJLAST);
    engine.RegisterObjectBehaviour("string", asBEHAVE_DESTRUCT, "void f()", asFUNCTION(Destruct), asCALL_CDECL_OBJLAST);

    AddMethod(engine, "string &opAssign(const string &in)", asFUNCTION(Assign));
    AddMethod(engine, "string &opAddAssign(const string &in)", asFUNCTION(Append));
    AddMethod(engine, "bool opEquals(const string &in) const", asFUNCTION(Equals));
    AddMethod(engine, "int opCmp(const string &in) const", asFUNCTION(Compare));
    AddMethod(engine, "string opAdd(const string &in) const", asFUNCTION(Add));
    AddMethod(engine, "uint length() const", asFUNCTION(GetLength));
    AddMethod(engine, "void resize(uint)", asFUNCTION(Resize));
    AddMethod(engine, "bool isEmpty() const", asFUNCTION(IsEmpty));
    AddMethod(engine, "uint8 &opIndex(uint)", asFUNCTION(GetAt));
    AddMethod(engine, "const uint8 &opIndex(uint) const", asFUNCTION(GetAt));

    AddNumberMethods<double>(engine, "double");
    AddNumberMethods<float>(engine, "float");
    AddNumberMethods<asINT64>(engine, "int64");
    AddNumberMethods<asQWORD>(engine, "uint64");
    AddNumberMethods<bool>(engine, "bool");

    AddMethod(engine, "string substr(uint start = 0, int count = -1) const", asFUNCTION(GetPart));
    AddMethod(engine, "int findFirst(const string &in, uint start = 0) const", asFUNCTION(FindForward<&std::string::find>));
    AddMethod(engine, "int findFirstOf(const string &in, uint start = 0) const", asFUNCTION(FindForward<&std::string::find_first_of>));
    AddMethod(engine, "int findFirstNotOf(const string &in, uint start = 0) const",
              asFUNCTION(FindForward<&std::string::find_first_not_of>));
    AddMethod(engine, "int findLast(const string &in, int start = -1) const", asFUNCTION(FindBackward<&std::string::rfind>));
    AddMethod(engine, "int findLastOf(const string &in, int start = -1) const", asFUNCTION(FindBackward<&std::string::find_last_of>));
    AddMethod(engine, "int findLastNotOf(const string &in, int start = -1) const",
              asFUNCTION(FindBackward<&std::string::find_last_not_of>));
    AddMethod(engine, "void insert(uint pos, const string &in other)", asFUNCTION(Insert));
    AddMethod(engine, "void erase(uint pos, int count = -1)", asFUNCTION(Erase));

    const auto addFunction = [&](const char* declaration, const asSFuncPtr& function) {
        engine.RegisterGlobalFunction(declaration, function, asCALL_CDECL);
    };
    addFunction("string formatInt(int64 val, const string &in options = \"\", uint width = 0)", asFUNCTION(FormatInt));
    addFunction("string formatUInt(uint64 val, const string &in options = \"\", uint width = 0)", asFUNCTION(FormatUInt));
    addFunction("string formatFloat(double val, const string &in options = \"\", uint width = 0, uint precision = 0)",
                asFUNCTION(FormatFloat));
    addFunction("int64 parseInt(const string &in, uint base = 10, uint &out byteCount = 0)", asFUNCTION(ParseInt));
    addFunction("uint64 parseUInt(const string &in, uint base = 10, uint &out byteCount = 0)", asFUNCTION(ParseUInt));
    addFunction("double parseFloat(const string &in, uint &out byteCount = 0)", asFUNCTION(ParseFloat));
}

void RegisterScriptTextArrays(asIScriptEngine& engine) {
    AddMethod(engine, "array<string>@ split(const string &in) const", asFUNCTION(Split));
    engine.RegisterGlobalFunction("string join(const array<string> &in, const string &in)", asFUNCTION(JoinAll), asCALL_CDECL);
}

}
