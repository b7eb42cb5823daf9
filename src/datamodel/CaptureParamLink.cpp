#include "datamodel/CaptureParamLink.h"

#include "datamodel/IParamInfo.h"
#include "math/FunctionsLibrary.h"
#include "math/IFunction.h"
#include "math/ResponseCurves.h"

namespace Nexel::DataModel::Objects {

CCaptureParamLink::CCaptureParamLink(IConstCaptureParam* source, ICaptureParam* target)
    : TCaptureObjectLink(source, target), m_targetInfoListener(this, &CCaptureParamLink::OnTargetInfoChanged) {
    const Math::IFunction* function = nullptr;
    const Math::IFunction* inverse = nullptr;
    Math::GetCurveFunctions(Math::kLinearCurve, function, inverse);
    m_function.Set(function, false);
    CCaptureParamLink::OnTargetAttached();
}

CCaptureParamLink::~CCaptureParamLink() {
    CCaptureParamLink::OnTargetDetaching();
}

void CCaptureParamLink::SetFunction(const Math::IFunction* function, bool owned) {
    m_function.Set(function, owned);
    OnSettingChanged();
}

void CCaptureParamLink::SetResponseCurve(int code) {
    const Math::IFunction* function = nullptr;
    const Math::IFunction* inverse = nullptr;
    Math::GetCurveFunctions(code, function, inverse);
    SetFunction(function, false);
}

void CCaptureParamLink::SetNormalized(bool normalized) {
    if (std::exchange(m_normalized, normalized) != normalized)
        OnSettingChanged();
}

void CCaptureParamLink::SetDiffMode(bool diff) {
    if (std::exchange(m_diffMode, diff) != diff && !diff)
        OnSettingChanged();
}

void CCaptureParamLink::SetReverse(bool reverse) {
    if (std::exchange(m_reverse, reverse) == reverse)
        return;
    OnSettingChanged();
    m_reverseChangeEvent.Notify();
}

void CCaptureParamLink::OnSettingChanged() {
    if (!IsHeld())
        Update();
}

double CCaptureParamLink::MapValue(double value) const {
    using namespace Math::FunctionsLibrary;
    const IConstParamInfo& target = m_target->GetInfo();
    if (m_normalized) {
        const IConstParamInfo& source = m_source->GetInfo();
        const double position = m_function.GetObject()->GetValue(Normalize(value, source.GetMin(), source.GetMax()));
        return Denormalize(m_reverse ? 1.0 - position : position, target.GetMin(), target.GetMax());
    }
    const double mapped = m_function.GetObject()->GetValue(value);
    return m_reverse ? target.GetMax() - mapped + target.GetMin() : mapped;
}

void CCaptureParamLink::Update() {
    if (!m_source)
        return;
    const double value = m_source->GetValue();
    const double last = std::exchange(m_lastSourceValue, value);
    if (!m_target || (IsHeld() && value == last))
        return;
    m_target->SetValue(m_diffMode ? MapValue(value) + m_target->GetValue() - MapValue(last) : MapValue(value));
}

void CCaptureParamLink::OnEnabled() {
    if (m_source)
        m_lastSourceValue = m_source->GetValue();
}

void CCaptureParamLink::OnTargetDetaching() {
    if (m_target)
        m_target->GetInfo().GetChangeEvent().RemoveListener(&m_targetInfoListener);
}

void CCaptureParamLink::OnTargetAttached() {
    if (m_target)
        m_target->GetInfo().GetChangeEvent().AddListener(m_targetInfoListener);
}

void CCaptureParamLink::OnTargetInfoChanged() {
    if (!IsHeld())
        OnSourceValueChanged();
}

}
