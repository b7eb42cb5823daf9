#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace Foundation {

class Class;

/// What every object starts with: its class and its reference count. Everything else is asked for by messages (Message.h).
///
/// A new object has one reference, its creator's. The last release sends `dealloc`; what `dealloc` itself retains and releases
/// doesn't matter any more. References may be taken and released on any thread.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// The object's class at this moment: `SetClass` can change it.
    Class* GetClass() const { return m_class.load(std::memory_order_relaxed); }
    int GetReferenceCount() const { return m_references.load(std::memory_order_relaxed); }

private:
    friend class Class;
    friend class Runtime;
    friend Object* Retain(Object* object);
    friend void Release(Object* object);
    friend Class* SetClass(Object* object, Class* newClass);

    std::atomic<Class*> m_class{nullptr};
    std::atomic<std::int32_t> m_references{1};
};

// All of these take null, and then do nothing.

/// Answers the object.
Object* Retain(Object* object);
void Release(Object* object);
/// Releases the object when the thread's current AutoreleasePool ends. Answers the object.
Object* Autorelease(Object* object);

template <class T>
T* Retain(T* object) {
    return static_cast<T*>(Retain(static_cast<Object*>(object)));
}
template <class T>
T* Autorelease(T* object) {
    return static_cast<T*>(Autorelease(static_cast<Object*>(object)));
}

/// Keeps one reference to an object, or none.
template <class T = Object>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    /// Takes a reference of its own.
    Ref(T* object) : m_object(Retain(object)) {}
    Ref(const Ref& other) : Ref(other.m_object) {}
    // clang-format off
    template <class Other>
        requires std::is_convertible_v<Other*, T*>
    Ref(const Ref<Other>& other) : Ref(static_cast<T*>(other.Get())) {}
    // clang-format on
    Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~Ref() { Release(m_object); }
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
    operator T*() const { return m_object; }

private:
    T* m_object = nullptr;
};

}
