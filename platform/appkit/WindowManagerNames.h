#pragma once

namespace AppKit {

/// Makes the names that a window manager brings known on the process's X11 display, if there is one.
///
/// The toolkits of some plug-ins only look these names up, when they are loaded or open a window, and use them even when there are
/// none. That is an error on their own connection, for which Xlib ends the process.
///
/// A display forgets its names with its last connection, so keep this while such code starts. Any thread.
class WindowManagerNames {
public:
    WindowManagerNames();
    ~WindowManagerNames();
    WindowManagerNames(const WindowManagerNames&) = delete;
    WindowManagerNames& operator=(const WindowManagerNames&) = delete;

private:
    void* m_display;
};

}
