#pragma once

#include "core/CircularBuffer.h"
#include "filters/dynamics/Lanes.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Nexel::Audio::DSP::Algorithm {

/// The sum of the squares of the latest samples, over a window that may change at any time.
///
/// Nothing is ever subtracted: a loud passage leaves no rounding rest behind when it leaves the window, and an infinite
/// one no infinity. In place of one running sum there are sums of whole blocks, the sum of the newest samples, and
/// for the oldest block the sums from each of its samples to its end, which take the place of its squares.
/// They are made when somebody asks, so that a sum that nobody reads costs one addition a sample, and a new window
/// costs the same whatever it was before.
template <class V>
class MovingSquareSum {
public:
    MovingSquareSum() { SetSize(0); }
    MovingSquareSum(const MovingSquareSum& other)
        : m_blocks(other.m_blocks),
          m_window(other.m_window),
          m_end(other.m_end),
          m_start(other.m_start),
          m_oldestEnd(other.m_oldestEnd),
          m_newest(other.m_newest),
          m_whole(other.m_whole) {
        m_ring.SetSize(other.m_ring.GetSize());
        std::copy_n(&other.m_ring[0], other.m_ring.GetSize(), &m_ring[0]);
    }
    MovingSquareSum& operator=(const MovingSquareSum&) = delete;

    /// The longest window. Allocates, and forgets all samples.
    void SetSize(int size) {
        m_ring.SetSize(std::max(size, 2 * blockSize));
        m_blocks.assign(m_ring.GetSize() / blockSize, V{});
        Reset();
    }

    void Reset() {
        m_end = m_start = m_oldestEnd = 0;
        m_newest = m_whole = V{};
    }

    /// A shorter window drops the oldest samples for good; a longer one fills with new samples.
    void SetWindow(int window) {
        if (window == m_window)
            return;
        DropOldest();
        m_window = std::min(window, m_ring.GetSize());
        DropOldest();
    }

    /// `level`: see `GetLevel`.
    NEXEL_LANES_INLINE void Add(const V& level) {
        const V square = level * level;
        m_ring[int(m_end)] = square;
        m_newest += square;
        if (++m_end % blockSize == 0)
            CompleteBlock();
    }

    /// Adds the levels that `next(0)` to `next(count - 1)` answer.
    template <class Source>
    void Add(int count, Source next) {
        for (int i = 0; i < count;) {
            const int portion = std::min(count - i, blockSize - int(m_end % blockSize));
            V* squares = &m_ring[int(m_end)];
            V newest = m_newest;
            for (const int end = i + portion; i < end; ++i) {
                const V level = next(i);
                newest += * squares++ = level * level;
            }
            m_newest = newest;
            m_end += portion;
            if (m_end % blockSize == 0)
                CompleteBlock();
        }
    }

    NEXEL_LANES_INLINE V GetSum() {
        DropOldest();
        if (m_start == m_end)
            return V{};
        if (m_start >= m_oldestEnd)
            OpenOldestBlock();
        return (m_ring[int(m_start)] + m_whole) + m_newest;
    }

private:
    static constexpr int blockSize = 1024;

    NEXEL_LANES_INLINE void DropOldest() { m_start = std::max(m_start, m_end - m_window); }

    // These two are needed once in a thousand samples.

    [[gnu::noinline]] void CompleteBlock() {
        m_blocks[(m_end - 1) / blockSize % m_blocks.size()] = m_newest;
        m_whole += m_newest;
        m_newest = V{};
    }

    [[gnu::noinline]] void OpenOldestBlock() {
        const std::int64_t blockEnd = (m_start / blockSize + 1) * blockSize;
        m_whole = V{};
        if (blockEnd > m_end) {
            m_oldestEnd = m_end;
            m_newest = V{};
        } else {
            m_oldestEnd = blockEnd;
            for (std::int64_t block = blockEnd / blockSize; block < m_end / blockSize; ++block)
                m_whole += m_blocks[block % m_blocks.size()];
        }
        V sum{};
        for (std::int64_t i = m_oldestEnd; i-- > m_start;)
            m_ring[int(i)] = sum += m_ring[int(i)];
    }

    Core::TCircularBuffer<V> m_ring;
    std::vector<V> m_blocks;
    int m_window = 0;
    // Samples are counted from the last reset. The window is m_start..m_end, its oldest block ends at m_oldestEnd.
    std::int64_t m_end = 0, m_start = 0, m_oldestEnd = 0;
    V m_newest{}, m_whole{};
};

}
