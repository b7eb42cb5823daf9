#pragma once

#include <memory>

#include "SkinEngine/elements/Forward.h"

namespace Nexel::Core {
class ICommand;
}

namespace Nexel::GUI {
class IChildCreate;
}

namespace Nexel::AppEngine {

/// Native widgets and windows that wait for the whole skin to be read before they open, in this order.
class ISkinWidgetOpenList {
public:
    virtual void AddOpenWidget(const GUI::IChildCreate& widget, std::unique_ptr<Core::ICommand> open) = 0;
    /// It will not be opened. To be called before it is deleted.
    virtual void RemoveOpenWidget(const GUI::IChildCreate& widget) = 0;
    virtual ~ISkinWidgetOpenList() = default;
};

}
