#include "datamodel/MultipleCaptureParamLink.h"

#include <algorithm>
#include <list>

#include "core/StdIterators.h"
#include "core/Value.h"
#include "datamodel/IParamInfo.h"
#include "math/FunctionsLibrary.h"
#include "math/IFunction.h"
#include "math/ResponseCurves.h"

namespace Nexel::DataModel::Objects {

CMultipleCaptureParamLink::CMultipleCaptureParamLink() {
    SetResponseCurve(Math::kLinearCurve);
}

void CMultipleCaptureParamLink::SetMuxFunction(MuxFunction function) {
    m_muxFunction = function;
    OnSettingChanged();
}

void CMultipleCaptureParamLink::SetFunction(const Math::IFunction* function, bool owned) {
    m_function.Set(function, owned);
    if (!IsHeld())
        RunUpdate(nullptr);
}

void CMultipleCaptureParamLink::SetResponseCurve(int code) {
    const Math::IFunction* function = nullptr;
    const Math::IFunction* inverse = nullptr;
    Math::GetCurveFunctions(code, function, inverse);
    m_function.Set(function, false);
    OnSettingChanged();
}

void CMultipleCaptureParamLink::SetNormalized(bool normalized) {
    if (std::exchange(m_normalized, normalized) != normalized)
        OnSettingChanged();
}

void CMultipleCaptureParamLink::SetReverse(bool reverse) {
    if (std::exchange(m_reverse, reverse) == reverse)
        return;
    OnSettingChanged();
    m_reverseChangeEvent.Notify();
}

double CMultipleCaptureParamLink::GetValue(const IConstCaptureParam& param) const {
    const IConstParamInfo& info = param.GetInfo();
    return m_normalized ? Math::FunctionsLibrary::Normalize(param.GetValue(), info.GetMin(), info.GetMax()) : param.GetValue();
}

bool CMultipleCaptureParamLink::PassesTrigger(const IConstCaptureParam& param) const {
    const double value = GetValue(param);
    return (!m_triggerMinEnabled || value >= m_triggerMin) && (!m_triggerMaxEnabled || value <= m_triggerMax);
}

double CMultipleCaptureParamLink::Evaluate() const {
    std::list<Core::TValue<double>> values;
    for (const auto& item : m_sources)
        values.emplace_back(GetValue(item->source));
    Containers::TStdConstIterator<Core::TIConstValue<double>, decltype(values)> iterator(values);
    double result = m_function.GetObject()->GetValue(m_muxFunction(iterator));
    if (m_normalized)
        result = std::max(std::min(result, 1.0), 0.0);
    return m_reverse ? 1.0 - result : result;
}

void CMultipleCaptureParamLink::Update(const IConstCaptureParam* changed) {
    if (m_sources.empty() || !m_muxFunction || (changed && !PassesTrigger(*changed)))
        return;
    const double value = Evaluate();
    const bool sparesWindow = !changed && (m_triggerMinEnabled || m_triggerMaxEnabled);
    for (ICaptureParam* target : m_targets) {
        if (changed == target || (sparesWindow && PassesTrigger(*target)))
            continue;
        const IConstParamInfo& info = target->GetInfo();
        target->SetValue(m_normalized ? Math::FunctionsLibrary::Denormalize(value, info.GetMin(), info.GetMax()) : value);
    }
}

}
