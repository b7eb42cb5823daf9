#pragma once

#include "core/IEventProvider.h"

namespace Nexel::Core {

/// A value that can be read and watched. `T` is a number, a bool, an enumeration, `const char*` (a text, possibly
/// none) or a constant reference to an object; texts and objects are borrowed and valid until the value changes.
template <class T>
class TIConstValue : public virtual IValueChangedEventProvider {
public:
    virtual T GetValue() const = 0;
};

template <class T>
class TIValue : public virtual TIConstValue<T> {
public:
    /// Texts and objects are copied. The event is notified, on the caller's thread, when the value really changed.
    virtual void SetValue(T value) = 0;
};

/// What a value's copy is when the caller owns it: `char*` (deleted as an array) for a text, a pointer for an object.
template <class T>
struct TValueCopy {
    using Type = T;
};
template <>
struct TValueCopy<const char*> {
    using Type = char*;
};
template <class I>
struct TValueCopy<const I&> {
    using Type = I*;
};

/// A value that is read by copying: for texts and objects that may change on another thread meanwhile.
template <class T>
class TIConstValueFactory : public virtual IValueChangedEventProvider {
public:
    /// A new copy that the caller owns, or none when there is no value.
    virtual typename TValueCopy<T>::Type GetValue() const = 0;
};

template <class T>
class TIValueFactory : public virtual TIConstValueFactory<T> {
public:
    /// Stores a copy of its own.
    virtual void SetValue(T value) = 0;
};

}
