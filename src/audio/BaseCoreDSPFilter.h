#pragma once

#include "audio/IFilter.h"

#include <cstdint>
#include <memory>

namespace Nexel::Audio::DSP {

/// What every processor derives from: it answers all of IFilter except `Clone`, `GetProductInfo` and
/// `GetProcessInfo`, and leaves a few hooks.
///
/// A processor describes its inputs and outputs with the `Set...Info` functions in its constructor. For every kind
/// of output that it has, it also overrides the values and, except for parameters, the dirty flags: readers use the
/// number of descriptions for them, and those of the base are empty.
///
/// When the input falls silent, the processor runs on until its tail has sounded. From then on it is skipped and its
/// outputs are silent, but input changes still reach it, so that it wakes up with current values.
class CBaseCoreDSPFilter : public virtual IFilter {
public:
    ~CBaseCoreDSPFilter() override;

    void AudioInit(double sampleRate, const CAudioInitParams& params) override;
    void AudioRelease() override {}

    const Infos<DataModel::Objects::IConstParamInfo>& GetInputParamsInfo() const override;
    const Infos<DataModel::Objects::IConstStringInfo>& GetInputStringsInfo() const override;
    const Infos<DataModel::Objects::IConstCurveInfo>& GetInputCurvesInfo() const override;
    const Infos<DataModel::Objects::IConstSurfaceInfo>& GetInputSurfacesInfo() const override;
    const Infos<DataModel::Objects::IConstCustomPropertyInfo>& GetInputCustomPropertiesInfo() const override;
    /// Hands all parameter values to `OnParamsChanged` as soon as one has changed. A processor with other kinds of
    /// input overrides this.
    void UpdateInputs(const IConstFilterProperties& properties) override;

    const IIOConfiguration& GetCurrentIOConfiguration() const override;
    int GetTailSize() const override { return m_tailSize; }
    int GetLatency() const override { return m_latency; }

    void Process(const CProcessContext& context) override;
    bool ProcessSilentInput(const CProcessContext& context) override;
    void Reset() override { OnReset(); }
    bool HandlesBypass() const override { return false; }
    void SetBypass(bool bypassed) override { m_bypassed = bypassed; }

    Serialization::ISerializable* GetInternalState() override { return nullptr; }
    IOutputDataSync* GetOutputDataSync() override { return nullptr; }
    void UpdateOutputParams() override;
    void UpdateOutputData() override {}

    const Infos<DataModel::Objects::IConstParamInfo>& GetOutputParamsInfo() const override;
    const Values<double>& GetOutputParamsValues() const override;
    const Infos<DataModel::Objects::IConstParamInfo>& GetPrivateOutputParamsInfo() const override;
    const Values<double>& GetPrivateOutputParamsValues() const override;
    const Infos<DataModel::Objects::IConstStringInfo>& GetOutputStringsInfo() const override;
    const Values<const char*>& GetOutputStrings() const override;
    DirtyFlags& GetOutputStringsDirty() override;
    const Infos<DataModel::Objects::IConstCurveInfo>& GetOutputCurvesInfo() const override;
    const Values<const Math::IFunction&>& GetOutputCurves() const override;
    DirtyFlags& GetOutputCurvesDirty() override;
    const Infos<DataModel::Objects::IConstSurfaceInfo>& GetOutputSurfacesInfo() const override;
    const Values<const Math::IBinaryFunction&>& GetOutputSurfaces() const override;
    DirtyFlags& GetOutputSurfacesDirty() override;
    const Infos<DataModel::Objects::IConstCustomPropertyInfo>& GetOutputCustomPropertiesInfo() const override;
    const Values<const DataModel::Objects::IDynamicPropertyValue&>& GetOutputCustomProperties() const override;
    DirtyFlags& GetOutputCustomPropertiesDirty() override;

    const ILegacyPresets& GetLegacyPresets() const override;
    int MatchName(int, const char*) const override { return -1; }

protected:
    CBaseCoreDSPFilter();
    /// Copies everything, down to the descriptions and the count of silent samples: for `Clone`.
    CBaseCoreDSPFilter(const CBaseCoreDSPFilter& source);
    CBaseCoreDSPFilter& operator=(const CBaseCoreDSPFilter&) = delete;

    // Each copies the descriptions and returns how many there are.
    int SetInputParamsInfo(const Infos<DataModel::Objects::IConstParamInfo>& infos);
    int SetInputStringsInfo(const Infos<DataModel::Objects::IConstStringInfo>& infos);
    int SetInputCurvesInfo(const Infos<DataModel::Objects::IConstCurveInfo>& infos);
    int SetInputSurfacesInfo(const Infos<DataModel::Objects::IConstSurfaceInfo>& infos);
    int SetInputCustomPropertiesInfo(const Infos<DataModel::Objects::IConstCustomPropertyInfo>& infos);
    int SetOutputParamsInfo(const Infos<DataModel::Objects::IConstParamInfo>& infos);
    int SetPrivateOutputParamsInfo(const Infos<DataModel::Objects::IConstParamInfo>& infos);
    int SetOutputStringsInfo(const Infos<DataModel::Objects::IConstStringInfo>& infos);
    int SetOutputCurvesInfo(const Infos<DataModel::Objects::IConstCurveInfo>& infos);
    int SetOutputSurfacesInfo(const Infos<DataModel::Objects::IConstSurfaceInfo>& infos);
    int SetOutputCustomPropertiesInfo(const Infos<DataModel::Objects::IConstCustomPropertyInfo>& infos);

    // The hooks, in the order in which a processor usually needs them.

    /// `m_sampleRate` and the connected channels are set. With `resetState`, default values follow through
    /// `OnParamsChanged`; `OnReset` comes last.
    virtual void SetSampleRate(const CAudioInitParams&) {}
    /// All input parameter values, changed or not.
    virtual void OnParamsChanged(const Values<double>&) {}
    /// Clears what blocks leave behind.
    virtual void OnReset() {}
    /// Comes before `ProcessBlock` when the block has both inputs and outputs.
    virtual void PrepareBlock(const Containers::IVector<IAudioStream>& /*inputs*/, Containers::IVector<IAudioStream>& /*outputs*/,
                              int /*frameCount*/, const IConstFilterPropertiesVariations* /*paramsChanges*/) {}
    /// One block. Silent input comes as silent streams.
    virtual void ProcessBlock(const CProcessContext&) {}
    /// True keeps the processor running on silent input after its tail.
    virtual bool KeepProcessingSilence() const { return false; }
    /// A block for which the processor was skipped.
    virtual void OnSilentBlock(int /*frameCount*/) {}
    virtual void ComputeOutputParams() {}
    virtual void ComputePrivateOutputParams() {}

    double m_sampleRate = 0.0;
    /// Negative for a tail without end.
    int m_tailSize = 0;
    int m_latency = 0;
    bool m_bypassed = false;
    /// Connected channels.
    int m_inputChannels = 0;
    int m_outputChannels = 0;

private:
    struct SDescriptions;
    std::unique_ptr<SDescriptions> m_descriptions;
    /// Since the last block with sound.
    std::int64_t m_silentSampleCount = 0;
    /// -1 for none.
    int m_ioConfigurationIndex = -1;
};

}
