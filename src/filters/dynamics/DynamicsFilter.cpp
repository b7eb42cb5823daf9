#include "filters/dynamics/DynamicsFilter.h"

#include "audio/IAudioStream.h"
#include "audio/IFilterProductInfo.h"
#include "audio/IFilterProperties.h"
#include "audio/IProcessInfo.h"
#include "audio/ParamsValues.h"
#include "core/Dirty.h"
#include "core/DynamicCollection.h"
#include "core/VectorAdapters.h"
#include "filters/dynamics/DynamicsInfo.h"
#include "filters/dynamics/dBCompFunction.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "math/FunctionsComposition.h"
#include "math/FunctionsOperation.h"
#include "math/JoinedFunctions.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace PluginsFilters {

using namespace Nexel;
using namespace Nexel::Audio::DSP;
using Algorithm::GetLane;

namespace {

double ToDecibels(double gain, double lowest) {
    return gain > 0 ? std::max(20 * std::log10(gain), lowest) : lowest;
}

/// Outputs have a floor and no ceiling.
double ToOutput(double gain) {
    return ToDecibels(gain, -60);
}

/// What a response curve shows where the signal does not reach: a level below the display.
constexpr double hiddenLevel = -120;

/// The published form of a history: its table times a scale.
struct SHistoryCurve {
    SHistoryCurve() { curve.SetFunction(0, &table), curve.SetFunction(1, &scale); }
    SHistoryCurve(const SHistoryCurve& other) : SHistoryCurve() { Assign(other.table.GetTable(), other.scale.GetConstantValue()); }
    SHistoryCurve& operator=(const SHistoryCurve&) = delete;

    void Assign(const Math::CFloatSplineTable& source, double factor) {
        table.GetTable() = source;
        scale.SetValue(factor);
    }

    Math::TLUTFunction<Math::CFloatSplineTable> table;
    Math::CConstantFunction scale{1};
    Math::CFunctionsProduct curve{2, false};
};

}

/// What the processor publishes. Other threads clone the curves, so that only the updates of outputs may write here.
template <int Channels>
struct TDynamicsFilter<Channels>::SOutputs {
    // Order of the curves.
    static constexpr int response = 0;
    static constexpr int GetCurrentResponse(int channel) { return 1 + 2 * channel; }
    static constexpr int GetHistory(int channel) { return 2 + 2 * channel; }

    SOutputs() {
        shiftedResponse.SetFunction(0, &responseCurve);
        shiftedResponse.SetFunction(1, &makeup);
        curves.GetPointers().SetSize(1 + 2 * Channels);
        curves.GetPointers()[response] = &shiftedResponse;
        for (int c = 0; c < Channels; ++c) {
            currentResponses[c].SetCount(2);
            currentResponses[c].SetFunction(0, &shiftedResponse);
            currentResponses[c].SetFunction(1, &hidden);
            currentResponses[c].SetJunction(0, hiddenLevel);
            curves.GetPointers()[GetCurrentResponse(c)] = &currentResponses[c];
            curves.GetPointers()[GetHistory(c)] = &histories[c].curve;
        }
    }
    /// Values and histories; the response curves start anew.
    SOutputs(const SOutputs& other) : SOutputs() {
        params.SetValues(other.params);
        meters.SetValues(other.meters);
        for (int c = 0; c < Channels; ++c)
            histories[c].Assign(other.histories[c].table.GetTable(), other.histories[c].scale.GetConstantValue());
    }
    SOutputs& operator=(const SOutputs&) = delete;

    CParamsValues params{2 * Channels + 1};
    CParamsValues meters{4 * Channels};

    Functions::CdBCompFunctionWithRange responseCurve;
    Math::CAffineFunction makeup;
    Math::CFunctionsComposition shiftedResponse{2};
    Math::CConstantFunction hidden{hiddenLevel};
    std::array<Math::CJoinedFunctions, Channels> currentResponses;
    std::array<SHistoryCurve, Channels> histories;
    Containers::TPointersValueVector<const Math::IFunction> curves;
    CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty> dirty{1 + 2 * Channels};
    /// A block has passed since the curves were brought up to date.
    bool processed = false;
};

