#pragma once

#include "core/CriticalSection.h"
#include "core/NeverDestroyed.h"

namespace Nexel::Core {

/// A handle on the one T of the process, which exists while at least one handle uses it.
/// The T is created and deleted while the lock that all handles share is held: code that runs inside the T, or that
/// the T waits for when it ends, must not take or drop handles.
template <class T, class Lock>
class TSingletonInstance {
public:
    TSingletonInstance() = default;
    TSingletonInstance(const TSingletonInstance&) = delete;
    TSingletonInstance& operator=(const TSingletonInstance&) = delete;

    ~TSingletonInstance() {
        if (!m_acquired)
            return;
        SShared& shared = GetShared();
        CAutoLock hold(shared.lock);
        if (--shared.uses == 0) {
            delete shared.instance;
            shared.instance = nullptr;
        }
    }

    /// The first call makes this handle a user and creates the instance when there is none.
    T* Get() {
        SShared& shared = GetShared();
        if (!m_acquired) {
            CAutoLock hold(shared.lock);
            if (shared.uses == 0)
                shared.instance = CreateInstance();
            ++shared.uses;
            m_acquired = true;
        }
        return shared.instance;
    }

protected:
    virtual T* CreateInstance() { return new T; }

private:
    struct SShared {
        Lock lock;
        int uses = 0;
        T* instance = nullptr;
    };

    static SShared& GetShared() {
        // Never destroyed: handles in static objects may go after any static of this template would.
        static TNeverDestroyed<SShared> shared;
        return shared.Get();
    }

    bool m_acquired = false;
};

}
