#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <type_traits>
#include <utility>

namespace Nexel::Core {

// Growth strategies answer the capacity that a vector should have for a new size.

/// Geometric growth in steps of 4, for texts: at least half as much again, and smaller only below two thirds.
struct CExpGrowthStrategy {
    int GetCapacity(int size, int capacity) const {
        const std::int64_t current = capacity;
        if (size > capacity)
            return RoundUp(std::max<std::int64_t>(size, 3 * current / 2));
        return size >= 2 * current / 3 ? capacity : RoundUp(size);
    }

private:
    static int RoundUp(std::int64_t size) {
        return static_cast<int>(std::min<std::int64_t>((size + 3) / 4 * 4, std::numeric_limits<int>::max()));
    }
};

/// Growth by at least one step, for everything else: with the usual step of 1 a full vector grows to exactly the size.
struct CStepGrowthStrategy {
    int step = 1;

    int GetCapacity(int size, int capacity) const {
        const std::int64_t current = capacity;
        if (size > capacity)
            return static_cast<int>(
                std::min(std::max<std::int64_t>(size, current + step), std::int64_t{std::numeric_limits<int>::max()}));
        return size < current - step ? size : capacity;
    }
};

/// Carries elements as raw bytes.
template <class T>
struct TMemoryCopier {
    static_assert(std::is_trivially_copyable_v<T>);

    static void Copy(T* to, const T* from, int count) {
        if (count > 0)
            std::memcpy(to, from, sizeof(T) * static_cast<std::size_t>(count));
    }
    static void Move(T* to, T* from, int count) { Copy(to, from, count); }
};

/// Carries elements one by one with their assignment operator.
template <class T>
struct TEqualOperatorCopier {
    static void Copy(T* to, const T* from, int count) { std::copy(from, from + count, to); }
    static void Move(T* to, T* from, int count) { std::move(from, from + count, to); }
};

/// A growable array whose elements are never copied: whenever SetSize needs new storage, all elements are new ones.
/// Indices are not checked. Elements between the size and the capacity exist, but hold no meaning.
template <class T, class Growth = CStepGrowthStrategy>
class TNCDynamicVector {
public:
    explicit TNCDynamicVector(int count = 0, Growth growth = Growth()) : m_growth(growth) {
        m_data = Allocate(count);
        m_size = m_capacity = std::max(count, 0);
    }
    virtual ~TNCDynamicVector() { delete[] m_data; }

    TNCDynamicVector(const TNCDynamicVector&) = delete;
    TNCDynamicVector& operator=(const TNCDynamicVector&) = delete;

    /// The storage becomes smaller only with `allowShrink`. So `SetSize(0)` keeps the storage, `SetSize(0, true)` frees it,
    /// and `SetSize(n, true)` followed by `SetSize(0)` reserves room for n elements.
    virtual void SetSize(int size, bool allowShrink = false) {
        Resize(size, allowShrink, [](T*, T*, int) {});
    }

    int GetSize() const { return m_size; }
    int GetCapacity() const { return m_capacity; }
    T* GetData() { return m_data; }
    const T* GetData() const { return m_data; }
    T& operator[](int index) { return m_data[index]; }
    const T& operator[](int index) const { return m_data[index]; }

    T* begin() { return m_data; }
    T* end() { return m_data + m_size; }
    const T* begin() const { return m_data; }
    const T* end() const { return m_data + m_size; }

protected:
    /// `carry` brings the first elements from the old storage into the new one.
    template <class Carry>
    void Resize(int size, bool allowShrink, Carry carry) {
        size = std::max(size, 0);
        const int capacity = m_growth.GetCapacity(size, m_capacity);
        if (capacity > m_capacity || (capacity < m_capacity && allowShrink)) {
            T* data = Allocate(capacity);
            carry(data, m_data, std::min(m_size, capacity));
            delete[] m_data;
            m_data = data;
            m_capacity = capacity;
        }
        m_size = size;
    }

    static T* Allocate(int count) { return count > 0 ? new T[static_cast<std::size_t>(count)]() : nullptr; }

    void Swap(TNCDynamicVector& other) {
        std::swap(m_data, other.m_data);
        std::swap(m_size, other.m_size);
        std::swap(m_capacity, other.m_capacity);
        std::swap(m_growth, other.m_growth);
    }

    T* m_data = nullptr;
    int m_size = 0;
    int m_capacity = 0;
    [[no_unique_address]] Growth m_growth;
};

/// A growable array that keeps its elements when it gets new storage, and that can be copied.
template <class T, class Growth = CStepGrowthStrategy, class Copier = TEqualOperatorCopier<T>>
class TDynamicVector : public TNCDynamicVector<T, Growth> {
    using Base = TNCDynamicVector<T, Growth>;

public:
    explicit TDynamicVector(int count = 0, const T* source = nullptr, Growth growth = Growth()) : Base(count, growth) {
        if (source)
            Copier::Copy(this->m_data, source, this->m_size);
    }
    TDynamicVector(const TDynamicVector& other) : TDynamicVector(other.m_size, other.m_data) {}
    TDynamicVector(TDynamicVector&& other) noexcept { this->Swap(other); }

    TDynamicVector& operator=(const TDynamicVector& other) {
        if (this != &other) {
            Base::SetSize(other.m_size, true);
            Copier::Copy(this->m_data, other.m_data, other.m_size);
        }
        return *this;
    }
    TDynamicVector& operator=(TDynamicVector&& other) noexcept {
        this->Swap(other);
        return *this;
    }

    void SetSize(int size, bool allowShrink = false) override { this->Resize(size, allowShrink, Copier::Move); }
};

}
