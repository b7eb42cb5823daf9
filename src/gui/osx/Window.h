#pragma once

#include "gui/KeyboardTarget.h"
#include "gui/osx/WindowBase.h"
#include "gui/WidgetEventsTarget.h"

namespace Nexel::GUI {

/// A window that makes its own native window. Derived classes choose in `CreateIn` what kind it is:
///
///     bool CreateIn(NativeObject* owner) override { return CreateDialogWindow(owner); }
///
/// and fill it when their events target gets `OnCreate`. Keys that nobody takes go to the owner: so the host's shortcuts keep working.
class CWindow : public CWindowBase, public virtual ICreatableWindow {
public:
    /// Over the native widget around the light one.
    bool Create(ILightWidget& parent) override;
    bool Create(IWidget& parent) override;
    bool Create(IWindow& parent) override;
    /// In the given native window's care, or in nobody's.
    virtual bool CreateIn(NativeObject* owner) = 0;

    /// Returns when the window is closed, which happens by itself where nobody can answer it. Other windows get no input meanwhile.
    void RunModal();

    virtual IWidgetEventsTarget* GetEventsTarget() { return &m_nativeEventsHandler; }
    virtual IKeyboardTarget* GetKeyboardTarget() { return &m_nativeKeyboardTarget; }

protected:
    CWindow() = default;

    /// `role` names the window's class; `style` as of EWindowStyle in platform/appkit.
    bool CreateNativeWindow(NativeObject* owner, Foundation::Class* baseClass, const char* role, int style);
    /// With a title bar and a close button.
    bool CreateDialogWindow(NativeObject* owner);
    /// The same, small, for tools.
    bool CreateToolPanel(NativeObject* owner);
    /// For tools, without a close button.
    bool CreatePanel(NativeObject* owner);

    Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) override;
    void OnKeyEvent(Private::COSXNativeNSEvent& event) override;
    void OnCanBecomeKeyWindow(Private::COSXNativeBoolReturnEvent& event) override { event.result = true; }
    void OnWillClose() override;
    void OnSystemObjectDestroyed(INativeEvent& event) override;

    CNativeWidgetEventsHandler m_nativeEventsHandler{*this};
    CNativeKeyboardTarget m_nativeKeyboardTarget{*this};

private:
    bool CreatePanelOfStyle(NativeObject* owner, int style);

    bool m_inModal = false;
    // An owner that sends the key back must not get it again.
    bool m_forwardingKeyDown = false;
    bool m_forwardingKeyUp = false;
};

/// A plain window with a title bar and a close button.
class CFrameWindow : public CWindow {
public:
    bool CreateIn(NativeObject* owner) override { return CreateDialogWindow(owner); }
};

/// From the screen to the widget's coordinates, and back.
void ScreenToWidget(const IWidget& widget, Core::C2DPoint& point);
void WidgetToScreen(const IWidget& widget, Core::C2DPoint& point);
void CenterWindow(IWindow& window);
/// Whether the view has a widget.
bool IsFrameworkView(NativeObject* view);
/// Whether the widget's window has the keyboard.
bool IsInKeyWindow(const IWidget& widget);

}
