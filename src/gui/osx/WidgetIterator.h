#pragma once

#include "core/IIterator.h"
#include "gui/IWidget.h"

namespace Nexel::GUI {

/// The widgets in a widget, from the back to the front. Views that somebody else made get an adapter on the way.
class CWidgetIterator : public Containers::I2WaysIterator<IWidget> {
public:
    explicit CWidgetIterator(IWidget& parent) : m_parent(parent) {}

    bool IsEnd() const override { return !m_current; }
    void Close() override { m_current = nullptr; }
    void First() override { GoTo(0); }
    void Next() override { GoOn(1); }
    void Last() override;
    void Previous() override { GoOn(-1); }
    const IWidget* Get() const override { return m_current; }
    IWidget* Get() override { return m_current; }

private:
    void GoTo(int index);
    void GoOn(int steps) {
        if (!IsEnd())
            GoTo(m_index + steps);
    }

    IWidget& m_parent;
    IWidget* m_current = nullptr;
    int m_index = -1;
};

}
