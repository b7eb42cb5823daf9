#pragma once

#include <cstdint>
#include <cstdio>
#include <string>

namespace Host {

/// For short texts.
std::string Format(const char* format, auto... values) {
    char text[256];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

std::string FormatLevel(double decibels);
std::string FormatDuration(double seconds);
std::string CountChannels(int32_t count);

}
