#pragma once

namespace Nexel::Core {

/// Something that one thread at a time can hold. Locking and unlocking happen on the same thread.
class ILock {
public:
    virtual void Lock() = 0;
    virtual void Unlock() = 0;
    virtual ~ILock() = default;
};

}
