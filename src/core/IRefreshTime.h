#pragma once

namespace Nexel::Core {

/// Something that is polled or refreshed at a period, in milliseconds.
class IRefreshTime {
public:
    virtual void SetRefreshTime(int milliseconds) = 0;
    virtual int GetRefreshTime() const = 0;
    virtual ~IRefreshTime() = default;
};

}
