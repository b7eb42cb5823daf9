#pragma once

#include "core/DynamicVector.h"
#include "core/IVector.h"

#include <vector>

namespace Nexel::Audio::DSP {

using IConstParamsValues = Containers::IConstValueVector<double>;
using IParamsValues = Containers::IValueVector<double>;

/// As many parameter values as it was made with. An index outside reads 0 and writes nothing.
/// Operations on another vector of a different length change nothing.
class CParamsValues : public virtual IParamsValues {
public:
    /// `values`: `count` initial values, or null for zeros.
    explicit CParamsValues(int count, const double* values = nullptr);
    CParamsValues(const IConstParamsValues& source);
    CParamsValues(const CParamsValues& source);
    CParamsValues& operator=(const CParamsValues&) = delete;

    int GetCount() const override;
    double Get(int index) const override;
    void Set(int index, double value) override;

    bool IsEqual(const IConstParamsValues& other) const;
    void SetValues(const IConstParamsValues& source);
    /// Turns the values at the end of a block into what must be added at each of `steps` samples to come
    /// there from `previous`.
    void ComputeRampSteps(const IConstParamsValues& previous, int steps);

private:
    std::vector<double> m_values;
};

/// Parameter values whose number follows the description they belong to. Indexes are not checked.
/// Setting a count within the storage never allocates; new values are 0.
class CDynamicParamsValues final : public virtual IParamsValues {
public:
    explicit CDynamicParamsValues(int count = 0, const double* values = nullptr);
    CDynamicParamsValues(const CDynamicParamsValues& source) = default;
    CDynamicParamsValues(const IConstParamsValues& source);
    CDynamicParamsValues& operator=(const CDynamicParamsValues& source) = default;
    CDynamicParamsValues& operator=(const IConstParamsValues& source);

    int GetCount() const override { return m_values.GetSize(); }
    double Get(int index) const override { return m_values[index]; }
    void Set(int index, double value) override { m_values[index] = value; }

    void SetCount(int count, bool allowShrink = false);

private:
    Core::TDynamicVector<double, Core::CStepGrowthStrategy, Core::TMemoryCopier<double>> m_values;
};

}
