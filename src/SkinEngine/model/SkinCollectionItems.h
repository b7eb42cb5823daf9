#pragma once

#include <memory>
#include <vector>

#include "SkinEngine/model/ISkinCollectionItemFactory.h"
#include "SkinEngine/model/SkinItemBase.h"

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
    void DeleteItem(int index) override { CSkinItemBase::Remove(std::move(m_items[index])); }
    Item* GetItem(int index) const override { return m_items[index].get(); }
    void EndCountChange(int delta) override {
        if (delta < 0)
            m_items.resize(m_items.size() + delta);
    }

protected:
    void SetItem(int index, std::unique_ptr<Item> item) { m_items[index] = std::move(item); }

private:
    std::vector<std::unique_ptr<Item>> m_items;
};

}
