#include "host/Format.h"

#include <cmath>

namespace Host {

std::string FormatLevel(double decibels) {
    // Without the sign that a value just below 0 would leave.
    return Format("%6.1f dB", std::round(decibels * 10) / 10 + 0.0);
}

std::string CountChannels(int32_t count) {
    return std::to_string(count) + (count == 1 ? " channel" : " channels");
}

std::string FormatDuration(double seconds) {
    const auto whole = static_cast<int64_t>(seconds);
    if (whole >= 3600)
        return Format("%d:%02d:%02d h", static_cast<int>(whole / 3600), static_cast<int>(whole / 60 % 60),
                      static_cast<int>(whole % 60));
    return whole >= 60 ? Format("%d:%02d min", static_cast<int>(whole / 60), static_cast<int>(whole % 60)) : Format("%.1f s", seconds);
}

}
