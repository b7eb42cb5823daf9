#pragma once

#include <cstddef>

namespace Foundation {

/// Releases at its end what the thread has autoreleased since its beginning. Pools of a thread lie within each other, as scopes do.
/// Run loops have one around each pass. What is autoreleased outside of all pools is released when the thread ends.
class AutoreleasePool {
public:
    AutoreleasePool();
    ~AutoreleasePool();
    AutoreleasePool(const AutoreleasePool&) = delete;
    AutoreleasePool& operator=(const AutoreleasePool&) = delete;

private:
    std::size_t m_begin;
};

}
