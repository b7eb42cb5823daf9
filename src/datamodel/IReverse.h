#pragma once

namespace Nexel::Core {
class IEventProvider;
}

namespace Nexel::DataModel {

/// Something that can show or pass on its values mirrored.
class IReverse {
public:
    virtual void SetReverse(bool reverse) = 0;
    virtual bool IsReverse() const = 0;
    virtual Core::IEventProvider& GetReverseChangeEvent() const = 0;
    virtual ~IReverse() = default;
};

}
