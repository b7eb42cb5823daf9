#pragma once

#include "audio/BaseCoreDSPFilter.h"
#include "filters/dynamics/DynamicsKernel.h"

#include <memory>

namespace PluginsFilters {

/// The dynamics processor as a filter, for one channel or for two: compressor, expander and limiter with their
/// meters, response curves and gain-reduction histories.
///
/// The values and curves that it hands out belong to it. Only the two updates of outputs write them, so other threads may
/// read them while blocks are processed, as long as they keep out of the updates.
template <int Channels>
class TDynamicsFilter : public Nexel::Audio::DSP::CBaseCoreDSPFilter {
public:
    ~TDynamicsFilter() override;

    const Nexel::Audio::DSP::IConstFilterProductInfo& GetProductInfo() const override;
    /// With a side chain, with all inputs on one bus, and without a side chain.
    const Nexel::Audio::DSP::IProcessInfo& GetProcessInfo() const override;
    int GetTailSize() const override;
    int MatchName(int kind, const char* name) const override;

    const Values<double>& GetOutputParamsValues() const override;
    const Infos<Nexel::DataModel::Objects::IConstParamInfo>& GetPrivateOutputParamsInfo() const override;
    const Values<double>& GetPrivateOutputParamsValues() const override;
    void UpdateOutputData() override;
    const Values<const Nexel::Math::IFunction&>& GetOutputCurves() const override;
    DirtyFlags& GetOutputCurvesDirty() override;

protected:
    TDynamicsFilter();
    /// A copy sounds as its source once it has been initialised.
    TDynamicsFilter(const TDynamicsFilter& source);

    void SetSampleRate(const Nexel::Audio::DSP::CAudioInitParams& params) override;
    void OnParamsChanged(const Values<double>& values) override;
    void OnReset() override;
    void ProcessBlock(const Nexel::Audio::DSP::CProcessContext& context) override;
    void ComputeOutputParams() override;
    void ComputePrivateOutputParams() override;

private:
    using Kernel = TDynamicsKernel<Channels>;
    struct SOutputs;

    bool ReadValues(const Values<double>& source, typename Kernel::Values& values) const;

    Kernel m_kernel;
    int m_sideChannels = 0;
    std::unique_ptr<SOutputs> m_outputs;
};

extern template class TDynamicsFilter<1>;
extern template class TDynamicsFilter<2>;

}
