#include "audio/BaseCoreDSPFilter.h"

#include "audio/EmptyStream.h"
#include "audio/FilterProperties.h"
#include "audio/IProcessInfo.h"
#include "audio/LegacyPresets.h"
#include "audio/StreamFunctions.h"
#include "core/CharString.h"
#include "core/DynamicCollection.h"
#include "core/IDynamicPropertyValue.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"
#include "datamodel/SurfaceInfo.h"
#include "math/IFunction.h"

#include <algorithm>
#include <limits>
#include <type_traits>

namespace Nexel::Audio::DSP {

using namespace DataModel::Objects;

namespace {

template <class Item, class Info>
using TInfos = CoreUtilities::TDynamicCollection<Item, Info, Containers::IConstVector<Info>>;

using CParamInfos = TInfos<CParamInfo, IConstParamInfo>;
using CStringInfos = TInfos<CStringInfo, IConstStringInfo>;
using CCurveInfos = TInfos<CCurveInfo, IConstCurveInfo>;
using CSurfaceInfos = TInfos<CSurfaceInfo, IConstSurfaceInfo>;
using CCustomPropertyInfos = TInfos<CCustomPropertyInfo, IConstCustomPropertyInfo>;

template <class Item, class Info>
int SetInfos(TInfos<Item, Info>& infos, const Containers::IConstVector<Info>& source) {
    infos.SetSize(source.GetCount(), true);
    for (int i = 0; i < source.GetCount(); ++i) {
        if constexpr (std::is_constructible_v<Item, const Info&>)
            infos.GetItem(i) = Item(source.Get(i));
        else
            infos.GetItem(i).Copy(source.Get(i));
    }
    return infos.GetCount();
}

/// What a filter answers for a kind of output that it doesn't have. All filters share it.
template <class Empty>
Empty& GetShared() {
    static Empty empty(0);
    return empty;
}

using CNoDirtyFlags = CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty>;

}

struct CBaseCoreDSPFilter::SDescriptions {
    CParamInfos inputParams;
    CStringInfos inputStrings;
    CCurveInfos inputCurves;
    CSurfaceInfos inputSurfaces;
    CCustomPropertyInfos inputCustomProperties;
    CParamInfos outputParams;
    CParamInfos privateOutputParams;
    CStringInfos outputStrings;
    CCurveInfos outputCurves;
    CSurfaceInfos outputSurfaces;
    CCustomPropertyInfos outputCustomProperties;
};

CBaseCoreDSPFilter::CBaseCoreDSPFilter() : m_descriptions(std::make_unique<SDescriptions>()) {}

CBaseCoreDSPFilter::CBaseCoreDSPFilter(const CBaseCoreDSPFilter& source)
    : IFilter(),
      m_sampleRate(source.m_sampleRate),
      m_tailSize(source.m_tailSize),
      m_latency(source.m_latency),
      m_bypassed(source.m_bypassed),
      m_inputChannels(source.m_inputChannels),
      m_outputChannels(source.m_outputChannels),
      m_descriptions(std::make_unique<SDescriptions>(*source.m_descriptions)),
      m_silentSampleCount(source.m_silentSampleCount),
      m_ioConfigurationIndex(source.m_ioConfigurationIndex) {}

CBaseCoreDSPFilter::~CBaseCoreDSPFilter() = default;

void CBaseCoreDSPFilter::AudioInit(double sampleRate, const CAudioInitParams& params) {
    m_ioConfigurationIndex = params.ioConfigurationIndex;
    const IIOConfiguration& configuration = GetCurrentIOConfiguration();
    const auto getConnected = [](int wanted, int available) { return wanted < 0 ? available : std::min(wanted, available); };
    m_inputChannels = getConnected(params.inputChannels, configuration.GetInputs().GetCount());
    m_outputChannels = getConnected(params.outputChannels, configuration.GetOutputs().GetCount());
    m_sampleRate = sampleRate;
    SetSampleRate(params);
    if (params.resetState) {
        CFilterProperties defaults;
        defaults.SetToDefaults(*this);
        UpdateInputs(defaults);
    }
    m_silentSampleCount = 0;
    OnReset();
}

void CBaseCoreDSPFilter::UpdateInputs(const IConstFilterProperties& properties) {
    if (IsKindDirty(properties, ParamsKind))
        OnParamsChanged(properties.GetParamsValues());
}

const IIOConfiguration& CBaseCoreDSPFilter::GetCurrentIOConfiguration() const {
    const IProcessInfo& process = GetProcessInfo();
    if (m_ioConfigurationIndex < 0 || m_ioConfigurationIndex >= process.GetIOConfigurations().GetCount())
        return process;
    return process.GetIOConfigurations().Get(m_ioConfigurationIndex);
}

void CBaseCoreDSPFilter::Process(const CProcessContext& context) {
    m_silentSampleCount = 0;
    if (context.inputs && context.outputs)
        PrepareBlock(*context.inputs, *context.outputs, context.frameCount, context.paramsChanges);
    ProcessBlock(context);
}

bool CBaseCoreDSPFilter::ProcessSilentInput(const CProcessContext& context) {
    if (!context.outputs)
        return false;

    const int tailSize = GetTailSize();
    if (tailSize < 0 || m_silentSampleCount < tailSize || KeepProcessingSilence()) {
        m_silentSampleCount += context.frameCount;
        CEmptyStreams silence(GetCurrentIOConfiguration().GetInputs().GetCount(), context.frameCount);
        PrepareBlock(silence, *context.outputs, context.frameCount, context.paramsChanges);
        CProcessContext silentContext = context;
        silentContext.inputs = &silence;
        ProcessBlock(silentContext);
        return true;
    }

    if (context.paramsChanges)
        UpdateInputs(context.paramsChanges->GetActiveProperties());
    OnSilentBlock(context.frameCount);
    ClearStreams(*context.outputs);
    if (m_silentSampleCount < std::numeric_limits<std::int64_t>::max() - context.frameCount)
        m_silentSampleCount += context.frameCount;
    if (context.paramsChanges)
        UpdateInputs(context.paramsChanges->GetPendingProperties());
    return false;
}

void CBaseCoreDSPFilter::UpdateOutputParams() {
    ComputeOutputParams();
    ComputePrivateOutputParams();
}

const IFilter::Infos<IConstParamInfo>& CBaseCoreDSPFilter::GetInputParamsInfo() const {
    return m_descriptions->inputParams;
}
const IFilter::Infos<IConstStringInfo>& CBaseCoreDSPFilter::GetInputStringsInfo() const {
    return m_descriptions->inputStrings;
}
const IFilter::Infos<IConstCurveInfo>& CBaseCoreDSPFilter::GetInputCurvesInfo() const {
    return m_descriptions->inputCurves;
}
const IFilter::Infos<IConstSurfaceInfo>& CBaseCoreDSPFilter::GetInputSurfacesInfo() const {
    return m_descriptions->inputSurfaces;
}
const IFilter::Infos<IConstCustomPropertyInfo>& CBaseCoreDSPFilter::GetInputCustomPropertiesInfo() const {
    return m_descriptions->inputCustomProperties;
}
const IFilter::Infos<IConstParamInfo>& CBaseCoreDSPFilter::GetOutputParamsInfo() const {
    return m_descriptions->outputParams;
}
const IFilter::Infos<IConstParamInfo>& CBaseCoreDSPFilter::GetPrivateOutputParamsInfo() const {
    return m_descriptions->privateOutputParams;
}
const IFilter::Infos<IConstStringInfo>& CBaseCoreDSPFilter::GetOutputStringsInfo() const {
    return m_descriptions->outputStrings;
}
const IFilter::Infos<IConstCurveInfo>& CBaseCoreDSPFilter::GetOutputCurvesInfo() const {
    return m_descriptions->outputCurves;
}
const IFilter::Infos<IConstSurfaceInfo>& CBaseCoreDSPFilter::GetOutputSurfacesInfo() const {
    return m_descriptions->outputSurfaces;
}
const IFilter::Infos<IConstCustomPropertyInfo>& CBaseCoreDSPFilter::GetOutputCustomPropertiesInfo() const {
    return m_descriptions->outputCustomProperties;
}

int CBaseCoreDSPFilter::SetInputParamsInfo(const Infos<IConstParamInfo>& infos) {
    return SetInfos(m_descriptions->inputParams, infos);
}
int CBaseCoreDSPFilter::SetInputStringsInfo(const Infos<IConstStringInfo>& infos) {
    return SetInfos(m_descriptions->inputStrings, infos);
}
int CBaseCoreDSPFilter::SetInputCurvesInfo(const Infos<IConstCurveInfo>& infos) {
    return SetInfos(m_descriptions->inputCurves, infos);
}
int CBaseCoreDSPFilter::SetInputSurfacesInfo(const Infos<IConstSurfaceInfo>& infos) {
    return SetInfos(m_descriptions->inputSurfaces, infos);
}
int CBaseCoreDSPFilter::SetInputCustomPropertiesInfo(const Infos<IConstCustomPropertyInfo>& infos) {
    return SetInfos(m_descriptions->inputCustomProperties, infos);
}
int CBaseCoreDSPFilter::SetOutputParamsInfo(const Infos<IConstParamInfo>& infos) {
    return SetInfos(m_descriptions->outputParams, infos);
}
int CBaseCoreDSPFilter::SetPrivateOutputParamsInfo(const Infos<IConstParamInfo>& infos) {
    return SetInfos(m_descriptions->privateOutputParams, infos);
}
int CBaseCoreDSPFilter::SetOutputStringsInfo(const Infos<IConstStringInfo>& infos) {
    return SetInfos(m_descriptions->outputStrings, infos);
}
int CBaseCoreDSPFilter::SetOutputCurvesInfo(const Infos<IConstCurveInfo>& infos) {
    return SetInfos(m_descriptions->outputCurves, infos);
}
int CBaseCoreDSPFilter::SetOutputSurfacesInfo(const Infos<IConstSurfaceInfo>& infos) {
    return SetInfos(m_descriptions->outputSurfaces, infos);
}
int CBaseCoreDSPFilter::SetOutputCustomPropertiesInfo(const Infos<IConstCustomPropertyInfo>& infos) {
    return SetInfos(m_descriptions->outputCustomProperties, infos);
}

const IFilter::Values<double>& CBaseCoreDSPFilter::GetOutputParamsValues() const {
    return GetShared<CParamsValues>();
}
const IFilter::Values<double>& CBaseCoreDSPFilter::GetPrivateOutputParamsValues() const {
    return GetShared<CParamsValues>();
}

const IFilter::Values<const char*>& CBaseCoreDSPFilter::GetOutputStrings() const {
    return GetShared<Containers::ValueVector<const char*, Core::CCharString>>();
}

const IFilter::Values<const Math::IFunction&>& CBaseCoreDSPFilter::GetOutputCurves() const {
    static const Containers::TPointersValueVector<Math::IFunction> empty;
    return empty;
}

const IFilter::Values<const Math::IBinaryFunction&>& CBaseCoreDSPFilter::GetOutputSurfaces() const {
    static const Containers::TPointersValueVector<Math::IBinaryFunction> empty;
    return empty;
}

const IFilter::Values<const IDynamicPropertyValue&>& CBaseCoreDSPFilter::GetOutputCustomProperties() const {
    static const Containers::TPointersValueVector<IDynamicPropertyValue> empty;
    return empty;
}

IFilter::DirtyFlags& CBaseCoreDSPFilter::GetOutputStringsDirty() {
    return GetShared<CNoDirtyFlags>();
}
IFilter::DirtyFlags& CBaseCoreDSPFilter::GetOutputCurvesDirty() {
    return GetShared<CNoDirtyFlags>();
}
IFilter::DirtyFlags& CBaseCoreDSPFilter::GetOutputSurfacesDirty() {
    return GetShared<CNoDirtyFlags>();
}
IFilter::DirtyFlags& CBaseCoreDSPFilter::GetOutputCustomPropertiesDirty() {
    return GetShared<CNoDirtyFlags>();
}

const ILegacyPresets& CBaseCoreDSPFilter::GetLegacyPresets() const {
    return GetShared<CLegacyPresets>();
}

}
