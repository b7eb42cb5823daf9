#include "platform/appkit/WindowManagerNames.h"

#include <X11/Xlib.h>

#include <iterator>

namespace AppKit {

namespace {

// clang-format off
constexpr const char* kNames[] = {
    "WM_PROTOCOLS", "WM_TAKE_FOCUS", "WM_DELETE_WINDOW", "WM_STATE", "WM_CHANGE_STATE",
    "_NET_WM_NAME", "_NET_WM_ICON", "_NET_WM_PID", "_NET_WM_PING", "_NET_WM_USER_TIME", "_NET_ACTIVE_WINDOW",
    "_NET_WM_WINDOW_TYPE", "_NET_WM_WINDOW_TYPE_NORMAL", "_NET_WM_WINDOW_TYPE_DIALOG", "_NET_WM_WINDOW_TYPE_COMBO",
    "_NET_WM_STATE", "_NET_WM_STATE_ABOVE", "_NET_WM_STATE_HIDDEN", "_NET_WM_STATE_SKIP_TASKBAR"};
// clang-format on

}

WindowManagerNames::WindowManagerNames() : m_display(XOpenDisplay(nullptr)) {
    Atom atoms[std::size(kNames)];
    if (m_display)
        XInternAtoms(static_cast<Display*>(m_display), const_cast<char**>(kNames), std::size(kNames), False, atoms);
}

WindowManagerNames::~WindowManagerNames() {
    if (m_display)
        XCloseDisplay(static_cast<Display*>(m_display));
}

}
