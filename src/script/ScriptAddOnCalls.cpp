// The library's add-ons are written for a program of their own. In a host, the numbers in strings would follow the host's
// locale, which `parseFloat` would even change for all threads. `formatFloat` writes beyond its buffer from 1e50 on,
// `split("")` never ends, and `any` and `ref` end the process when they are given the wrong kind of argument. So the calls
// to the system that cause this come here: see cmake/ScriptLibrary.cmake.

#include <cstdarg>
#include <cstdio>
#include <locale>
#include <ostream>
#include <stdexcept>
#include <string>
#include <string_view>

#include "core/DecimalPoint.h"
#include "core/StringFunctions.h"

namespace {

template <class T>
std::ostream& Write(std::ostream& stream, T number) {
    stream.imbue(std::locale::classic());
    return stream << number;
}

/// False when the text does not fit.
bool Format(char* text, unsigned room, const char* format, std::va_list arguments) {
    std::va_list copy;
    va_copy(copy, arguments);
    const Nexel::Core::CDecimalPoint point;
    const int length = std::vsnprintf(text, room, format, copy);
    va_end(copy);
    return length >= 0 && unsigned(length) < room;
}

/// What the add-on has made room for: the width, the precision of a real number, and a little more.
unsigned GetRoom(std::string_view format, std::va_list arguments) {
    std::va_list copy;
    va_copy(copy, arguments);
    const unsigned width = va_arg(copy, unsigned);
    const unsigned room = format.find('.') == format.npos ? width + 30 : width + va_arg(copy, unsigned) + 50;
    va_end(copy);
    return room;
}

}

extern "C" {

const char* NexelScriptSetLocale(int, const char*) {
    return "C";
}

double NexelScriptReadDouble(const char* text, const char** end) {
    double number = 0;
    *end = text + Nexel::Core::StrToDoubleClassic(text, &number);
    return number;
}

void NexelScriptFormatNumber(char* text, int, std::size_t, const char* format, ...) {
    std::string withExponent = format;
    if (withExponent.ends_with('f'))
        withExponent.back() = 'e';
    std::va_list arguments;
    va_start(arguments, format);
    const unsigned room = GetRoom(format, arguments);
    const bool fits = Format(text, room, format, arguments) || Format(text, room, withExponent.c_str(), arguments);
    va_end(arguments);
    if (!fits)
        throw std::length_error("The width or precision is too large");
}

std::ostream& NexelScriptWriteDouble(std::ostream& stream, double number) {
    return Write(stream, number);
}
std::ostream& NexelScriptWriteSigned(std::ostream& stream, long number) {
    return Write(stream, number);
}
std::ostream& NexelScriptWriteUnsigned(std::ostream& stream, unsigned long number) {
    return Write(stream, number);
}

std::size_t NexelScriptFindSeparator(const std::string& text, const char* separator, std::size_t start, std::size_t length) {
    return length > 0 ? text.find(separator, start, length) : text.npos;
}

[[noreturn]] void NexelScriptRefuseArgument() {
    throw std::invalid_argument("Invalid argument");
}
}
