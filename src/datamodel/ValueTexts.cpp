#include "datamodel/ValueTexts.h"

#include <cmath>
#include <cstring>

#include "core/StringFunctions.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

namespace {

bool ReadReal(const char* text, double& value) {
    double number = 0.0;
    if (Core::StrToDouble(text, &number) == 0 || std::isnan(number))
        return false;
    value = number;
    return true;
}

bool ReadInteger(const char* text, double& value) {
    int number = 0;
    if (Core::StrToInt(text, &number) == 0)
        return false;
    value = number;
    return true;
}

bool ReadWord(const char* text, double& value) {
    static constexpr struct {
        const char* word;
        double value;
    } kWords[] = {{"true", 1.0}, {"yes", 1.0}, {"false", 0.0}, {"no", 0.0}};

    for (const auto& entry : kWords) {
        if (!Core::StrEquals(text, entry.word))
            continue;
        value = entry.value;
        return true;
    }
    return false;
}

}

bool TextToValue(const char* text, double& value, int valueType) {
    switch (valueType) {
    case kTwoState:
    case kTrigger: return ReadInteger(text, value) || ReadWord(text, value);
    case kInteger: return ReadInteger(text, value);
    default: return ReadReal(text, value);
    }
}

const char* GetNumberFormat(int valueType) {
    return valueType == kTwoState || valueType == kInteger || valueType == kTrigger ? "%.0f" : "%.2f";
}

void ValueToText(double value, char*& text, int valueType) {
    text = FormatNumber(GetNumberFormat(valueType), value).Duplicate();
}

namespace {

// Follows one conversion from behind its '%'. Returns its end, or null when it is not one for a double.
const char* SkipNumberConversion(const char* format) {
    // Wider fields would only serve to exhaust the memory.
    constexpr int kMaxDigits = 3;

    const auto skipDigits = [&format] {
        int count = 0;
        for (; *format >= '0' && *format <= '9'; ++format)
            ++count;
        return count <= kMaxDigits;
    };

    while (*format && std::strchr("-+ #0'", *format))
        ++format;
    if (!skipDigits())
        return nullptr;
    if (*format == '.') {
        ++format;
        if (!skipDigits())
            return nullptr;
    }
    if (*format == 'l')
        ++format;
    return *format && std::strchr("fFeEgGaA", *format) ? format + 1 : nullptr;
}

bool IsNumberFormat(const char* format) {
    int conversions = 0;
    while ((format = std::strchr(format, '%'))) {
        ++format;
        if (*format == '%') {
            ++format;
            continue;
        }
        format = SkipNumberConversion(format);
        if (!format || ++conversions > 1)
            return false;
    }
    return true;
}

}

Core::CCharString FormatNumber(const char* format, double value) {
    Core::CCharString text;
    text.Format(IsNumberFormat(format) ? format : "%.2f", value);
    return text;
}

}
