#pragma once

#include "core/CharString.h"

namespace Nexel::DataModel::Objects {

/// Reads a number from the start of a text, by value type: real, integer, or for two-state values an integer or one of
/// "true", "yes", "false", "no". What follows the number is ignored. Returns false and leaves `value` alone when there
/// is none ("nan" is none).
bool TextToValue(const char* text, double& value, int valueType);

/// `text` receives a new text that the caller frees with delete[].
void ValueToText(double value, char*& text, int valueType);

/// The printf format of plain values of this type: two decimals for real values, none for all others.
const char* GetNumberFormat(int valueType);

/// Prints one number with a printf format such as "%+.1f dB". Formats come from skins, so only those are followed that
/// hold at most one conversion, for a double, and take no width or precision from arguments; any other counts as "%.2f".
Core::CCharString FormatNumber(const char* format, double value);

}
