#pragma once

#include "audio/AudioInitParams.h"
#include "audio/Forward.h"
#include "audio/ProcessContext.h"

namespace Nexel::Audio::DSP {

/// A processor of sound, as everybody who drives one sees it. Most derive from CBaseCoreDSPFilter.
///
/// Order of calls: `AudioInit`, then `Process` or `ProcessSilentInput` once for each block, `AudioRelease`
/// when sound stops. Between blocks `AudioInit` may come again at any time.
///
/// Blocks come on the host's audio thread, and nothing there may allocate or wait. `AudioInit`, `UpdateInputs`,
/// `Reset` and the updates of outputs may come from other threads; the plug-in orders all calls with a lock
/// only for a filter that has an internal state.
///
/// Descriptions stay the same, at the same address, for the filter's life. Their index is the index of the
/// input or output everywhere.
class IFilter {
public:
    template <typename Info>
    using Infos = Containers::IConstVector<Info>;
    template <typename Value>
    using Values = Containers::IConstValueVector<Value>;
    using DirtyFlags = Containers::IVector<Core::IDirty>;

    /// An independent filter with the same descriptions and settings, for the caller to delete.
    virtual IFilter* Clone() const = 0;
    virtual const IConstFilterProductInfo& GetProductInfo() const = 0;

    virtual void AudioInit(double sampleRate, const CAudioInitParams& params) = 0;
    virtual void AudioRelease() = 0;

    virtual const Infos<DataModel::Objects::IConstParamInfo>& GetInputParamsInfo() const = 0;
    virtual const Infos<DataModel::Objects::IConstStringInfo>& GetInputStringsInfo() const = 0;
    virtual const Infos<DataModel::Objects::IConstCurveInfo>& GetInputCurvesInfo() const = 0;
    virtual const Infos<DataModel::Objects::IConstSurfaceInfo>& GetInputSurfacesInfo() const = 0;
    virtual const Infos<DataModel::Objects::IConstCustomPropertyInfo>& GetInputCustomPropertiesInfo() const = 0;
    /// Takes over the values that are flagged as changed; without a flag nothing happens.
    virtual void UpdateInputs(const IConstFilterProperties& properties) = 0;

    virtual const IProcessInfo& GetProcessInfo() const = 0;
    /// In force since the last `AudioInit`.
    virtual const IIOConfiguration& GetCurrentIOConfiguration() const = 0;
    /// Samples for which the filter still sounds after its input has fallen silent; negative for no end.
    virtual int GetTailSize() const = 0;
    /// The processing delay in samples.
    virtual int GetLatency() const = 0;

    /// Reads `frameCount` samples of every input and writes as many to every output; inputs and outputs may be
    /// the same memory. Takes over the input changes of the block.
    virtual void Process(const CProcessContext& context) = 0;
    /// A block in which every input sample is silent; its inputs may be null. Outputs are written all the same.
    /// True when the processor ran.
    virtual bool ProcessSilentInput(const CProcessContext& context) = 0;
    /// Forgets all sound; input values stay.
    virtual void Reset() = 0;

    /// True for a filter that does its own bypass.
    virtual bool HandlesBypass() const = 0;
    /// Comes with every block, whether the flag has changed or not.
    virtual void SetBypass(bool bypassed) = 0;

    /// State that is saved with the plug-in and is not an input value, or null. Stays the filter's.
    virtual Serialization::ISerializable* GetInternalState() = 0;
    /// The filter's own timer for the publication of outputs, or null.
    virtual IOutputDataSync* GetOutputDataSync() = 0;

    /// Brings the values of output and private output parameters up to date. Call it before reading them.
    virtual void UpdateOutputParams() = 0;
    /// The same for all other outputs and their dirty flags.
    virtual void UpdateOutputData() = 0;

    virtual const Infos<DataModel::Objects::IConstParamInfo>& GetOutputParamsInfo() const = 0;
    virtual const Values<double>& GetOutputParamsValues() const = 0;

    /// Outputs such as meters that only the plug-in's own editor sees.
    virtual const Infos<DataModel::Objects::IConstParamInfo>& GetPrivateOutputParamsInfo() const = 0;
    virtual const Values<double>& GetPrivateOutputParamsValues() const = 0;

    // The filter sets the dirty flag of an output when it changes; whoever reads the output clears it.
    virtual const Infos<DataModel::Objects::IConstStringInfo>& GetOutputStringsInfo() const = 0;
    virtual const Values<const char*>& GetOutputStrings() const = 0;
    virtual DirtyFlags& GetOutputStringsDirty() = 0;

    virtual const Infos<DataModel::Objects::IConstCurveInfo>& GetOutputCurvesInfo() const = 0;
    virtual const Values<const Math::IFunction&>& GetOutputCurves() const = 0;
    virtual DirtyFlags& GetOutputCurvesDirty() = 0;

    virtual const Infos<DataModel::Objects::IConstSurfaceInfo>& GetOutputSurfacesInfo() const = 0;
    virtual const Values<const Math::IBinaryFunction&>& GetOutputSurfaces() const = 0;
    virtual DirtyFlags& GetOutputSurfacesDirty() = 0;

    virtual const Infos<DataModel::Objects::IConstCustomPropertyInfo>& GetOutputCustomPropertiesInfo() const = 0;
    virtual const Values<const DataModel::Objects::IDynamicPropertyValue&>& GetOutputCustomProperties() const = 0;
    virtual DirtyFlags& GetOutputCustomPropertiesDirty() = 0;

    /// Presets of earlier versions of the product; none for most filters.
    virtual const ILegacyPresets& GetLegacyPresets() const = 0;
    /// -1 unless the filter knows itself by another name than the one given for this kind.
    virtual int MatchName(int kind, const char* name) const = 0;

    virtual ~IFilter() = default;
};

}
