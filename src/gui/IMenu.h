#pragma once

#include "core/IEventProvider.h"
#include "gui/Forward.h"

namespace Nexel::DataModel::Objects {
class IConstAction;
}

namespace Nexel::GUI {

/// A list to choose from. Functions that add something answer its place in the menu, where separators count, too.
class IMenu {
public:
    virtual ~IMenu() = default;

    /// Valid until the event loop goes on.
    virtual const char* GetTitle() const = 0;

    /// Runs the action when it is chosen, and is enabled when the action is. `owned`: the menu deletes the action.
    virtual int AddItem(DataModel::Objects::IConstAction* action, bool owned, const char* keyEquivalent = nullptr) = 0;
    virtual int AddItem(const char* title, const char* keyEquivalent = nullptr) = 0;
    virtual int AddSeparator() = 0;
    virtual int AddSubMenu(IMenu* menu, bool owned) = 0;
    /// `recursive`: also empties the menus in it.
    virtual void Clear(bool recursive) = 0;
    /// Leaves the items as they are, but no longer touches their actions and menus: for owners that delete those first.
    virtual void DetachItems(bool recursive) = 0;

    virtual void SetItemChecked(int index, bool checked) = 0;
    virtual void SetItemEnabled(int index, bool enabled) = 0;

    /// Raised when something was chosen from the menu or one in it, after its action has run.
    virtual Core::IEventProvider& GetSelectEventProvider() const = 0;
    virtual NativeObject* GetNativeMenu() const = 0;
};

}
