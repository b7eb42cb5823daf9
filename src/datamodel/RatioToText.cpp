#include "datamodel/RatioToText.h"

#include <cmath>
#include <cstring>

#include "core/CharStringTokenizer.h"
#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

namespace {

constexpr char kInfinite[] = "oo:1";

bool ReadRatio(const char* text, double& value) {
    const Core::CCharString ratio(text);
    Core::CCharStringTokenizer parts(ratio, ':');
    double first = 0.0;
    double second = 0.0;

    parts.First();
    if (parts.IsDone() || !TextToValue(parts.GetToken().GetString(), first, kReal) || first == 0.0)
        return false;
    parts.Next();
    if (parts.IsDone() || !TextToValue(parts.GetToken().GetString(), second, kReal))
        return false;

    const double quotient = second / first;
    if (std::isnan(quotient))
        return false;
    value = quotient;
    return true;
}

}

CRatioToText::CRatioToText(const char* numberFormat) : m_numberFormat(numberFormat) {}

void CRatioToText::ValueToText(double value, char*& text) const {
    Core::CCharString result;
    if (value == 0.0 || std::isnan(value)) {
        result = kInfinite;
    } else if (value < 1.0) {
        result = FormatNumber(m_numberFormat.GetString(), 1.0 / value);
        result.Append(":1");
    } else {
        result = "1:";
        result.Append(value > 1.0 ? FormatNumber(m_numberFormat.GetString(), value) : Core::CCharString("1"));
    }
    text = result.Duplicate();
}

bool CRatioToText::TextToValue(const char* text, double& value) const {
    if (text && std::strncmp(text, kInfinite, sizeof kInfinite - 1) == 0) {
        value = 0.0;
        return true;
    }
    return ReadRatio(text, value) || Objects::TextToValue(text, value, kReal);
}

IParamValueToText* CRatioToText::Clone() const {
    return new CRatioToText(*this);
}

}
