#pragma once

namespace Nexel::Core {
class IEventProvider;
}

namespace Nexel::DataModel {

/// What every object of the data model says about itself. All descriptions inherit it virtually.
class IConstObjectInfo {
public:
    /// Descriptions that keep absent texts (parameters, curves, surfaces) may return null here and from GetComment.
    virtual const char* GetName() const = 0;
    virtual const char* GetComment() const = 0;

    /// Fires whenever anything in the description changes.
    virtual Core::IEventProvider& GetChangeEvent() const = 0;

    virtual ~IConstObjectInfo() = default;
};

/// The texts are copied. Setting one fires the change event even when it stays the same.
class IObjectInfo : public virtual IConstObjectInfo {
public:
    virtual void SetName(const char* name) = 0;
    virtual void SetComment(const char* comment) = 0;
};

}
