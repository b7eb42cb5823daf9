#pragma once

#include "core/CharString.h"
#include "core/DynamicCollection.h"
#include "core/IVector.h"

#include <memory>
#include <vector>

namespace Nexel::Containers {

/// A tree of named folders with items in them, as menus show it. Whoever hands one out says how long it stays the same.
template <class I>
class IFolder {
public:
    /// Never null.
    virtual const char* GetName() const = 0;
    /// The items that lie directly in the folder.
    virtual const IVector<I>& GetItems() const = 0;
    virtual const IVector<IFolder>& GetSubFolders() const = 0;
    virtual ~IFolder() = default;
};

/// Keeps items of class `Item`, which are shown as `I`. Copies are complete trees of their own.
template <class Item, class I = Item>
class Folder : public virtual IFolder<I> {
public:
    explicit Folder(const char* name = nullptr) : m_name(name) {}

    void SetName(const char* name) { m_name = name; }
    void AddItem(const Item& item) {
        m_items.SetSize(m_items.GetCount() + 1);
        m_items.GetItem(m_items.GetCount() - 1) = item;
    }
    /// The reference is good until the next sub-folder is added.
    Folder& AddSubFolder(const char* name) {
        m_subFolders.folders.emplace_back(name);
        return m_subFolders.folders.back();
    }

    const char* GetName() const override { return m_name.GetString(); }
    const IVector<I>& GetItems() const override { return m_items; }
    const IVector<IFolder<I>>& GetSubFolders() const override { return m_subFolders; }

private:
    struct CSubFolders : IVector<IFolder<I>> {
        int GetCount() const override { return static_cast<int>(folders.size()); }
        const IFolder<I>& Get(int index) const override { return folders[index]; }
        IFolder<I>& Get(int index) override { return folders[index]; }

        std::vector<Folder> folders;
    };

    Core::CCharString m_name;
    CSubFolders m_subFolders;
    CoreUtilities::TDynamicCollection<Item, I> m_items;
};

}
