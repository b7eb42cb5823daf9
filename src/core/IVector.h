#pragma once

namespace Nexel::Containers {

// How the layers hand collections to each other. Indices run from 0 to the count less one and are not checked.
// None of these interfaces owns what it presents, unless the class behind it says so.

class IConstCount {
public:
    virtual int GetCount() const = 0;
    virtual ~IConstCount() = default;
};

class ICount : public virtual IConstCount {
public:
    virtual void SetCount(int count) = 0;
};

/// Objects, handed out by reference.
template <class T>
class IConstVector : public virtual IConstCount {
public:
    virtual const T& Get(int index) const = 0;
};

template <class T>
class IVector : public virtual IConstVector<T> {
public:
    using IConstVector<T>::Get;
    virtual T& Get(int index) = 0;
};

/// Values, handed out as copies.
template <class T>
class IConstValueVector : public virtual IConstCount {
public:
    virtual T Get(int index) const = 0;
};

template <class T>
class IValueVector : public virtual IConstValueVector<T> {
public:
    virtual void Set(int index, T value) = 0;
};

}
