#include "platform/foundation/AutoreleasePool.h"

#include <vector>

#include "platform/foundation/Object.h"

namespace Foundation {

namespace {

thread_local bool threadEnded = false;

/// What the thread has autoreleased, oldest first; pools are places in it.
struct Released {
    std::vector<Object*> objects;

    void ReleaseFrom(std::size_t begin) {
        // What goes may autorelease more.
        while (objects.size() > begin) {
            Object* const last = objects.back();
            objects.pop_back();
            Release(last);
        }
    }
    ~Released() {
        ReleaseFrom(0);
        threadEnded = true;
    }
};

thread_local Released released;

}

AutoreleasePool::AutoreleasePool() : m_begin(threadEnded ? 0 : released.objects.size()) {}

AutoreleasePool::~AutoreleasePool() {
    if (!threadEnded)
        released.ReleaseFrom(m_begin);
}

Object* Autorelease(Object* object) {
    // Static objects that are destroyed at the program's end come too late for a pool; better to keep theirs.
    if (object && !threadEnded)
        released.objects.push_back(object);
    return object;
}

}
