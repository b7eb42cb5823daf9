#pragma once

#include "platform/appkit/Backend.h"

namespace AppKit {

/// Windows on an X11 display, with a connection of their own.
///
/// A window manager is told to leave out its decorations. Control, Alt and the logo key are Control, Option and Command.
class X11Backend {
public:
    /// None when the display can't be opened or shows no 24-bit colours.
    static std::unique_ptr<IBackend> Open(const char* display);
};

}
