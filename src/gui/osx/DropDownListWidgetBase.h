#pragma once

#include <memory>

#include "core/Command.h"
#include "graphics/IFont.h"
#include "gui/IDropDownListEventsHandler.h"
#include "gui/osx/Widget.h"

namespace Nexel::GUI::Widgets {

/// Texts of which one is chosen. Derived classes bring the handler that hears of the user's choices; the list shows them by then.
/// There are no items before the native list exists.
class CDropDownListWidgetBase : public CWidget {
public:
    CDropDownListWidgetBase();
    ~CDropDownListWidgetBase() override { RemoveView(); }

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    /// Answers the count: nothing needs to be prepared here.
    int ReserveItems(int count, int /*textLength*/) { return count; }
    /// Answers the new item's place, or -1 when there is none.
    int AddItem(const char* text);
    int InsertItem(int index, const char* text);
    int GetItemCount() const;
    void RemoveItem(int index);
    void RemoveAllItems();
    /// Raises no event.
    void SelectItem(int index);
    /// -1 for none.
    int GetSelectedItem() const;

    /// Keeps a copy.
    void SetFont(const Graphics::IFont& font);
    /// None unless one was set.
    Graphics::IFont* GetFont() const { return m_font.get(); }

    virtual IDropDownListEventsHandler& GetEventsHandler() = 0;

protected:
    void OnUnlink() override;

private:
    void OnItemSelected(int index);
    bool HasItem(int index) const { return index >= 0 && index < GetItemCount(); }

    Core::TArgCommand<CDropDownListWidgetBase, int> m_onItemSelected{this, &CDropDownListWidgetBase::OnItemSelected};
    Foundation::Ref<> m_itemTarget;
    std::unique_ptr<Graphics::IFont> m_font;
};

}
