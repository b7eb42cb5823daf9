#include "audio/ParamsValues.h"

#include <algorithm>

namespace Nexel::Audio::DSP {

CParamsValues::CParamsValues(int count, const double* values) : m_values(static_cast<std::size_t>(count)) {
    if (values)
        std::copy_n(values, count, m_values.begin());
}

CParamsValues::CParamsValues(const IConstParamsValues& source) : CParamsValues(source.GetCount()) {
    SetValues(source);
}

CParamsValues::CParamsValues(const CParamsValues& source)
    : IConstCount(), IConstValueVector<double>(), IValueVector<double>(), m_values(source.m_values) {}

int CParamsValues::GetCount() const {
    return static_cast<int>(m_values.size());
}

double CParamsValues::Get(int index) const {
    return index >= 0 && index < GetCount() ? m_values[static_cast<std::size_t>(index)] : 0.0;
}

void CParamsValues::Set(int index, double value) {
    if (index >= 0 && index < GetCount())
        m_values[static_cast<std::size_t>(index)] = value;
}

bool CParamsValues::IsEqual(const IConstParamsValues& other) const {
    if (other.GetCount() != GetCount())
        return false;
    for (int i = 0; i < GetCount(); ++i)
        if (Get(i) != other.Get(i))
            return false;
    return true;
}

void CParamsValues::SetValues(const IConstParamsValues& source) {
    if (source.GetCount() == GetCount())
        for (int i = 0; i < GetCount(); ++i)
            Set(i, source.Get(i));
}

void CParamsValues::ComputeRampSteps(const IConstParamsValues& previous, int steps) {
    if (previous.GetCount() != GetCount())
        return;
    const double factor = steps == 0 ? 0.0 : 1.0 / steps;
    for (int i = 0; i < GetCount(); ++i)
        Set(i, (Get(i) - previous.Get(i)) * factor);
}

CDynamicParamsValues::CDynamicParamsValues(int count, const double* values) : m_values(count, values) {}

CDynamicParamsValues::CDynamicParamsValues(const IConstParamsValues& source) {
    *this = source;
}

CDynamicParamsValues& CDynamicParamsValues::operator=(const IConstParamsValues& source) {
    m_values.SetSize(source.GetCount());
    for (int i = 0; i < GetCount(); ++i)
        m_values[i] = source.Get(i);
    return *this;
}

void CDynamicParamsValues::SetCount(int count, bool allowShrink) {
    const int oldCount = GetCount();
    m_values.SetSize(count, allowShrink);
    if (count > oldCount)
        std::fill(m_values.begin() + oldCount, m_values.end(), 0.0);
}

}
