#include "plugin/IODescription.h"

#include <map>
#include <tuple>
#include <utility>

#include "audio/IOConfigurationMatching.h"
#include "audio/IProcessInfo.h"

namespace Nexel::Audio::Plugin {

namespace {

using IBuses = Containers::IVector<DSP::IBusInfo>;

constexpr int kMostChannels = 8;
constexpr int kMostBusChannels = 9;

bool AreBusesEligible(const IBuses& buses) {
    for (int i = 0; i < buses.GetCount(); ++i) {
        const int channels = buses.Get(i).GetChannelsCount();
        if (channels < 1 || channels > kMostBusChannels)
            return false;
    }
    return true;
}

bool IsEligible(const DSP::IIOConfiguration& configuration) {
    const IBuses& inputs = configuration.GetInputBuses();
    const IBuses& outputs = configuration.GetOutputBuses();
    if (inputs.GetCount() == 0 && outputs.GetCount() == 0) {
        return configuration.GetInputs().GetCount() <= kMostChannels && configuration.GetOutputs().GetCount() <= kMostChannels;
    }
    return AreBusesEligible(inputs) && AreBusesEligible(outputs);
}

std::pair<int, int> GetMainChannels(const DSP::IIOConfiguration& configuration) {
    const IBuses& inputs = configuration.GetInputBuses();
    const IBuses& outputs = configuration.GetOutputBuses();
    return {inputs.GetCount() > 0 ? inputs.Get(0).GetChannelsCount() : configuration.GetInputs().GetCount(),
            outputs.GetCount() > 0 ? outputs.Get(0).GetChannelsCount() : configuration.GetOutputs().GetCount()};
}

/// A side chain counts for more than any number of outputs.
bool IsRicher(const DSP::IIOConfiguration& configuration, const DSP::IIOConfiguration& than) {
    const bool sideChain = HasSideChainInput(configuration);
    if (sideChain != HasSideChainInput(than))
        return sideChain;
    return configuration.GetOutputBuses().GetCount() > than.GetOutputBuses().GetCount();
}

}

void ResolveChannelCounts(int& inputs, int& outputs) {
    if (inputs == 0)
        inputs = outputs;
    if (outputs == 0)
        outputs = inputs;
    if (inputs == 0)
        inputs = outputs = 2;
}

void GetDefaultChannelCounts(const DSP::IIOConfiguration& configuration, int& inputs, int& outputs) {
    inputs = configuration.GetInputs().GetCount();
    outputs = configuration.GetOutputs().GetCount();
    ResolveChannelCounts(inputs, outputs);
}

void GetMainChannelCounts(const DSP::IIOConfiguration& configuration, int& inputs, int& outputs) {
    std::tie(inputs, outputs) = GetMainChannels(configuration);
    ResolveChannelCounts(inputs, outputs);
}

Core::TSimpleVector<int> ListDistinctIOConfigurations(const DSP::IProcessInfo& process) {
    const Containers::IVector<DSP::IIOConfiguration>& configurations = process.GetIOConfigurations();
    Core::TSimpleVector<int> indices;
    if (configurations.GetCount() == 0) {
        indices.Resize(1);
        return indices;
    }

    std::map<std::pair<int, int>, int> layouts;
    for (int i = 0; i < configurations.GetCount(); ++i) {
        const DSP::IIOConfiguration& configuration = configurations.Get(i);
        if (!IsEligible(configuration))
            continue;
        const auto [layout, isNew] = layouts.try_emplace(GetMainChannels(configuration), i);
        if (!isNew && IsRicher(configuration, configurations.Get(layout->second)))
            layout->second = i;
    }
    for (const auto& layout : layouts)
        indices.Resize(indices.GetCount() + 1, layout.second);
    return indices;
}

void GetMaxBusCounts(const DSP::IProcessInfo& process, int& inputBuses, int& outputBuses) {
    inputBuses = DSP::GetMaxInputBusesCount(process);
    outputBuses = DSP::GetMaxOutputBusesCount(process);
    if (outputBuses == 0 && inputBuses != 0)
        outputBuses = 1;
}

bool HasSideChainInput(const DSP::IIOConfiguration& configuration) {
    return configuration.GetInputBuses().GetCount() > 1;
}

bool SupportsSideChain(const DSP::IProcessInfo& process) {
    const int count = DSP::GetIOConfigurationsCount(process);
    for (int i = 0; i < count; ++i) {
        if (HasSideChainInput(DSP::GetIOConfiguration(process, i)))
            return true;
    }
    return false;
}

}
