#include "tests/audio/AllocationCounter.h"

#include <cstdlib>
#include <new>

namespace {
thread_local long g_allocations = 0;
}

namespace Nexel::Tests {
long GetAllocationCount() { return g_allocations; }
}

// The array and nothrow forms end in these.
void* operator new(std::size_t size) {
    ++g_allocations;
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
