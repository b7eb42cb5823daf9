#include "platform/foundation/Fault.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace Foundation {

namespace {

#ifdef NDEBUG
std::atomic<bool> stopOnFault{false};
#else
std::atomic<bool> stopOnFault{true};
#endif

}

void ReportFault(const char* format, ...) {
    char text[512];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    std::fprintf(stderr, "Fault: %s\n", text);
    if (stopOnFault)
        std::abort();
}

void SetStopOnFault(bool stop) {
    stopOnFault = stop;
}

}
