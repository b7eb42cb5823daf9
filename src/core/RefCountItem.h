#pragma once

#include <atomic>
#include <type_traits>
#include <utility>

#include "core/Ownership.h"

namespace Nexel::Core {

/// A value that several holders share; the last one to let go deletes it. `T` is what it hands out: `const char*`,
/// a reference or a pointer. The creator holds the first reference and releases it like everybody else.
template <class T>
class IRefCountItem {
public:
    virtual void AddRef() = 0;
    virtual void Release() = 0;
    virtual int GetRefCount() const = 0;
    virtual T Get() const = 0;

protected:
    virtual ~IRefCountItem() = default;
};

/// Keeps the value in a `Storage`: a CCharString for a text, an OwnedPtr for an object.
/// `Count` is an int for items of one thread and an atomic int for shared ones.
template <class T, class Storage, class Count>
class TRefCountItem : public IRefCountItem<T> {
public:
    /// The arguments go to the storage.
    template <class... Arguments>
    explicit TRefCountItem(Arguments&&... arguments) : m_storage(std::forward<Arguments>(arguments)...) {}
    TRefCountItem(const TRefCountItem&) = delete;
    TRefCountItem& operator=(const TRefCountItem&) = delete;

    void AddRef() override { ++m_count; }
    void Release() override {
        if (--m_count == 0)
            delete this;
    }
    int GetRefCount() const override { return m_count; }
    T Get() const override {
        if constexpr (std::is_convertible_v<const Storage&, T>)
            return m_storage;
        else
            return m_storage.GetString();
    }

protected:
    ~TRefCountItem() override = default;

private:
    Storage m_storage;
    Count m_count{1};
};

/// For one thread.
template <class T, class Storage>
class RefCountItem final : public TRefCountItem<T, Storage, int> {
public:
    using TRefCountItem<T, Storage, int>::TRefCountItem;

private:
    ~RefCountItem() override = default;
};

/// For any threads; the value is destroyed on the one that drops the last reference.
template <class T, class Storage>
class MTRefCountItem final : public TRefCountItem<T, Storage, std::atomic<int>> {
public:
    using TRefCountItem<T, Storage, std::atomic<int>>::TRefCountItem;

private:
    ~MTRefCountItem() override = default;
};

/// Keeps one reference to an item, or none.
template <class T>
class RefCountItemPtr {
public:
    /// Adds a reference of its own.
    explicit RefCountItemPtr(IRefCountItem<T>* item = nullptr) { Set(item); }
    RefCountItemPtr(const RefCountItemPtr& other) { Set(other.m_item); }
    RefCountItemPtr(RefCountItemPtr&& other) noexcept : m_item(std::exchange(other.m_item, nullptr)) {}
    ~RefCountItemPtr() { Set(nullptr); }
    RefCountItemPtr& operator=(const RefCountItemPtr& other) {
        Set(other.m_item);
        return *this;
    }
    RefCountItemPtr& operator=(RefCountItemPtr&& other) noexcept {
        std::swap(m_item, other.m_item);
        return *this;
    }

    void Set(IRefCountItem<T>* item) {
        if (item)
            item->AddRef();
        if (IRefCountItem<T>* replaced = std::exchange(m_item, item))
            replaced->Release();
    }
    IRefCountItem<T>* GetItem() const { return m_item; }

private:
    IRefCountItem<T>* m_item = nullptr;
};

}
