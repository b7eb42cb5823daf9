#pragma once

#include <functional>
#include <string>

#include "audio/IFilterProperties.h"
#include "core/Dirty.h"
#include "core/RefCountItem.h"
#include "math/AffineFunction.h"
#include "tests/audio/ToyFilter.h"

namespace Nexel::Tests {

/// A line that tells when somebody copies it.
class CWatchedLine : public Math::CAffineFunction {
public:
    Math::IFunction* Clone() const override {
        if (onClone)
            onClone();
        return new Math::CAffineFunction(*this);
    }

    std::function<void()> onClone;
};

/// The toy with everything that an instance deals with: it remembers the inputs that it was given, publishes a curve and a
/// meter that count its updates, and has a state of its own when asked for.
class CTestProcessor : public CToyFilter {
public:
    CTestProcessor() {
        using namespace DataModel::Objects;
        CoreUtilities::TDynamicCollection<CCurveInfo, IConstCurveInfo> curves(1);
        SetOutputCurvesInfo(curves);
        CoreUtilities::TDynamicCollection<CParamInfo, IConstParamInfo> params(1);
        params.GetItem(0) = CParamInfo(2, 0.0, 1000.0, 0.0, "Meter", "", "");
        SetPrivateOutputParamsInfo(params);
        m_curves.GetPointers().SetSize(1);
        m_curves.GetPointers()[0] = &curve;
        curve.a = 0.0;
        logsCalls = false;
    }

    void UpdateInputs(const IConstFilterProperties& properties) override {
        CToyFilter::UpdateInputs(properties);
        if (properties.GetDirtyFlags(StringsKind).Get(0).IsDirty())
            text = properties.GetStrings().Get(0)->Get();
        if (properties.GetDirtyFlags(CurvesKind).Get(0).IsDirty())
            inputCurveAt1 = properties.GetCurves().Get(0)->Get().GetValue(1.0);
        ++inputUpdates;
    }

    const Values<const Math::IFunction&>& GetOutputCurves() const override { return m_curves; }
    DirtyFlags& GetOutputCurvesDirty() override { return m_dirty; }
    const Values<double>& GetPrivateOutputParamsValues() const override { return m_meters; }
    void UpdateOutputData() override {
        curve.b += 1.0;
        m_dirty.Get(0).SetDirty();
    }
    Serialization::ISerializable* GetInternalState() override { return internalState; }

    std::string text;
    double inputCurveAt1 = 0.0;
    int inputUpdates = 0;
    /// Its value counts the publications.
    CWatchedLine curve;
    Serialization::ISerializable* internalState = nullptr;

protected:
    void ComputePrivateOutputParams() override { m_meters.Set(0, m_meters.Get(0) + 1.0); }

private:
    Containers::TPointersValueVector<const Math::IFunction> m_curves;
    CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty> m_dirty{1};
    CParamsValues m_meters{1};
};

}
