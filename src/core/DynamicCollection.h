#pragma once

#include "core/DynamicVector.h"
#include "core/IVector.h"

#include <memory>

namespace Nexel::CoreUtilities {

/// Items held by value in a growable vector and presented as a vector of their interface: `V` is an `IVector<I>`, or
/// an `IConstVector<I>` to let others only read. The owner fills and resizes the storage.
template <class Item, class I = Item, class V = Containers::IVector<I>, class Storage = Core::TDynamicVector<Item>>
class TDynamicCollection : public V {
public:
    explicit TDynamicCollection(int count = 0) : m_items(count) {}

    /// Copies items that are known by their interface: with their `Copy`, else by making one and assigning it.
    explicit TDynamicCollection(const Containers::IConstVector<I>& source) : m_items(source.GetCount()) {
        for (int index = 0; index < source.GetCount(); ++index) {
            if constexpr (requires(Item & item, const I& other) { item.Copy(other); })
                m_items[index].Copy(source.Get(index));
            else
                m_items[index] = Item(source.Get(index));
        }
    }

    int GetCount() const override { return m_items.GetSize(); }
    const I& Get(int index) const override { return m_items[index]; }
    virtual I& Get(int index) { return m_items[index]; }

    Item& GetItem(int index) { return m_items[index]; }
    const Item& GetItem(int index) const { return m_items[index]; }
    Storage& GetStorage() { return m_items; }
    const Storage& GetStorage() const { return m_items; }
    void SetSize(int count, bool allowShrink = false) { m_items.SetSize(count, allowShrink); }

private:
    Storage m_items;
};

/// A fixed number of separately allocated items, which the collection owns. The maker sets each of them once.
template <class Item, class I = Item, class V = Containers::IVector<I>>
class TCollection : public V {
public:
    explicit TCollection(int count) : m_items(std::make_unique<std::unique_ptr<Item>[]>(count)), m_count(count) {}

    void SetItem(int index, std::unique_ptr<Item> item) { m_items[index] = std::move(item); }

    int GetCount() const override { return m_count; }
    const I& Get(int index) const override { return *m_items[index]; }
    virtual I& Get(int index) { return *m_items[index]; }

private:
    std::unique_ptr<std::unique_ptr<Item>[]> m_items;
    int m_count;
};

}
