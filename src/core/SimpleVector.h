#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <utility>

namespace Nexel::Core {

/// A plain growable array without virtual operations. It grows to exactly the wanted count and never gives storage back
/// before it is destroyed, so shrinking and growing again within the allocation costs no memory.
/// Indices are not checked.
template <class T>
class TSimpleVector {
public:
    /// An empty vector whose elements are made (and plain values cleared) as they come into use.
    TSimpleVector() = default;

    /// `count` cleared elements. Every allocated slot then holds an element for good: when the count shrinks and grows
    /// again, the elements are those from before.
    explicit TSimpleVector(int count) : m_constructOnDemand(false) { Resize(count); }

    TSimpleVector(const TSimpleVector& other) : m_constructOnDemand(other.m_constructOnDemand) {
        m_data = AllocateSlots(other.m_count);
        std::uninitialized_copy_n(other.m_data, other.m_count, m_data);
        m_allocated = m_count = other.m_count;
    }
    TSimpleVector(TSimpleVector&& other) noexcept { Swap(other); }
    TSimpleVector& operator=(TSimpleVector other) noexcept {
        Swap(other);
        return *this;
    }
    ~TSimpleVector() { Release(); }

    /// New elements are cleared.
    void Resize(int count) {
        count = std::max(count, 0);
        if (count > m_allocated)
            Reallocate(count);
        if (m_constructOnDemand)
            ConstructUpTo(count);
        m_count = count;
    }

    /// Elements from the old count on receive the value.
    void Resize(int count, T value) {
        const int oldCount = m_count;
        Resize(count);
        if (count > oldCount)
            std::fill(m_data + oldCount, m_data + count, value);
    }

    /// Makes room without changing the count.
    void Reserve(int count) {
        if (count > m_allocated)
            Reallocate(count);
    }

    int GetCount() const { return m_count; }
    int GetAllocated() const { return m_allocated; }
    T* GetData() { return m_data; }
    const T* GetData() const { return m_data; }
    T& operator[](int index) { return m_data[index]; }
    const T& operator[](int index) const { return m_data[index]; }

    T* begin() { return m_data; }
    T* end() { return m_data + m_count; }
    const T* begin() const { return m_data; }
    const T* end() const { return m_data + m_count; }

private:
    static T* AllocateSlots(int count) { return count > 0 ? std::allocator<T>().allocate(static_cast<std::size_t>(count)) : nullptr; }

    int GetConstructed() const { return m_constructOnDemand ? m_count : m_allocated; }

    void ConstructUpTo(int count) {
        if (count > m_count)
            std::uninitialized_value_construct(m_data + m_count, m_data + count);
        else
            std::destroy(m_data + count, m_data + m_count);
    }

    void Reallocate(int allocated) {
        const int kept = GetConstructed();
        T* data = AllocateSlots(allocated);
        std::uninitialized_move_n(m_data, kept, data);
        if (!m_constructOnDemand)
            std::uninitialized_value_construct(data + kept, data + allocated);
        Release();
        m_data = data;
        m_allocated = allocated;
    }

    void Release() {
        std::destroy_n(m_data, GetConstructed());
        if (m_data)
            std::allocator<T>().deallocate(m_data, static_cast<std::size_t>(m_allocated));
    }

    void Swap(TSimpleVector& other) {
        std::swap(m_allocated, other.m_allocated);
        std::swap(m_count, other.m_count);
        std::swap(m_constructOnDemand, other.m_constructOnDemand);
        std::swap(m_data, other.m_data);
    }

    int m_allocated = 0;
    int m_count = 0;
    bool m_constructOnDemand = true;
    T* m_data = nullptr;
};

}