template <int Channels>
TDynamicsFilter<Channels>::TDynamicsFilter() : m_outputs(std::make_unique<SOutputs>()) {
    SetInputParamsInfo(PluginsFilters::GetInputParamsInfo<Channels>());
    SetOutputParamsInfo(PluginsFilters::GetOutputParamsInfo<Channels>());
    SetOutputCurvesInfo(PluginsFilters::GetOutputCurvesInfo<Channels>());
    for (int c = 0; c < Channels; ++c) {
        const auto& history = m_kernel.GetHistory(c);
        m_outputs->histories[c].Assign(history.GetTable(), 1);
    }
}

template <int Channels>
TDynamicsFilter<Channels>::TDynamicsFilter(const TDynamicsFilter& source)
    : CBaseCoreDSPFilter(source),
      m_kernel(source.m_kernel),
      m_sideChannels(source.m_sideChannels),
      m_outputs(std::make_unique<SOutputs>(*source.m_outputs)) {
    m_kernel.TakeCoefficientsChange();
}

template <int Channels>
TDynamicsFilter<Channels>::~TDynamicsFilter() = default;

template <int Channels>
const IConstFilterProductInfo& TDynamicsFilter<Channels>::GetProductInfo() const {
    return GetDynamicsProductInfo();
}

template <int Channels>
const IProcessInfo& TDynamicsFilter<Channels>::GetProcessInfo() const {
    return GetDynamicsProcessInfo<Channels>();
}

template <int Channels>
int TDynamicsFilter<Channels>::GetTailSize() const {
    return m_kernel.GetTailSize();
}

template <int Channels>
int TDynamicsFilter<Channels>::MatchName(int kind, const char* name) const {
    return kind == 2 && name && std::strcmp(name, GetDynamicsProductInfo().GetName()) != 0 ? 0 : -1;
}

template <int Channels>
void TDynamicsFilter<Channels>::SetSampleRate(const CAudioInitParams&) {
    const IIOConfiguration& configuration = GetCurrentIOConfiguration();
    m_sideChannels = configuration.GetInputs().GetCount() > configuration.GetOutputs().GetCount() ? Channels : 0;
    m_kernel.SetSampleRate(m_sampleRate, m_sideChannels);
}

template <int Channels>
bool TDynamicsFilter<Channels>::ReadValues(const Values<double>& source, typename Kernel::Values& values) const {
    if (source.GetCount() != Kernel::valueCount)
        return false;
    for (int i = 0; i < Kernel::valueCount; ++i)
        values[i] = source.Get(i);
    return true;
}

template <int Channels>
void TDynamicsFilter<Channels>::OnParamsChanged(const Values<double>& source) {
    typename Kernel::Values values;
    if (ReadValues(source, values))
        m_kernel.SetValues(values);
}

template <int Channels>
void TDynamicsFilter<Channels>::OnReset() {
    m_kernel.Reset();
}

template <int Channels>
void TDynamicsFilter<Channels>::ProcessBlock(const CProcessContext& context) {
    m_outputs->processed = true;
    const IConstFilterPropertiesVariations* changes = context.paramsChanges;
    const int inputCount = Channels + m_sideChannels;
    if (context.inputs && context.outputs && context.inputs->GetCount() >= inputCount && context.outputs->GetCount() >= Channels) {
        int rampOrder = 0;
        if (changes) {
            UpdateInputs(changes->GetActiveProperties());
            const auto& increments = changes->GetVariations(ParamsKind);
            typename Kernel::Values values;
            while (rampOrder < std::min(increments.GetCount(), Kernel::maxRampOrder) && ReadValues(increments.Get(rampOrder), values))
                m_kernel.MapParamValues(values, ++rampOrder);
        }
        typename Kernel::Inputs inputs;
        for (int c = 0; c < inputCount; ++c) {
            const IAudioStream& stream = context.inputs->Get(c);
            inputs[c] = {stream.GetSamples(), stream.GetStride()};
        }
        typename Kernel::Outputs outputs;
        for (int c = 0; c < Channels; ++c) {
            IAudioStream& stream = context.outputs->Get(c);
            outputs[c] = {stream.GetSamplesForWrite(), stream.GetStride()};
        }
        m_kernel.Process(inputs, outputs, context.frameCount, rampOrder);
    }
    // Ends on the exact values, whatever rounding the ramp brought.
    if (changes)
        UpdateInputs(changes->GetPendingProperties());
}

