#pragma once

#include <array>
#include <atomic>
#include <cstdint>

namespace NexelExt::RTASPlugin {

/// The values of one control that the host was given and has yet to give back. It may do so much later, when the parameter or
/// its range is another one. Any thread; nothing waits or allocates.
class CPendingEchoes {
public:
    /// Comes before the host hears of the value.
    void Add(std::int32_t value) { m_values[m_added++ % kCapacity] = value; }

    /// Whether this is one of them. Then neither it nor those before it are waited for any longer.
    bool Take(std::int32_t value) {
        const std::uint64_t added = m_added, taken = m_taken;
        // Of a host that is so far behind, all echoes count as automation: the last one is still right.
        if (added - taken > kCapacity) {
            Clear();
            return false;
        }
        for (std::uint64_t i = taken; i < added; ++i) {
            if (m_values[i % kCapacity] == value) {
                m_taken = i + 1;
                return true;
            }
        }
        return false;
    }

    void Clear() { m_taken = m_added.load(); }

private:
    static constexpr std::uint64_t kCapacity = 1024;

    std::array<std::atomic<std::int32_t>, kCapacity> m_values{};
    std::atomic<std::uint64_t> m_added{0};
    std::atomic<std::uint64_t> m_taken{0};
};

}
