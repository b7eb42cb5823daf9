#pragma once

namespace Nexel::Core {

/// Binds an object to the T that it observes or drives. The T stays the caller's.
template <class T>
class TIConnect {
public:
    virtual void Connect(T* source) = 0;
    virtual ~TIConnect() = default;
};

class IDisconnect {
public:
    /// Stops observing or driving the sources that the object was bound to.
    virtual void Disconnect() = 0;
    virtual ~IDisconnect() = default;
};

}
