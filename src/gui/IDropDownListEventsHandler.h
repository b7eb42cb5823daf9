#pragma once

namespace Nexel::GUI {

/// Hears of each choice that the user makes in a drop-down list.
class IDropDownListEventsHandler {
public:
    virtual ~IDropDownListEventsHandler() = default;

    virtual void OnBeginSelect() = 0;
    virtual void OnSelect(int index) = 0;
    virtual void OnEndSelect() = 0;
};

}
