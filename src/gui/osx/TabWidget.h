#pragma once

#include "core/Command.h"
#include "gui/osx/Widget.h"

namespace Nexel::GUI::Widgets {

/// Shows one of several widgets at a time, with a row of labels to choose from.
class CTabWidget : public CWidget {
public:
    CTabWidget();
    ~CTabWidget() override { RemoveView(); }

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    /// The widget isn't owned. It is created when it has no view yet.
    void AddTab(ICreatableWidget& widget, const char* label);
    /// One that doesn't exist yet is remembered for when the native view is made.
    void SelectTab(int index);
    /// -1 when there never was one.
    int GetSelectedTab() const;
    void RemoveAllTabs();

protected:
    void OnUnlink() override;

private:
    void StoreSelected(int index) { m_selected = index; }
    void SelectStored();

    mutable int m_selected = -1;
    Core::TArgCommand<CTabWidget, int> m_onSelected{this, &CTabWidget::StoreSelected};
    Foundation::Ref<> m_delegate;
};

}
