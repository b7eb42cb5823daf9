#pragma once

#include "core/EventProvider.h"
#include "core/Ownership.h"
#include "datamodel/IParamInfo.h"
#include "datamodel/IParamValueToText.h"
#include "datamodel/OptionalText.h"
#include "math/PositionMappers.h"

namespace Nexel::DataModel::Objects {

/// The parameter description used everywhere. Copies take clones of converter and mapper, and leave the listeners behind.
///
/// Unless another mapper is installed, positions run linearly over the range and follow its changes. An installed
/// mapper, and so that of every copy, keeps the range that it was built with.
class CParamInfo : public virtual IParamInfo {
public:
    /// Real-valued, range and default 0, empty texts: what captures and axes start with.
    CParamInfo();

    /// The converter and the mapper become the description's own. Without a converter, values show with two decimals
    /// when real and none otherwise. The default value is not clamped and the range not ordered.
    CParamInfo(int valueType, double min, double max, double defaultValue, const char* name, const char* unit, const char* comment,
               IParamValueToText* converter = nullptr, IParamPositionMapper* mapper = nullptr);
    CParamInfo(const CParamInfo& other);
    explicit CParamInfo(const IConstParamInfo& other);
    CParamInfo& operator=(const CParamInfo& other);
    CParamInfo& operator=(const IConstParamInfo& other);

    const char* GetName() const override;
    const char* GetComment() const override;
    Core::IEventProvider& GetChangeEvent() const override;

    int GetValueType() const override;
    const char* GetUnit() const override;
    const IParamValueToText& GetValueToText() const override;
    const IParamPositionMapper& GetPositionMapper() const override;
    double GetMin() const override;
    double GetDefaultValue() const override;
    double GetMax() const override;

    void SetValueType(int valueType) override;
    void SetName(const char* name) override;
    void SetUnit(const char* unit) override;
    void SetComment(const char* comment) override;
    void SetMin(double min) override;
    void SetDefaultValue(double defaultValue) override;
    void SetMax(double max) override;

    /// Without a converter the default one for the value type is installed.
    void SetValueToText(IParamValueToText* converter, bool owned) override;
    void Copy(const IConstParamInfo& other) override;

    /// Without a mapper the linear one that follows the range is used again.
    virtual void SetPositionMapper(IParamPositionMapper* mapper, bool owned);

private:
    void InstallConverter(IParamValueToText* converter, bool owned);
    void InstallMapper(IParamPositionMapper* mapper, bool owned);

    int m_valueType;
    COptionalText m_name;
    COptionalText m_unit;
    COptionalText m_comment;
    double m_min;
    double m_max;
    double m_defaultValue;
    CLinearPositionMapper m_linearMapper;
    Core::TOwnership<IParamValueToText> m_converter;
    Core::TOwnership<IParamPositionMapper> m_mapper;
    mutable Core::CEventProvider m_changeEvent;
};

}
