#pragma once

#include <atomic>
#include <cstring>

#include "core/EventProvider.h"
#include "core/IValue.h"
#include "core/Ownership.h"
#include "core/StringFunctions.h"

namespace Nexel::Core {

/// Keeps what a TValue holds. Numbers, bools and enumerations may be read by any thread while another one sets them.
template <class T>
class TValueStorage {
public:
    explicit TValueStorage(T value = T()) : m_value(value) {}

    T Get() const { return m_value.load(std::memory_order_acquire); }
    /// False when that changes nothing. A NaN, given or held, never changes anything.
    bool Set(T value) {
        const T held = m_value.load(std::memory_order_relaxed);
        if (!(value < held) && !(held < value))
            return false;
        m_value.store(value, std::memory_order_release);
        return true;
    }

private:
    std::atomic<T> m_value;
};

/// A text: none and the empty text are different values.
template <>
class TValueStorage<const char*> {
public:
    explicit TValueStorage(const char* text = nullptr) : m_text(Copy(text)) {}
    ~TValueStorage() { delete[] m_text; }
    TValueStorage(const TValueStorage&) = delete;
    TValueStorage& operator=(const TValueStorage&) = delete;

    const char* Get() const { return m_text; }
    char* Clone() const { return Copy(m_text); }
    bool Set(const char* text) {
        if (text == m_text || (text && m_text && std::strcmp(text, m_text) == 0))
            return false;
        Adopt(Copy(text));
        return true;
    }
    void Adopt(char* text) {
        delete[] m_text;
        m_text = text;
    }

private:
    static char* Copy(const char* text) { return text ? DuplicateText(text) : nullptr; }

    char* m_text;
};

/// An object that is held through its interface and copied by `Clone`. Every set counts as a change.
template <class I>
class TValueStorage<const I&> {
public:
    TValueStorage() = default;
    explicit TValueStorage(const I& value) : m_object(value.Clone(), true) {}
    TValueStorage(const I* object, bool owned) : m_object(object, owned) {}

    const I& Get() const { return *m_object.GetObject(); }
    I* Clone() const { return m_object.GetObject() ? m_object.GetObject()->Clone() : nullptr; }
    bool Set(const I& value) {
        Adopt(value.Clone());
        return true;
    }
    void Adopt(const I* object) { m_object.Set(object, true); }
    bool IsEmpty() const { return !m_object.GetObject(); }

private:
    TOwnership<const I> m_object;
};

/// A value beside its change event: `TValue<double, CEventProvider> m_width{100.0};`
/// With a CMTEventProvider several threads may watch it. Texts and objects belong to one thread all the same.
/// Objects can also be given as (pointer, owned). Constructed without an object, the value must not be read before
/// one is set.
template <class T, class EventProvider = CEventProvider>
class TValue : public virtual TIValue<T> {
public:
    template <class... Initial>
    explicit TValue(Initial&&... initial) : m_value(std::forward<Initial>(initial)...) {}
    TValue(const TValue&) = delete;
    TValue& operator=(const TValue&) = delete;

    IEventProvider& GetValueChangedEvent() const override { return m_changed; }
    T GetValue() const override { return m_value.Get(); }
    void SetValue(T value) override {
        if (m_value.Set(value))
            m_changed.Notify();
    }

    /// Texts and objects: takes over a copy that the caller owned (a text as an array) without making another.
    void AdoptValue(typename TValueCopy<T>::Type copy) {
        m_value.Adopt(copy);
        m_changed.Notify();
    }
    /// Texts and objects: a new copy, owned by the caller, or none when there is no value.
    typename TValueCopy<T>::Type CloneValue() const { return m_value.Clone(); }

private:
    TValueStorage<T> m_value;
    mutable EventProvider m_changed;
};

/// A text or an object that is read by copying.
template <class T, class EventProvider = CEventProvider>
class TValueFactory : public virtual TIValueFactory<T> {
public:
    template <class... Initial>
    explicit TValueFactory(Initial&&... initial) : m_value(std::forward<Initial>(initial)...) {}

    IEventProvider& GetValueChangedEvent() const override { return m_value.GetValueChangedEvent(); }
    typename TValueCopy<T>::Type GetValue() const override { return m_value.CloneValue(); }
    void SetValue(T value) override { m_value.SetValue(value); }
    void AdoptValue(typename TValueCopy<T>::Type copy) { m_value.AdoptValue(copy); }

private:
    TValue<T, EventProvider> m_value;
};

}
