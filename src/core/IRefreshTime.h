#pragma once

namespace Nexel::Core {

/// Something that is polled or refreshed at a period, in milliseconds.
class IRefreshTime {
public:
    static constexpr const char* kTypeName = "IRefreshTime";
    static constexpr const char* kTypeId = "{27D125AE-F5BF-49a3-BFC1-50C5E94910B9}";

    virtual void SetRefreshTime(int milliseconds) = 0;
    virtual int GetRefreshTime() const = 0;
    virtual ~IRefreshTime() = default;
};

}
