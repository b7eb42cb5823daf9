#pragma once

#include "platform/appkit/Backend.h"

namespace AppKit {

/// Windows on an X11 display.
class X11Backend {
public:
    /// None when the display can't be opened.
    static std::unique_ptr<IBackend> Open(const char* display);
};

}
