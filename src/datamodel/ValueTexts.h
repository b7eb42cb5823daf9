#pragma once

namespace Nexel::DataModel::Objects {

/// Reads a number from the start of a text, by value type: real, integer, or for two-state values an integer or one of
/// "true", "yes", "false", "no". What follows the number is ignored. Returns false and leaves `value` alone when there
/// is none ("nan" is none).
bool TextToValue(const char* text, double& value, int valueType);

/// `text` receives a new text that the caller frees with delete[]: two decimals for real values, none for all others.
void ValueToText(double value, char*& text, int valueType);

}
