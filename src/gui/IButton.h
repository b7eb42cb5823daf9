#pragma once

#include "gui/IWidget.h"

namespace Nexel::GUI {

class IButton : public virtual IWidget {
public:
    /// Whether it looks like the one that Return presses.
    virtual void SetDefault(bool isDefault) = 0;
    /// As if the user had clicked it.
    virtual void Click() = 0;
};

class IButtonEventsHandler {
public:
    virtual ~IButtonEventsHandler() = default;

    virtual void OnClick() = 0;
};

}
