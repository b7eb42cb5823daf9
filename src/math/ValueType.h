#pragma once

namespace Nexel::DataModel::Objects {

/// What kind of number a parameter is. Documents and skins hold the integers.
enum EValueType : int {
    /// Takes its minimum or its maximum only.
    kTwoState = 0,
    kInteger = 1,
    /// Like every value that is not listed here.
    kReal = 2,
    /// A second two-state kind, treated as the first.
    kTrigger = 3,
};

/// Constrains a value by its parameter's value type, without clamping it to the range: two-state values snap to
/// `min` or `max` (the midpoint and NaN to `min`), integers round with halves away from zero (NaN to 0).
double ApplyValueType(double value, double min, double max, int valueType);

/// Rounds to `digits` significant digits, halves away from zero; to an integer when `digits` is 0 or less.
/// Values below 0.1 keep one digit fewer. NaN gives 0.
double RoundToSignificantDigits(double value, int digits);

}
