#pragma once

#include "datamodel/IObjectInfo.h"

namespace Nexel::DataModel::Objects {

class IParamValueToText;
class IParamPositionMapper;

/// Describes a parameter: what kind of number it is, its range, and how it is shown and moved.
/// Name, unit and comment may be null. Observers read everything again when the change event fires.
class IConstParamInfo : public virtual IConstObjectInfo {
public:
    static constexpr const char* kTypeName = "IConstParamInfo";
    static constexpr const char* kTypeId = "{DFBF1DCC-A091-49ea-A2A0-6A347FDEB201}";

    /// One of EValueType (math/ValueType.h).
    virtual int GetValueType() const = 0;
    virtual const char* GetUnit() const = 0;
    virtual const IParamValueToText& GetValueToText() const = 0;
    virtual const IParamPositionMapper& GetPositionMapper() const = 0;
    virtual double GetMin() const = 0;
    virtual double GetDefaultValue() const = 0;
    virtual double GetMax() const = 0;
};

class IParamInfo : public virtual IConstParamInfo, public virtual IObjectInfo {
public:
    virtual void SetValueType(int valueType) = 0;
    virtual void SetUnit(const char* unit) = 0;
    virtual void SetMin(double min) = 0;
    virtual void SetDefaultValue(double defaultValue) = 0;
    virtual void SetMax(double max) = 0;

    /// An owned converter is deleted with the description or when another one replaces it.
    virtual void SetValueToText(IParamValueToText* converter, bool owned) = 0;

    /// Takes everything from `other`, with clones of its converter and mapper, and fires the change event once.
    virtual void Copy(const IConstParamInfo& other) = 0;
};

}
