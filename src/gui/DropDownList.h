#pragma once

#include "gui/osx/DropDownListWidgetBase.h"

namespace Nexel::GUI::Widgets {

/// A drop-down list with one event for all that the user chooses.
class CDropDownList : public CDropDownListWidgetBase {
public:
    /// The list shows the chosen item by then.
    Core::IEventProvider& GetSelectionEvent() const { return m_eventsHandler.selectionEvent; }
    IDropDownListEventsHandler& GetEventsHandler() override { return m_eventsHandler; }

private:
    class CDropDownListEventsHandler : public IDropDownListEventsHandler {
    public:
        void OnBeginSelect() override {}
        void OnSelect(int) override { selectionEvent.Notify(); }
        void OnEndSelect() override {}

        mutable Core::CEventProvider selectionEvent;
    };

    CDropDownListEventsHandler m_eventsHandler;
};

}