template <int Channels>
void TDynamicsFilter<Channels>::ComputeOutputParams() {
    CParamsValues& params = m_outputs->params;
    const double common = m_kernel.GetMakeup() * m_kernel.GetLimiterGain() * m_kernel.GetWorkingValue(PostGain);
    for (int c = 0; c < Channels; ++c) {
        // A channel that is disabled shows no gain change.
        const double enabled = Channels == 2 ? m_kernel.GetWorkingValue(EnableChannel1 + c) : 1.0;
        const double gain = 1 + (GetLane(m_kernel.GetGains(), c) - 1) * enabled;
        params.Set(2 * c, ToOutput(gain));
        params.Set(2 * c + 1, ToOutput(gain * common));
        if (m_outputs->processed)
            m_kernel.GetHistory(c).Update();
    }
    params.Set(2 * Channels, ToOutput(m_kernel.GetLimiterGain()));
}

template <int Channels>
void TDynamicsFilter<Channels>::ComputePrivateOutputParams() {
    const auto &input = m_kernel.GetInputMeter(), &output = m_kernel.GetOutputMeter();
    const typename Kernel::V levels[] = {input.level.value, input.maximum.value, output.level.value, output.maximum.value};
    for (int c = 0; c < Channels; ++c)
        for (int i = 0; i < 4; ++i)
            m_outputs->meters.Set(4 * c + i, ToOutput(GetLane(levels[i], c)));
}

template <int Channels>
void TDynamicsFilter<Channels>::UpdateOutputData() {
    SOutputs& outputs = *m_outputs;
    const bool coefficientsChanged = m_kernel.TakeCoefficientsChange();
    if (coefficientsChanged) {
        outputs.responseCurve.up = m_kernel.GetCurveStages().upper;
        outputs.responseCurve.down = m_kernel.GetCurveStages().lower;
        outputs.dirty.Get(SOutputs::response).SetDirty();
    }
    outputs.makeup.a = 1;
    outputs.makeup.b = 20 * std::log10(m_kernel.GetWorkingValue(MakeupGain));
    if (m_kernel.HasAutoGain())
        outputs.makeup.b -= outputs.responseCurve.GetValue(0);

    for (int c = 0; c < Channels; ++c) {
        const double level = ToDecibels(GetLane(m_kernel.GetDetectorLevels(), c), hiddenLevel);
        Math::CJoinedFunctions& currentResponse = outputs.currentResponses[c];
        if (coefficientsChanged || level != currentResponse.GetJunction(0))
            outputs.dirty.Get(SOutputs::GetCurrentResponse(c)).SetDirty();
        currentResponse.SetJunction(0, level);

        if (outputs.processed) {
            const auto& history = m_kernel.GetHistory(c);
            outputs.histories[c].Assign(history.GetTable(), history.GetScale());
            outputs.dirty.Get(SOutputs::GetHistory(c)).SetDirty();
        }
    }
    outputs.processed = false;
}

template <int Channels>
const IFilter::Values<double>& TDynamicsFilter<Channels>::GetOutputParamsValues() const {
    return m_outputs->params;
}

template <int Channels>
const ParamInfos& TDynamicsFilter<Channels>::GetPrivateOutputParamsInfo() const {
    return GetMetersInfo<Channels>();
}

template <int Channels>
const IFilter::Values<double>& TDynamicsFilter<Channels>::GetPrivateOutputParamsValues() const {
    return m_outputs->meters;
}

template <int Channels>
const IFilter::Values<const Math::IFunction&>& TDynamicsFilter<Channels>::GetOutputCurves() const {
    return m_outputs->curves;
}

template <int Channels>
IFilter::DirtyFlags& TDynamicsFilter<Channels>::GetOutputCurvesDirty() {
    return m_outputs->dirty;
}

template class TDynamicsFilter<1>;
template class TDynamicsFilter<2>;

}
