#pragma once

#include "core/IIterator.h"

#include <type_traits>
#include <utility>

namespace Nexel::Containers {

// The iterator interfaces over standard containers. An adapter says what is presented of the container's element: the
// element itself, its first or its second part. Pointers are presented as the objects behind them.

struct SIdentityAdapt {
    template <class E>
    E& operator()(E& element) const {
        return element;
    }
};

struct CFirstAdapt {
    template <class E>
    auto& operator()(E& element) const {
        return element.first;
    }
};

struct CSecondAdapt {
    template <class E>
    auto& operator()(E& element) const {
        return element.second;
    }
};

template <class Interface, class Container>
class TStdIteratorBase : public Interface {
public:
    explicit TStdIteratorBase(Container& container) : m_container(&container), m_position(container.end()) {}

    bool IsEnd() const override { return m_position == m_container->end(); }
    void Close() override { m_position = m_container->end(); }
    void First() override { m_position = m_container->begin(); }
    void Next() override {
        if (!IsEnd())
            ++m_position;
    }

protected:
    template <class T, class Adapter>
    T* GetObject() const {
        auto&& object = Adapter()(*m_position);
        if constexpr (std::is_convertible_v<decltype(object), T*>)
            return object;
        else
            return &object;
    }

    Container* m_container;
    decltype(std::declval<Container&>().begin()) m_position;
};

template <class T, class Container, class Adapter = SIdentityAdapt>
class TStdConstIterator : public TStdIteratorBase<IConstIterator<T>, const Container> {
public:
    using TStdIteratorBase<IConstIterator<T>, const Container>::TStdIteratorBase;
    const T* Get() const override { return this->template GetObject<const T, Adapter>(); }
};

template <class T, class Container, class Adapter = SIdentityAdapt, class Interface = IIterator<T>>
class TStdIterator : public TStdIteratorBase<Interface, Container> {
public:
    using TStdIteratorBase<Interface, Container>::TStdIteratorBase;
    const T* Get() const override { return this->template GetObject<const T, Adapter>(); }
    T* Get() override { return this->template GetObject<T, Adapter>(); }
};

/// For containers that can be walked backwards.
template <class T, class Container, class Adapter = SIdentityAdapt>
class TStd2WaysIterator : public TStdIterator<T, Container, Adapter, I2WaysIterator<T>> {
public:
    using TStdIterator<T, Container, Adapter, I2WaysIterator<T>>::TStdIterator;

    void Last() override {
        this->Close();
        if (this->m_position != this->m_container->begin())
            --this->m_position;
    }
    void Previous() override {
        if (this->m_position == this->m_container->begin())
            this->Close();
        else if (!this->IsEnd())
            --this->m_position;
    }
};

/// Hands out values: the names or the texts of a map.
template <class T, class Container, class Adapter = SIdentityAdapt>
class TStdConstValueIterator : public TStdIteratorBase<IConstValueIterator<T>, const Container> {
public:
    using TStdIteratorBase<IConstValueIterator<T>, const Container>::TStdIteratorBase;
    T GetValue() const override {
        auto&& value = Adapter()(*this->m_position);
        if constexpr (requires { value.GetString(); })
            return value.GetString();
        else
            return value;
    }
};

}
