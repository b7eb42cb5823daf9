#pragma once

#include <type_traits>
#include <utility>

namespace Nexel::Core {

/// The type through which an object is deleted by owners that don't know its class.
class IDestroy {
public:
    virtual ~IDestroy() = default;
};

/// An object behind an untyped pointer, which is exactly a pointer to the interface it is kept under.
class IVoid : public virtual IDestroy {
public:
    virtual const void* Get() const = 0;
    virtual void* Get() = 0;
};

/// A pointer to an object, possibly none, with a flag that says whether the holder deletes it.
/// Ownership never moves between holders by itself; only std::move passes it on.
template <class I>
class TOwnership : public IVoid {
public:
    TOwnership() = default;
    TOwnership(I* object, bool owned) : m_object(object), m_owned(owned) {}
    TOwnership(TOwnership&& other) noexcept
        : m_object(std::exchange(other.m_object, nullptr)), m_owned(std::exchange(other.m_owned, true)) {}
    TOwnership& operator=(TOwnership&& other) noexcept {
        if (this != &other) {
            I* object = std::exchange(other.m_object, nullptr);
            Set(object, std::exchange(other.m_owned, true));
        }
        return *this;
    }
    ~TOwnership() override { Set(nullptr, true); }

    /// Takes another object. The one held until now is deleted when it was owned, unless it is the same.
    void Set(I* object, bool owned) {
        I* replaced = m_owned && m_object != object ? m_object : nullptr;
        m_object = object;
        m_owned = owned;
        delete replaced;
    }

    I* GetObject() const { return m_object; }
    bool IsOwned() const { return m_owned; }

    const void* Get() const override { return m_object; }
    void* Get() override { return const_cast<std::remove_const_t<I>*>(m_object); }

private:
    I* m_object = nullptr;
    bool m_owned = true;
};

/// A TOwnership whose copies hold and own a clone of the object, made by its `Clone`.
template <class I>
class TOwnershipWithClone : public TOwnership<I> {
public:
    using TOwnership<I>::TOwnership;
    TOwnershipWithClone() = default;
    TOwnershipWithClone(const TOwnershipWithClone& other) : TOwnership<I>(CloneOf(other), true) {}
    TOwnershipWithClone(TOwnershipWithClone&&) noexcept = default;
    TOwnershipWithClone& operator=(const TOwnershipWithClone& other) {
        if (this != &other)
            this->Set(CloneOf(other), true);
        return *this;
    }
    TOwnershipWithClone& operator=(TOwnershipWithClone&&) noexcept = default;

private:
    static I* CloneOf(const TOwnershipWithClone& other) { return other.GetObject() ? other.GetObject()->Clone() : nullptr; }
};

/// Owns an object, which it deletes with itself, and gives it out as a pointer or a reference:
/// the storage of reference-counted items.
template <class T>
class OwnedPtr {
public:
    explicit OwnedPtr(T* object = nullptr) : m_object(object) {}
    ~OwnedPtr() { delete m_object; }
    OwnedPtr(const OwnedPtr&) = delete;
    OwnedPtr& operator=(const OwnedPtr&) = delete;

    operator T*() const { return m_object; }
    operator T&() const { return *m_object; }

private:
    T* m_object;
};

}

namespace Nexel::CoreUtilities {

/// Lets an owner that only knows IDestroy delete any object: it goes with the adapter.
template <class T>
class TDestroyAdapter : public Core::IDestroy {
public:
    explicit TDestroyAdapter(T* object) : m_object(object) {}
    ~TDestroyAdapter() override { delete m_object; }
    TDestroyAdapter(const TDestroyAdapter&) = delete;
    TDestroyAdapter& operator=(const TDestroyAdapter&) = delete;

private:
    T* m_object;
};

}
