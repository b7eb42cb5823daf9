#include "datamodel/ParamValueToText.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/StringFunctions.h"
#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

namespace {

/// An engineering prefix: the number shown is the value times `scale`, in single precision.
struct SPrefix {
    int power;
    const char* text;
    float scale;
    double value;
};

constexpr SPrefix kPrefixes[] = {
    {-3, "n", 1e9f, 1e-9}, {-2, "\xC2\xB5", 1e6f, 1e-6}, {-1, "m", 1e3f, 1e-3},  {1, "k", 1e-3f, 1e3},
    {2, "M", 1e-6f, 1e6},  {3, "G", 1e-9f, 1e9},         {4, "T", 1e-12f, 1e12},
};

const SPrefix* FindPrefix(double value) {
    const double magnitude = std::log10(value);
    if (!std::isfinite(magnitude))
        return nullptr;

    const int power = static_cast<int>(magnitude) / 3;
    for (const SPrefix& prefix : kPrefixes) {
        if (prefix.power == power)
            return &prefix;
    }
    return nullptr;
}

bool IsDigit(char character) {
    return character >= '0' && character <= '9';
}

bool EndsWithExponent(const char* text, int length) {
    int i = length;
    while (i > 0 && IsDigit(text[i - 1]))
        --i;
    if (i > 0 && (text[i - 1] == '+' || text[i - 1] == '-'))
        --i;
    return i > 1 && std::strchr("eEpP", text[i - 1]) && (IsDigit(text[i - 2]) || std::strchr(".,", text[i - 2]));
}

void DropTrailingZeros(Core::CCharString& number, int significantDigits) {
    const char* text = number.GetString();
    int length = number.GetLength();
    if (!std::strpbrk(text, ".,") || EndsWithExponent(text, length))
        return;

    // The digits stay, and one character more for the point.
    while (length - 1 > std::max(significantDigits, 0) && text[length - 1] == '0')
        --length;
    if (length > 0 && (text[length - 1] == '.' || text[length - 1] == ','))
        --length;
    number.Truncate(length);
}

}

Core::CCharString GetValueText(const IParamValueToText& converter, double value) {
    char* text = nullptr;
    converter.ValueToText(value, text);
    return Core::CCharString(text, true);
}

CParamValueToText::CParamValueToText(const char* valueFormat, bool valueSuffix, const char* content)
    : m_content(content), m_valueFormat(valueFormat), m_valueSuffix(valueSuffix) {}

void CParamValueToText::ValueToText(double value, char*& text) const {
    Core::CCharString result;
    Core::CCharString part;
    const int length = m_content.GetLength();

    // Everything before `literal` is done with. Keys are also looked for inside unknown keys, which lie before it.
    int literal = 0;
    int brace = m_content.Find('{');
    while (brace != -1) {
        if (brace > literal) {
            part.SetSubString(m_content, literal, brace - 1);
            result.Append(part);
            literal = brace;
        }

        if (brace + 1 < length && *m_content.GetAt(brace + 1) == '{') {
            if (brace >= literal) {
                result.Append("{");
                literal = brace + 2;
            }
            brace = m_content.Find('{', brace + 2);
            continue;
        }

        const int end = m_content.Find('}', brace);
        if (end != -1) {
            part.SetSubString(m_content, brace, end);
            if (!AppendKey(part, value, result) && brace >= literal)
                result.Append(part);
            literal = end + 1;
        }
        brace = m_content.Find('{', brace + 1);
    }

    if (literal < length) {
        part.SetSubString(m_content, literal, -1);
        result.Append(part);
    }
    text = result.Duplicate();
}

bool CParamValueToText::TextToValue(const char* text, double& value) const {
    double number = 0.0;
    if (!Objects::TextToValue(text, number, kReal))
        return false;

    value = number * ReadPrefix(text);
    return true;
}

// Only what stands where this converter writes its prefix is one: the "m" of "5 ms" is not.
double CParamValueToText::ReadPrefix(const char* text) const {
    double number;
    const int numberLength = Core::StrToDouble(text, &number);
    if (!m_valueSuffix || numberLength == 0)
        return 1.0;
    text += numberLength;
    if (m_addSpaceAfterValue && *text == ' ')
        ++text;
    for (const SPrefix& prefix : kPrefixes) {
        const std::size_t length = std::strlen(prefix.text);
        if (std::strncmp(text, prefix.text, length) != 0)
            continue;

        const char* rest = text + length;
        if (*rest == '\0' || *rest == ' ' || std::strncmp(rest, "Hz", 2) == 0)
            return prefix.value;
    }
    return 1.0;
}

