#include "host/EditorWindow.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <algorithm>
#include <png.h>
#include <vector>

#include "host/Error.h"

namespace Host {

namespace {

/// What stands for a window where there is no window system.
constexpr uint64_t kNoWindow = 1;

::Display* GetDisplay(void* display) {
    return static_cast<::Display*>(display);
}

}

EditorWindow::EditorWindow(Bundle& bundle, const Instance& instance, const std::atomic<bool>& stop)
    : m_bundle(bundle), m_instance(instance), m_display(XOpenDisplay(nullptr)) {
    m_bundle.SetMayWaitForUser([this, &stop] { return !stop && !IsClosedByUser(); });
    if (m_instance.Call(kRTASGetEditorRect, &m_bounds) != kRTASSuccess) {
        Close();
        throw Error("the plug-in has no editor");
    }
    if (::Display* const display = GetDisplay(m_display)) {
        m_window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, std::max<unsigned>(m_bounds.right, 1),
                                       std::max<unsigned>(m_bounds.bottom, 1), 0, 0, 0);
        m_closeMessage = XInternAtom(display, "WM_DELETE_WINDOW", False);
        XSetWMProtocols(display, m_window, &m_closeMessage, 1);
        XStoreName(display, m_window, bundle.GetName().c_str());
        FitToEditor();
        XMapWindow(display, m_window);
        XSync(display, False);
    }
    m_instance.Call(kRTASCreateEditorView, nullptr);
    SRTASPort port{m_display ? m_window : kNoWindow, m_bounds};
    if (m_instance.Call(kRTASSetEditorPort, &port) != kRTASSuccess) {
        Close();
        throw Error("the plug-in's editor doesn't open");
    }
}

EditorWindow::~EditorWindow() {
    Close();
}

void EditorWindow::Close() {
    // The editor may have a last question, which only another request to close cancels.
    m_isClosedByUser = false;
    m_instance.Call(kRTASSetEditorPort, nullptr);
    m_bundle.SetMayWaitForUser(nullptr);
    // The window goes with the connection.
    if (m_display)
        XCloseDisplay(GetDisplay(m_display));
}

void EditorWindow::FitToEditor() {
    XSizeHints hints{};
    hints.flags = PMinSize | PMaxSize;
    hints.min_width = hints.max_width = m_bounds.right;
    hints.min_height = hints.max_height = m_bounds.bottom;
    XSetWMNormalHints(GetDisplay(m_display), m_window, &hints);
    XResizeWindow(GetDisplay(m_display), m_window, std::max<unsigned>(m_bounds.right, 1), std::max<unsigned>(m_bounds.bottom, 1));
}

bool EditorWindow::Update() {
    if (!m_display)
        return true;
    SRTASRect bounds{};
    if (m_instance.Call(kRTASGetEditorRect, &bounds) == kRTASSuccess &&
        (bounds.right != m_bounds.right || bounds.bottom != m_bounds.bottom)) {
        m_bounds = bounds;
        FitToEditor();
    }
    return !IsClosedByUser();
}

bool EditorWindow::IsClosedByUser() {
    while (m_display && XPending(GetDisplay(m_display)) > 0) {
        XEvent event;
        XNextEvent(GetDisplay(m_display), &event);
        if (event.type == ClientMessage && static_cast<unsigned long>(event.xclient.data.l[0]) == m_closeMessage)
            m_isClosedByUser = true;
    }
    return m_isClosedByUser;
}

std::vector<char> EditorWindow::GetPicture() const {
    SRTASPicture picture{};
    if (m_instance.Call(kRTASGetEditorPicture, &picture) != kRTASSuccess)
        throw Error("the editor shows nothing");

    std::vector<png_byte> bytes;
    for (int64_t i = 0; i < int64_t{picture.width} * picture.height; ++i)
        for (int shift : {16, 8, 0})
            bytes.push_back(static_cast<png_byte>(picture.pixels[i] >> shift));
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_RGB;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<char> file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, bytes.data(), 0, nullptr))
        throw Error(std::string("the editor's picture can't be made: ") + image.message);
    file.resize(size);
    return file;
}

}
