#pragma once

#include "core/Value.h"

namespace Nexel::DataModel::GUIWidgets {

namespace PushableWidget {

enum EStateValue { Disabled, Normal, Focus, Hover, Pushed };

}

/// What a button looks like at the moment. Being pushed counts more than focus and pointer, but shows only while it is enabled.
class CPushableWidgetState : public Core::TValue<PushableWidget::EStateValue> {
public:
    explicit CPushableWidgetState(PushableWidget::EStateValue released = PushableWidget::Normal)
        : TValue(released), m_released(released) {}

    bool IsPushed() const { return GetValue() == PushableWidget::Pushed; }
    void SetPushed(bool pushed) {
        m_pushed = pushed;
        Refresh();
    }
    /// What it looks like while it isn't pushed.
    void SetReleasedState(PushableWidget::EStateValue state) {
        m_released = state;
        Refresh();
    }

private:
    void Refresh() { SetValue(m_pushed && m_released != PushableWidget::Disabled ? PushableWidget::Pushed : m_released); }

    PushableWidget::EStateValue m_released;
    bool m_pushed = false;
};

}
