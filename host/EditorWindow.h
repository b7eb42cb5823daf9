#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "host/Instance.h"

namespace Host {

/// A window of this host with a plug-in's editor in it. Without a display it is only in memory. Main thread only.
class EditorWindow {
public:
    /// Throws Error when the plug-in has no editor. All three must outlive the window. Once `stop` is true, or the user has closed
    /// the window, the editor's menus and dialogs are cancelled.
    EditorWindow(Bundle& bundle, const Instance& instance, const std::atomic<bool>& stop);
    ~EditorWindow();

    EditorWindow(const EditorWindow&) = delete;
    EditorWindow& operator=(const EditorWindow&) = delete;

    /// Whether anybody can see it.
    bool IsOnScreen() const { return m_display; }

    /// The window system's; 0 without a display.
    unsigned long GetNumber() const { return m_window; }

    /// To be called again and again, beside the bundle's main loop. False once the user has closed the window.
    bool Update();

    /// What the editor shows, as the bytes of a PNG file. Throws Error.
    std::vector<char> GetPicture() const;

private:
    void Close();
    void FitToEditor();
    bool IsClosedByUser();

    Bundle& m_bundle;
    const Instance& m_instance;
    void* m_display = nullptr;
    unsigned long m_window = 0;
    unsigned long m_closeMessage = 0;
    bool m_isClosedByUser = false;
    SRTASRect m_bounds{};
};

}
