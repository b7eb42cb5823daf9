#include "math/ValueType.h"

#include <cmath>

namespace Nexel::DataModel::Objects {

double ApplyValueType(double value, double min, double max, int valueType) {
    switch (valueType) {
    case kTwoState:
    case kTrigger: return value - min > (max - min) * 0.5 ? max : min;
    case kInteger: return RoundToSignificantDigits(value, -1);
    default: return value;
    }
}

double RoundToSignificantDigits(double value, int digits) {
    if (value < 0.0)
        return -RoundToSignificantDigits(-value, digits);
    if (!(value > 0.0))
        return 0.0;
    if (digits <= 0)
        return std::floor(value + 0.5);

    const double scale = std::pow(10.0, digits - std::trunc(std::log10(value) + 1.0));
    return std::floor(value * scale + 0.5) / scale;
}

}
