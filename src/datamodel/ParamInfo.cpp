#include "datamodel/ParamInfo.h"

#include "datamodel/ParamValueToText.h"
#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

CParamInfo::CParamInfo() : CParamInfo(kReal, 0.0, 0.0, 0.0, "", "", "") {}

CParamInfo::CParamInfo(int valueType, double min, double max, double defaultValue, const char* name, const char* unit,
                       const char* comment, IParamValueToText* converter, IParamPositionMapper* mapper)
    : m_valueType(valueType),
      m_name(name),
      m_unit(unit),
      m_comment(comment),
      m_min(min),
      m_max(max),
      m_defaultValue(defaultValue),
      m_linearMapper(valueType, min, max) {
    InstallConverter(converter, true);
    InstallMapper(mapper, true);
}

CParamInfo::CParamInfo(const CParamInfo& other) : CParamInfo(static_cast<const IConstParamInfo&>(other)) {}

CParamInfo::CParamInfo(const IConstParamInfo& other)
    : CParamInfo(other.GetValueType(), other.GetMin(), other.GetMax(), other.GetDefaultValue(), other.GetName(), other.GetUnit(),
                 other.GetComment(), other.GetValueToText().Clone(), other.GetPositionMapper().Clone()) {}

CParamInfo& CParamInfo::operator=(const CParamInfo& other) {
    Copy(other);
    return *this;
}

CParamInfo& CParamInfo::operator=(const IConstParamInfo& other) {
    Copy(other);
    return *this;
}

const char* CParamInfo::GetName() const {
    return m_name.Get();
}
const char* CParamInfo::GetComment() const {
    return m_comment.Get();
}
Core::IEventProvider& CParamInfo::GetChangeEvent() const {
    return m_changeEvent;
}
int CParamInfo::GetValueType() const {
    return m_valueType;
}
const char* CParamInfo::GetUnit() const {
    return m_unit.Get();
}
const IParamValueToText& CParamInfo::GetValueToText() const {
    return *m_converter.GetObject();
}
const IParamPositionMapper& CParamInfo::GetPositionMapper() const {
    return *m_mapper.GetObject();
}
double CParamInfo::GetMin() const {
    return m_min;
}
double CParamInfo::GetDefaultValue() const {
    return m_defaultValue;
}
double CParamInfo::GetMax() const {
    return m_max;
}

void CParamInfo::SetValueType(int valueType) {
    if (valueType == m_valueType)
        return;
    m_valueType = valueType;
    m_linearMapper.SetValueType(valueType);
    m_changeEvent.Notify();
}

void CParamInfo::SetName(const char* name) {
    m_name.Set(name);
    m_changeEvent.Notify();
}

void CParamInfo::SetUnit(const char* unit) {
    m_unit.Set(unit);
    m_changeEvent.Notify();
}

void CParamInfo::SetComment(const char* comment) {
    m_comment.Set(comment);
    m_changeEvent.Notify();
}

namespace {

// A NaN, given or held, is no change.
bool Differs(double first, double second) {
    return first < second || first > second;
}

}

void CParamInfo::SetMin(double min) {
    if (!Differs(min, m_min))
        return;
    m_min = min;
    m_linearMapper.SetMin(min);
    m_changeEvent.Notify();
}

void CParamInfo::SetDefaultValue(double defaultValue) {
    if (!Differs(defaultValue, m_defaultValue))
        return;
    m_defaultValue = defaultValue;
    m_changeEvent.Notify();
}

void CParamInfo::SetMax(double max) {
    if (!Differs(max, m_max))
        return;
    m_max = max;
    m_linearMapper.SetMax(max);
    m_changeEvent.Notify();
}

void CParamInfo::SetValueToText(IParamValueToText* converter, bool owned) {
    InstallConverter(converter, owned);
    m_changeEvent.Notify();
}

void CParamInfo::SetPositionMapper(IParamPositionMapper* mapper, bool owned) {
    InstallMapper(mapper, owned);
    m_changeEvent.Notify();
}

void CParamInfo::Copy(const IConstParamInfo& other) {
    // The clones come first: `other` may be this description.
    IParamValueToText* converter = other.GetValueToText().Clone();
    IParamPositionMapper* mapper = other.GetPositionMapper().Clone();

    m_comment.Set(other.GetComment());
    m_name.Set(other.GetName());
    m_unit.Set(other.GetUnit());
    m_defaultValue = other.GetDefaultValue();
    m_min = other.GetMin();
    m_max = other.GetMax();
    m_valueType = other.GetValueType();
    m_linearMapper = CLinearPositionMapper(m_valueType, m_min, m_max);
    InstallConverter(converter, true);
    InstallMapper(mapper, true);
    m_changeEvent.Notify();
}

void CParamInfo::InstallConverter(IParamValueToText* converter, bool owned) {
    if (converter)
        m_converter.Set(converter, owned);
    else
        m_converter.Set(new CParamValueToText(GetNumberFormat(m_valueType), false, "{value}"), true);
}

void CParamInfo::InstallMapper(IParamPositionMapper* mapper, bool owned) {
    if (mapper)
        m_mapper.Set(mapper, owned);
    else
        m_mapper.Set(&m_linearMapper, false);
}

}
