#pragma once

#include <pthread.h>

namespace Foundation {

/// Calls a function on every thread that asked for it, as that thread ends; on the thread that unloads the module, or ends the
/// program, when this object goes. To be a static object in a function.
///
/// A thread-local variable with a destructor does nearly the same, but keeps its module loaded until all of its threads have
/// ended. One of them is the host's main thread, so the plug-in would stay for good.
class ThreadEnd {
public:
    explicit ThreadEnd(void (*end)()) : m_end(end) {
        pthread_key_create(&m_key, [](void* self) { static_cast<ThreadEnd*>(self)->m_end(); });
    }
    ~ThreadEnd() {
        if (pthread_getspecific(m_key))
            m_end();
        pthread_key_delete(m_key);
    }
    ThreadEnd(const ThreadEnd&) = delete;
    ThreadEnd& operator=(const ThreadEnd&) = delete;

    /// For the calling thread.
    void Expect() { pthread_setspecific(m_key, this); }

private:
    void (*const m_end)();
    pthread_key_t m_key;
};

}
