#pragma once

#include "core/ICommand.h"
#include "gui/Forward.h"
#include "platform/foundation/Object.h"
#include "platform/foundation/Selector.h"

namespace Nexel::GUI::OSX {

/// Runs a command when a control sends it its action. Neither owns the other.
Foundation::Ref<> CreateActionTarget(Core::ICommand* command);
inline Foundation::Selector GetActionSelector() {
    return "onAction:"_sel;
}

/// Runs a command with the place that a chosen item has in the menu, -1 for an item of another menu, when the item sends it its
/// action. Neither owns the other, nor the menu.
Foundation::Ref<> CreateMenuItemTarget(Core::TIArgCommand<int>* command, NativeObject* menu);
void SetMenuItemTargetMenu(NativeObject* target, NativeObject* menu);
inline Foundation::Selector GetMenuItemSelector() {
    return "menuItemSelected:"_sel;
}

/// A class like this one, for views, but with coordinates that run downwards.
Foundation::Class* GetFlippedClass(Foundation::Class* superclass);

}
