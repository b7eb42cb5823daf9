#pragma once

namespace Nexel::Core {

class IUpdate {
public:
    /// Brings the object up to date with what it shows or follows.
    virtual void Update() = 0;
    virtual ~IUpdate() = default;
};

}
