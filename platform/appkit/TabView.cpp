#include "platform/appkit/TabView.h"

#include <algorithm>

#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

constexpr float kTabHeight = 24;

// clang-format off
const NativeClass<TabViewItem> itemClass("NSObject", {
    Method<&TabViewItem::Init>("initWithIdentifier:"),
    Method<&TabViewItem::SetLabel>("setLabel:"),
    Method<&TabViewItem::GetLabel>("label"),
    Method<&TabViewItem::SetView>("setView:"),
    Method<&TabViewItem::GetView>("view"),
});

const NativeClass<TabView> tabViewClass("NSView", {
    Method<&TabView::SetDelegate>("setDelegate:"),
    Method<&TabView::AddItem>("addTabViewItem:"),
    Method<&TabView::RemoveItem>("removeTabViewItem:"),
    Method<&TabView::GetCount>("numberOfTabViewItems"),
    Method<&TabView::GetItem>("tabViewItemAtIndex:"),
    Method<&TabView::IndexOf>("indexOfTabViewItem:"),
    Method<&TabView::Select>("selectTabViewItem:"),
    Method<&TabView::SelectAt>("selectTabViewItemAtIndex:"),
    Method<&TabView::GetSelected>("selectedTabViewItem"),
    Method<&TabView::Layout>("layout"),
    // Whoever moves a page, it stays below the labels.
    Method("subviewDidMove:", +[](Object* self, Selector, Object*) { static_cast<TabView*>(self)->Layout(); }),
    Method<&TabView::Draw>("drawRect:"),
    Method<&TabView::MouseDown>("mouseDown:"),
    Method<&TabView::KeyDown>("keyDown:"),
    Method("acceptsFirstResponder", +[](Object*, Selector) { return true; }),
    Method("acceptsFirstMouse:", +[](Object*, Selector, Object*) { return true; }),
});
// clang-format on

}

void TabViewItem::SetLabel(Object* label) {
    m_label = GetText(label);
    if (m_tabView)
        m_tabView->SetNeedsDisplay(true);
}

Object* TabViewItem::GetLabel() const {
    return MakeString(m_label);
}
Object* TabViewItem::GetView() const {
    return m_view;
}

void TabViewItem::SetView(Object* view) {
    const bool isShown = m_tabView && m_tabView->GetSelected() == this;
    if (isShown)
        m_tabView->ShowPage(false);
    m_view = Cast<View>(view);
    if (isShown)
        m_tabView->ShowPage(true);
}

void TabView::ShowPage(bool shown) {
    const Ref<View> page(m_selected ? m_selected->m_view : nullptr);
    if (!page)
        return;
    if (shown) {
        AddSubview(page);
        Layout();
    } else if (page->GetSuperview() == this) {
        page->RemoveFromSuperview();
    }
}

void TabView::AddItem(Object* added) {
    const Ref<TabViewItem> item(Cast<TabViewItem>(added));
    if (!item || item->m_tabView)
        return;
    item->m_tabView = this;
    m_items.push_back(item);
    SetNeedsDisplay(true);
    if (!m_selected)
        Select(item);
}

void TabView::RemoveItem(Object* removed) {
    const Ref<TabViewItem> item(Cast<TabViewItem>(removed));
    const int index = IndexOf(removed);
    if (!item || index == kNotFound)
        return;
    if (item == m_selected) {
        ShowPage(false);
        m_selected = nullptr;
    }
    item->m_tabView = nullptr;
    m_items.erase(m_items.begin() + index);
    SetNeedsDisplay(true);
    if (!m_selected && !m_items.empty())
        SelectAt(std::min(index, GetCount() - 1));
}

Object* TabView::GetItem(int index) const {
    return index >= 0 && index < GetCount() ? m_items[index].Get() : nullptr;
}

int TabView::IndexOf(Object* item) const {
    const auto found = std::find(m_items.begin(), m_items.end(), item);
    return found == m_items.end() ? kNotFound : static_cast<int>(found - m_items.begin());
}

Object* TabView::GetSelected() const {
    return m_selected;
}

void TabView::Select(Object* selected) {
    const Ref<TabViewItem> item(Cast<TabViewItem>(selected));
    if (!item || item->m_tabView != this || item == m_selected)
        return;
    const Ref<TabView> keep(this);
    ShowPage(false);
    m_selected = item;
    ShowPage(true);
    SetNeedsDisplay(true);
    if (RespondsTo(m_delegate, "tabView:didSelectTabViewItem:"_sel))
        Send(m_delegate, "tabView:didSelectTabViewItem:"_sel, this, item);
}

void TabView::Layout() {
    const Size size = GetBounds().size;
    if (m_selected && m_selected->m_view && m_selected->m_view->GetSuperview() == this)
        Send(m_selected->m_view.Get(), "setFrame:"_sel,
             Rect(1, 1, std::max(size.width - 2, 0.0f), std::max(size.height - kTabHeight - 1, 0.0f)));
}

Rect TabView::GetTab(int index) const {
    float left = 6;
    for (int i = 0;; ++i) {
        const float width =
            static_cast<float>(static_cast<int>(Drawing::GetTextWidth(m_items[i]->m_label, Drawing::GetSystemFont()))) + 24;
        if (i == index)
            return Rect(left, GetBounds().size.height - kTabHeight, width, kTabHeight);
        left += width - 1;
    }
}

void TabView::MouseDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (!event)
        return;
    const Point place = ConvertPointFrom(event->GetLocation(), nullptr);
    for (int i = 0; i < GetCount(); ++i)
        if (ContainsPixel(GetTab(i), place)) {
            SelectAt(i);
            return;
        }
}

void TabView::KeyDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    const int key = event ? event->GetKey() : 0;
    const int selected = IndexOf(m_selected);
    if (selected != kNotFound && (key == kLeftArrow || key == kRightArrow))
        SelectAt(selected + (key == kLeftArrow ? -1 : 1));
    else
        View::KeyDown(object);
}

void TabView::Draw(Rect) {
    Quartz::Context& context = *GetDrawingContext();
    const Size size = GetBounds().size;
    const bool isFocused = GetOwner() && GetOwner()->GetFirstResponder() == this;
    Drawing::DrawBox(context, Rect(0, 0, size.width, size.height - kTabHeight + 1), Drawing::kWindowColor, Drawing::kBorderColor);
    for (int i = 0; i < GetCount(); ++i) {
        const bool isSelected = m_items[i] == m_selected;
        const Rect tab = GetTab(i);
        Drawing::DrawBox(context, tab, isSelected ? Drawing::kWindowColor : Quartz::Color{0.82, 0.82, 0.82, 1}, Drawing::kBorderColor);
        if (isSelected) {
            // The page and its tab are one.
            Drawing::Fill(context, Rect(tab.origin.x + 1, tab.origin.y, tab.size.width - 2, 1), Drawing::kWindowColor);
            Drawing::Fill(context, Rect(tab.origin.x + 1, tab.GetTop() - 2, tab.size.width - 2, 2),
                          isFocused ? Drawing::kAccentColor : Drawing::kBorderColor);
        }
        Drawing::DrawText(context, m_items[i]->m_label, Drawing::GetSystemFont(), Drawing::kTextColor, tab, Drawing::EAlign::Center);
    }
}

}
