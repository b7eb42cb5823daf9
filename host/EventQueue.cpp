#include "host/EventQueue.h"

namespace Host {

EventQueue::EventQueue(size_t capacity) : m_cells(new Cell[capacity]), m_mask(capacity - 1) {
    for (size_t i = 0; i < capacity; ++i)
        m_cells[i].turn.store(i, std::memory_order_relaxed);
}

bool EventQueue::Push(const ControlEvent& event) {
    size_t place = m_writePlace.load(std::memory_order_relaxed);
    for (;;) {
        Cell& cell = m_cells[place & m_mask];
        const auto ahead = static_cast<ptrdiff_t>(cell.turn.load(std::memory_order_acquire) - place);
        if (ahead < 0)
            return false;
        if (ahead > 0)
            place = m_writePlace.load(std::memory_order_relaxed);
        else if (m_writePlace.compare_exchange_weak(place, place + 1, std::memory_order_relaxed)) {
            cell.event = event;
            cell.turn.store(place + 1, std::memory_order_release);
            return true;
        }
    }
}

bool EventQueue::Pop(ControlEvent& event) {
    const size_t place = m_readPlace.load(std::memory_order_relaxed);
    Cell& cell = m_cells[place & m_mask];
    if (cell.turn.load(std::memory_order_acquire) != place + 1)
        return false;
    event = cell.event;
    cell.turn.store(place + m_mask + 1, std::memory_order_release);
    m_readPlace.store(place + 1, std::memory_order_relaxed);
    return true;
}

bool EventQueue::IsEmpty() const {
    const size_t place = m_readPlace.load(std::memory_order_relaxed);
    return m_cells[place & m_mask].turn.load(std::memory_order_acquire) != place + 1;
}

}
