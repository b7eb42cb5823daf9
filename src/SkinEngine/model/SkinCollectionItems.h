#pragma once

#include <memory>
#include <vector>

#include "SkinEngine/model/ISkinCollectionItemFactory.h"

namespace Nexel::AppEngine {

/// The places of a collection's items. Factories derive from it and build the items.
template <class Item>
class TSkinCollectionItems : public ISkinCollectionItemFactory {
public:
    int GetCount() const override { return static_cast<int>(m_items.size()); }
    void BeginCountChange(int delta) override {
        if (delta > 0)
            m_items.resize(m_items.size() + delta);
    }
    void DeleteItem(int index) override { m_items[index] = {}; }
    Item* GetItem(int index) const override { return m_items[index].item.get(); }
    void EndCountChange(int delta) override {
        if (delta < 0)
            m_items.resize(m_items.size() + delta);
    }

protected:
    /// `budget`: what the item has spent, held as long as the item.
    void SetItem(int index, std::unique_ptr<Item> item, std::shared_ptr<const void> budget = nullptr) {
        m_items[index] = {std::move(item), std::move(budget)};
    }

private:
    struct SPlace {
        std::unique_ptr<Item> item;
        std::shared_ptr<const void> budget;
    };

    std::vector<SPlace> m_items;
};

}
