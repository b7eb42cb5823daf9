#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

namespace Host {

/// What a plug-in tells its host about a control.
struct ControlEvent {
    enum class Kind : int32_t { Value, Touch, Release };

    Kind kind;
    int32_t control;
    int32_t value; ///< 0 for a gesture
};

/// Carries control events from any number of threads to one. Nobody waits and nobody allocates.
class EventQueue {
public:
    /// `capacity` must be a power of two.
    explicit EventQueue(size_t capacity);

    /// False when the queue is full.
    bool Push(const ControlEvent& event);

    /// The reading thread only. False when nothing is there.
    bool Pop(ControlEvent& event);

    bool IsEmpty() const;

private:
    struct Cell {
        std::atomic<size_t> turn; ///< equal to the place's number: free; one more: filled
        ControlEvent event;
    };

    std::unique_ptr<Cell[]> m_cells;
    size_t m_mask;
    alignas(64) std::atomic<size_t> m_writePlace{0};
    alignas(64) std::atomic<size_t> m_readPlace{0};
};

}
