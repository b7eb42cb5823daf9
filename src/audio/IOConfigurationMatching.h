#pragma once

#include "audio/Forward.h"

/// Questions about a process description and its configurations. A configuration is named by its index in the list of
/// the description; -1 stands for the process's own one. A side that has channels and lists no bus counts as having
/// one bus over all of them.
namespace Nexel::Audio::DSP {

/// The configuration nearest to the wanted channels and, among those equally near, to the wanted buses. One that lacks
/// buses never beats one that has enough. Negative channel counts ask for those of the own configuration.
int FindBestIOConfiguration(const IProcessInfo& process, int inputs, int outputs, int inputBuses, int outputBuses);
/// Lowers the connected channels to what the nearest configuration has.
void NarrowToBestIOConfiguration(const IProcessInfo& process, CAudioInitParams& params);

int GetInputBusesCount(const IIOConfiguration& configuration);
int GetOutputBusesCount(const IIOConfiguration& configuration);
/// 0 for a bus that doesn't exist.
int GetInputBusChannelsCount(const IIOConfiguration& configuration, int bus);
int GetOutputBusChannelsCount(const IIOConfiguration& configuration, int bus);
/// Null for a bus that is not listed.
const IBusInfo* GetInputBus(const IIOConfiguration& configuration, int bus);
const IBusInfo* GetOutputBus(const IIOConfiguration& configuration, int bus);

// The most that the own configuration or any in the list has.
int GetMaxInputBusChannelsCount(const IProcessInfo& process, int bus);
int GetMaxOutputBusChannelsCount(const IProcessInfo& process, int bus);
/// Only listed buses count here.
int GetMaxInputBusesCount(const IProcessInfo& process);
int GetMaxOutputBusesCount(const IProcessInfo& process);

// These let a process without a list look as if it listed its own configuration.
int GetIOConfigurationsCount(const IProcessInfo& process);
const IIOConfiguration& GetIOConfiguration(const IProcessInfo& process, int index);
/// What `CAudioInitParams::ioConfigurationIndex` wants for an index of `GetIOConfiguration`.
int ToIOConfigurationIndex(const IProcessInfo& process, int index);
const IIOConfiguration& GetDefaultIOConfiguration(const IProcessInfo& process);

}
