#include "platform/foundation/AutoreleasePool.h"

#include <utility>
#include <vector>

#include "platform/foundation/Object.h"
#include "platform/foundation/ThreadEnd.h"

namespace Foundation {

namespace {

/// What the thread has autoreleased, oldest first; pools are places in it.
thread_local std::vector<Object*>* released = nullptr;
thread_local bool threadEnded = false;

void ReleaseFrom(std::size_t begin) {
    // What goes may autorelease more.
    while (released && released->size() > begin) {
        Object* const last = released->back();
        released->pop_back();
        Release(last);
    }
}

}

AutoreleasePool::AutoreleasePool() : m_begin(released ? released->size() : 0) {}

AutoreleasePool::~AutoreleasePool() {
    ReleaseFrom(m_begin);
}

Object* Autorelease(Object* object) {
    // Static objects that are destroyed at the program's end come too late for a pool; better to keep theirs.
    if (!object || threadEnded)
        return object;
    if (!released) {
        static ThreadEnd ending([] {
            ReleaseFrom(0);
            delete std::exchange(released, nullptr);
            threadEnded = true;
        });
        ending.Expect();
        released = new std::vector<Object*>;
    }
    released->push_back(object);
    return object;
}

}
