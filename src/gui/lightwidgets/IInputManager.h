#pragma once

#include "gui/Forward.h"

namespace Nexel::GUI {

/// Which light widget of a tree has the keyboard, and which one gets all of the mouse while a button is down. Any may be none.
class IInputManager {
public:
    virtual ~IInputManager() = default;

    /// Answers the one that had the focus before.
    virtual ILightWidget* SetFocus(ILightWidget* widget) = 0;
    virtual ILightWidget* GetFocus() const = 0;
    virtual ILightWidget* SetCapture(ILightWidget* widget) = 0;
    virtual ILightWidget* GetCapture() const = 0;
    virtual bool IsCapture(const ILightWidget* widget) const = 0;

    /// The widget, with all that is in it, is about to leave the tree: takes focus, pointer and capture from them.
    virtual void ReleaseWidget(ILightWidget& widget) = 0;
};

}
