#pragma once

#include "platform/appkit/Forward.h"
#include "platform/foundation/Object.h"
#include "platform/quartz/Region.h"

namespace AppKit {

/// A window as hosts hand it to their plug-ins, and as older plug-ins want it: without views, in pixels from the screen's top left
/// corner. A window made with `initWithWindowRef:` stands for it; a window's `windowRef` is what it looks like in this way.
class HostWindow final : public Object {
public:
    static constexpr const char* kClassName = "HostWindow";

    /// A window that somebody else has on the same display, by the system's number.
    static Ref<HostWindow> Adopt(unsigned long number);
    /// A new one without title bar, hidden; it comes to the screen when a window stands for it. `windowClass` is only kept.
    static Ref<HostWindow> Create(int windowClass, const Quartz::IntRectangle& frame);

    int GetWindowClass() const { return m_class; }
    Quartz::IntRectangle GetFrame() const;
    bool IsVisible() const;
    /// 0 for windows of this layer.
    unsigned long GetNumber() const { return m_number; }

    /// Gives the keyboard, and this key event with it, to the host's window that this one belongs to: the one with the host's
    /// document. False when there is none, or no window stands for this one.
    bool PassKeyToDocumentWindow(Object* event) const;

    // Those of others stay as they are.
    void SetSize(int width, int height);
    void MoveTo(int x, int y, bool bringToFront);
    void Show(bool visible);

private:
    friend class Window;
    void Place(const Quartz::IntRectangle& frame);

    /// What documents are shown in.
    static constexpr int kDocumentClass = 6;

    Window* m_window = nullptr;
    unsigned long m_number = 0;
    int m_class = kDocumentClass;
    Quartz::IntRectangle m_frame;
    bool m_visible = false;
};

}
