#pragma once

#include <utility>

namespace Nexel::Core {

/// Holds a member that must exist before a class's bases and outlive them: list it as the first base.
/// `N` tells apart several holders of one type in a class.
template <class T, int N = 0>
class THolder {
public:
    template <class... Arguments>
    explicit THolder(Arguments&&... arguments) : m_held(std::forward<Arguments>(arguments)...) {}
    virtual ~THolder() = default;

protected:
    T& GetHeld() { return m_held; }
    const T& GetHeld() const { return m_held; }

private:
    T m_held;
};

/// The same for a member that the other bases are given by reference.
template <class T, int N = 0>
class TRefHolder : public THolder<T, N> {
public:
    using THolder<T, N>::THolder;
};

}
