#include "audio/IOConfigurationMatching.h"

#include "audio/AudioInitParams.h"
#include "audio/IProcessInfo.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace Nexel::Audio::DSP {

namespace {

using CBuses = Containers::IVector<IBusInfo>;

int CountBuses(const CBuses& buses, int channels) {
    return buses.GetCount() > 0 ? buses.GetCount() : std::min(channels, 1);
}

int CountBusChannels(const CBuses& buses, int channels, int bus) {
    if (bus < 0)
        return 0;
    if (bus < buses.GetCount())
        return buses.Get(bus).GetChannelsCount();
    return bus == 0 ? channels : 0;
}

const IBusInfo* FindBus(const CBuses& buses, int bus) {
    return bus >= 0 && bus < buses.GetCount() ? &buses.Get(bus) : nullptr;
}

/// The largest answer that the own configuration or any in the list gives.
template <class Count>
int GetMax(const IProcessInfo& process, Count count) {
    int most = count(process);
    for (int i = 0; i < process.GetIOConfigurations().GetCount(); ++i)
        most = std::max(most, count(process.GetIOConfigurations().Get(i)));
    return most;
}

/// What a configuration has more than is wanted.
struct SDifference {
    std::int64_t inputs;
    std::int64_t outputs;
    std::int64_t inputBuses;
    std::int64_t outputBuses;

    std::int64_t GetChannelDistance() const { return std::abs(inputs) + std::abs(outputs); }
    std::int64_t GetBusDistance() const { return std::abs(inputBuses) + std::abs(outputBuses); }

    bool IsNearerThan(const SDifference& best) const {
        if (GetChannelDistance() != best.GetChannelDistance())
            return GetChannelDistance() < best.GetChannelDistance();
        return (inputBuses >= 0 || best.inputBuses < 0) && (outputBuses >= 0 || best.outputBuses < 0) &&
               GetBusDistance() < best.GetBusDistance();
    }
};

}

int FindBestIOConfiguration(const IProcessInfo& process, int inputs, int outputs, int inputBuses, int outputBuses) {
    if (inputs < 0)
        inputs = process.GetInputs().GetCount();
    if (outputs < 0)
        outputs = process.GetOutputs().GetCount();
    const auto compare = [&](const IIOConfiguration& configuration) {
        return SDifference{std::int64_t{configuration.GetInputs().GetCount()} - inputs,
                           std::int64_t{configuration.GetOutputs().GetCount()} - outputs,
                           std::int64_t{GetInputBusesCount(configuration)} - inputBuses,
                           std::int64_t{GetOutputBusesCount(configuration)} - outputBuses};
    };

    int bestIndex = -1;
    SDifference best = compare(process);
    for (int i = 0; i < process.GetIOConfigurations().GetCount(); ++i) {
        const SDifference difference = compare(process.GetIOConfigurations().Get(i));
        if (difference.GetChannelDistance() == 0 && difference.GetBusDistance() == 0)
            return i;
        if (difference.IsNearerThan(best)) {
            best = difference;
            bestIndex = i;
        }
    }
    return bestIndex;
}

void NarrowToBestIOConfiguration(const IProcessInfo& process, CAudioInitParams& params) {
    const int index = FindBestIOConfiguration(process, params.inputChannels, params.outputChannels, 0, 0);
    const IIOConfiguration& configuration = index < 0 ? process : process.GetIOConfigurations().Get(index);
    params.inputChannels = std::min(params.inputChannels, configuration.GetInputs().GetCount());
    params.outputChannels = std::min(params.outputChannels, configuration.GetOutputs().GetCount());
}

int GetInputBusesCount(const IIOConfiguration& configuration) {
    return CountBuses(configuration.GetInputBuses(), configuration.GetInputs().GetCount());
}

int GetOutputBusesCount(const IIOConfiguration& configuration) {
    return CountBuses(configuration.GetOutputBuses(), configuration.GetOutputs().GetCount());
}

int GetInputBusChannelsCount(const IIOConfiguration& configuration, int bus) {
    return CountBusChannels(configuration.GetInputBuses(), configuration.GetInputs().GetCount(), bus);
}

int GetOutputBusChannelsCount(const IIOConfiguration& configuration, int bus) {
    return CountBusChannels(configuration.GetOutputBuses(), configuration.GetOutputs().GetCount(), bus);
}

const IBusInfo* GetInputBus(const IIOConfiguration& configuration, int bus) {
    return FindBus(configuration.GetInputBuses(), bus);
}

const IBusInfo* GetOutputBus(const IIOConfiguration& configuration, int bus) {
    return FindBus(configuration.GetOutputBuses(), bus);
}

int GetMaxInputBusChannelsCount(const IProcessInfo& process, int bus) {
    return GetMax(process, [bus](const IIOConfiguration& c) { return GetInputBusChannelsCount(c, bus); });
}

int GetMaxOutputBusChannelsCount(const IProcessInfo& process, int bus) {
    return GetMax(process, [bus](const IIOConfiguration& c) { return GetOutputBusChannelsCount(c, bus); });
}

int GetMaxInputBusesCount(const IProcessInfo& process) {
    return GetMax(process, [](const IIOConfiguration& c) { return c.GetInputBuses().GetCount(); });
}

int GetMaxOutputBusesCount(const IProcessInfo& process) {
    return GetMax(process, [](const IIOConfiguration& c) { return c.GetOutputBuses().GetCount(); });
}

int GetIOConfigurationsCount(const IProcessInfo& process) {
    return std::max(process.GetIOConfigurations().GetCount(), 1);
}

const IIOConfiguration& GetIOConfiguration(const IProcessInfo& process, int index) {
    return process.GetIOConfigurations().GetCount() > 0 ? process.GetIOConfigurations().Get(index) : process;
}

int ToIOConfigurationIndex(const IProcessInfo& process, int index) {
    return index == 0 && process.GetIOConfigurations().GetCount() == 0 ? -1 : index;
}

const IIOConfiguration& GetDefaultIOConfiguration(const IProcessInfo& process) {
    const int index = process.GetDefaultIOConfigurationIndex();
    return index < 0 ? process : process.GetIOConfigurations().Get(index);
}

}