IParamValueToText* CParamValueToText::Clone() const {
    return new CParamValueToText(*this);
}

template <class T, class U>
void CParamValueToText::Change(T& setting, U value) {
    if (setting == value)
        return;
    setting = value;
    NotifyChange();
}

void CParamValueToText::SetContent(const char* content) {
    Change(m_content, content);
}
void CParamValueToText::SetValueFormat(const char* valueFormat) {
    Change(m_valueFormat, valueFormat);
}
void CParamValueToText::SetValueSuffix(bool valueSuffix) {
    Change(m_valueSuffix, valueSuffix);
}
void CParamValueToText::SetSignificantDigits(int digits) {
    Change(m_significantDigits, digits);
}
void CParamValueToText::SetDropTrailingZeros(bool drop) {
    Change(m_dropTrailingZeros, drop);
}
void CParamValueToText::SetAddSpaceAfterValue(bool add) {
    Change(m_addSpaceAfterValue, add);
}

const char* CParamValueToText::GetContent() const {
    return m_content.GetString();
}
const char* CParamValueToText::GetValueFormat() const {
    return m_valueFormat.GetString();
}
bool CParamValueToText::GetValueSuffix() const {
    return m_valueSuffix;
}
Core::IEventProvider& CParamValueToText::GetChangeEvent() const {
    return m_changeEvent;
}

bool CParamValueToText::AppendKey(const Core::CCharString& key, double value, Core::CCharString& text) const {
    if (!(key == "{value}"))
        return false;
    AppendNumber(value, text);
    return true;
}

void CParamValueToText::AppendNumber(double value, Core::CCharString& text) const {
    if (m_significantDigits > 0)
        value = RoundToSignificantDigits(value, m_significantDigits);

    const SPrefix* prefix = m_valueSuffix ? FindPrefix(value) : nullptr;
    if (prefix)
        value *= prefix->scale;

    Core::CCharString number = FormatNumber(m_valueFormat.GetString(), value);
    if (m_dropTrailingZeros)
        DropTrailingZeros(number, m_significantDigits);

    text.Append(number);
    if (m_addSpaceAfterValue)
        text.Append(" ");
    if (prefix)
        text.Append(prefix->text);
}

void CParamValueToText::NotifyChange() const {
    m_changeEvent.Notify();
}

CParamValueToTextWithOffText::CParamValueToTextWithOffText(double limit, const char* valueFormat, const char* offText,
                                                           bool valueSuffix, const char* content)
    : CParamValueToText(valueFormat, valueSuffix, content), m_offText(offText), m_limit(limit), m_offValue(limit) {}

void CParamValueToTextWithOffText::ValueToText(double value, char*& text) const {
    if (IsOff(value))
        text = m_offText.Duplicate();
    else
        CParamValueToText::ValueToText(value, text);
}

bool CParamValueToTextWithOffText::TextToValue(const char* text, double& value) const {
    if (!Core::StrEquals(text, m_offText.GetString()))
        return CParamValueToText::TextToValue(text, value);
    value = m_offValue;
    return true;
}

CParamValueToTextWithOffThreshold::CParamValueToTextWithOffThreshold(double threshold, const char* valueFormat, const char* offText,
                                                                     bool valueSuffix, const char* content)
    : CParamValueToTextWithOffText(threshold, valueFormat, offText, valueSuffix, content) {}

IParamValueToText* CParamValueToTextWithOffThreshold::Clone() const {
    return new CParamValueToTextWithOffThreshold(*this);
}

bool CParamValueToTextWithOffThreshold::IsOff(double value) const {
    return value <= m_limit;
}

CParamValueToTextWithOffCeiling::CParamValueToTextWithOffCeiling(double ceiling, const char* valueFormat, const char* offText,
                                                                 bool valueSuffix, const char* content)
    : CParamValueToTextWithOffText(ceiling, valueFormat, offText, valueSuffix, content) {}

IParamValueToText* CParamValueToTextWithOffCeiling::Clone() const {
    return new CParamValueToTextWithOffCeiling(*this);
}

bool CParamValueToTextWithOffCeiling::IsOff(double value) const {
    return !(value < m_limit);
}

}
