#pragma once

namespace Nexel::Containers {

// Iterators stand at the end until `First` (or `Last`) is called, and are good only while their container does not
// change. At the end, `Next` stays there and there is nothing to get:
//
//     for (iterator->First(); !iterator->IsEnd(); iterator->Next())

template <class T>
class IConstIterator {
public:
    virtual bool IsEnd() const = 0;

    /// Moves to the end.
    virtual void Close() = 0;
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual const T* Get() const = 0;
    virtual ~IConstIterator() = default;
};

template <class T>
class IIterator : public virtual IConstIterator<T> {
public:
    using IConstIterator<T>::Get;
    virtual T* Get() = 0;
};

template <class T>
class TIConst2WaysIterator : public virtual IConstIterator<T> {
public:
    virtual void Last() = 0;

    /// From the first element this moves to the end.
    virtual void Previous() = 0;
};

template <class T>
class I2WaysIterator : public virtual IIterator<T> {
public:
    virtual void Last() = 0;

    /// From the first element this moves to the end.
    virtual void Previous() = 0;
};

/// Hands out values instead of objects: names, texts.
template <class T>
class IConstValueIterator {
public:
    virtual bool IsEnd() const = 0;

    /// Moves to the end.
    virtual void Close() = 0;
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual T GetValue() const = 0;
    virtual ~IConstValueIterator() = default;
};

}
