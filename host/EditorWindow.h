#pragma once

#include <string>
#include <vector>

#include "host/Instance.h"

namespace Host {

/// A window of this host with a plug-in's editor in it. Without a display it is only in memory. Main thread only.
class EditorWindow {
public:
    /// Throws Error when the plug-in has no editor. The instance must outlive the window.
    EditorWindow(const Instance& instance, const std::string& title);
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

    const Instance& m_instance;
    void* m_display = nullptr;
    unsigned long m_window = 0;
    unsigned long m_closeMessage = 0;
    SRTASRect m_bounds{};
};

}
