#pragma once

#include "gui/IWidget.h"

namespace Nexel::GUI {

/// A window, dialog or panel. Its position is that of its top left corner on the screen, its size includes the title bar.
class IWindow : public virtual IObject, public virtual ISystemObject {
public:
    virtual NativeObject* GetNativeHandle() const = 0;

    /// In front of all other windows of the screen, and there it stays.
    virtual void ShowTopmost() = 0;

    /// Raised when the user has closed the window.
    virtual Core::IEventProvider& GetCloseEventProvider() const = 0;
    /// Raised after every move and every change of the size.
    virtual Core::IEventProvider& GetFrameChangeEventProvider() const = 0;

    virtual void SetTitle(const char* title) = 0;
    /// Valid until the next call.
    virtual const char* GetTitle() const = 0;

    virtual IWidget* GetContentWidget() const = 0;
    /// The widget fills the window, which from then on follows its size.
    virtual void SetContentWidget(IWidget* widget, bool owned) = 0;

    virtual CDefaultButtonManager* GetDefaultButtonManager() = 0;
    /// Whether Escape closes the window.
    virtual void SetCloseOnEscape(bool close) = 0;
    /// When the owner closes, so does this window.
    virtual void SetOwnerWindow(NativeObject* owner) = 0;
};

class ICreatableWindow : public virtual IWindow, public virtual IChildCreate {};

/// The window object of a native window; none when it has none.
IWindow* GetWindowOfNativeWindow(NativeObject* window);

}
