#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <memory>

#include "core/IVector.h"

namespace Nexel::Core {

/// A ring of samples whose size is a power of two, so that positions wrap by a mask.
/// It starts with one entry. What the write position means, the next entry or the latest, is up to the user of the ring.
template <class T>
class TCircularBuffer : public Containers::ICount {
public:
    TCircularBuffer() : m_data(std::make_unique<T[]>(1)) {}
    TCircularBuffer(TCircularBuffer&& other) noexcept : TCircularBuffer() { *this = std::move(other); }
    TCircularBuffer& operator=(TCircularBuffer&& other) noexcept {
        std::swap(m_data, other.m_data);
        std::swap(m_mask, other.m_mask);
        std::swap(m_position, other.m_position);
        return *this;
    }

    /// Rounds up to a power of two (0 gives 1, 1 gives 2). A new size means new entries without meaning: clear them.
    /// Allocates; the write position stays, and is out of range in a smaller ring until it is set or cleared.
    void SetSize(int size) {
        if (size < 2 || !std::has_single_bit(static_cast<unsigned>(size)))
            size = 1 << std::bit_width(static_cast<unsigned>(std::max(size, 0)));
        if (size == GetSize())
            return;
        m_data = std::make_unique<T[]>(static_cast<std::size_t>(size));
        m_mask = size - 1;
    }
    int GetSize() const { return m_mask + 1; }

    int GetCount() const final { return GetSize(); }
    void SetCount(int size) final { SetSize(size); }

    void Clear() {
        std::fill_n(m_data.get(), GetSize(), T());
        m_position = 0;
    }

    /// Any index: it wraps, negative ones from the end.
    T& operator[](int index) { return m_data[static_cast<std::size_t>(index & m_mask)]; }
    const T& operator[](int index) const { return m_data[static_cast<std::size_t>(index & m_mask)]; }

    int GetPosition() const { return m_position; }
    void SetPosition(int position) { m_position = position & m_mask; }

private:
    std::unique_ptr<T[]> m_data;
    int m_mask = 0;
    int m_position = 0;
};

}
