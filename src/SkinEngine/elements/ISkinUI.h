#pragma once

#include <memory>

#include "core/ICapture.h"
#include "core/IDisconnect.h"
#include "SkinEngine/elements/Forward.h"

namespace Nexel::Core {
class ICommand;
}

namespace Nexel::GUI {
class IChildCreate;
class ILightWidget;
}

namespace Nexel::Layout {
class ILayoutCell;
class ITableLayoutRow;
}

namespace Nexel::AppEngine {

/// Receives and keeps what the elements of one skin build, until the skin goes. It is captured as long as the user edits anything in
/// the skin. For the thread of the skin's window.
class ISkinUI : public virtual Core::ICapture, public virtual Core::IDisconnect {
public:
    /// The font file is unloaded with the skin.
    virtual void AddFont(const char* path) = 0;
    /// Native widgets, and what only opens over one, such as a tooltip.
    virtual void AddNativeWidget(std::unique_ptr<GUI::IChildCreate> widget) = 0;
    virtual void AddLightWidget(std::unique_ptr<GUI::ILightWidget> widget) = 0;
    /// Cells that no other cell owns.
    virtual void AddLayoutCell(std::unique_ptr<Layout::ILayoutCell> cell) = 0;
    /// Of a table that outlives the skin. The row belongs to the table.
    virtual void AddTableRow(Layout::ITableLayoutRow* row) = 0;
    /// Runs once, when the skin is taken from its model.
    virtual void AddDisconnectCommand(std::unique_ptr<Core::ICommand> command) = 0;

    /// The user's gestures on the object count as gestures of the skin, and end with it. It must live until the skin goes, or until
    /// `UntrackCapture`.
    virtual void TrackCapture(Core::ICapture& object) = 0;
    virtual void UntrackCapture(Core::ICapture& object) = 0;

    /// 0 as usual, 1 normal, 2 high.
    virtual int GetRefreshPriority() const = 0;
    virtual void SetRefreshPriority(int priority) = 0;

    virtual const ISkinModel& GetSkinModel() const = 0;
    virtual ISkinModel& GetSkinModel() = 0;
};

}
