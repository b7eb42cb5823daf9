#pragma once

#include <atomic>
#include <cstddef>
#include <utility>

namespace Quartz {

/// What all things of this layer have in common: they live until their last reference is released.
/// A new object has one reference, its creator's. References may be taken and released on any thread.
class Object {
public:
    void Retain() const { m_references.fetch_add(1, std::memory_order_relaxed); }
    void Release() const {
        if (m_references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }
    int GetReferenceCount() const { return m_references.load(std::memory_order_relaxed); }

    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

protected:
    Object() = default;
    virtual ~Object() = default;

private:
    mutable std::atomic<int> m_references{1};
};

/// Keeps one reference to an object, or none. Functions that create or hand over an object return or take a `Ref`;
/// a plain pointer or C++ reference is only lent.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    /// Takes a reference of its own.
    Ref(T* object) : m_object(object) {
        if (m_object)
            m_object->Retain();
    }
    Ref(const Ref& other) : Ref(other.m_object) {}
    Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~Ref() {
        if (m_object)
            m_object->Release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    /// Takes over the caller's reference.
    static Ref Adopt(T* object) {
        Ref result;
        result.m_object = object;
        return result;
    }
    /// Hands the reference to the caller, who releases it.
    T* Detach() { return std::exchange(m_object, nullptr); }

    T* Get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return m_object != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.m_object == b.m_object; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.m_object == nullptr; }

private:
    T* m_object = nullptr;
};

}
