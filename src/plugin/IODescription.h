#pragma once

#include "audio/Forward.h"
#include "core/SimpleVector.h"

namespace Nexel::Audio::Plugin {

/// A side without channels takes the other side's count; without any, both become 2.
void ResolveChannelCounts(int& inputs, int& outputs);
void GetDefaultChannelCounts(const DSP::IIOConfiguration& configuration, int& inputs, int& outputs);

/// The channels of the main buses, resolved as above: what a host means when it speaks of a layout.
void GetMainChannelCounts(const DSP::IIOConfiguration& configuration, int& inputs, int& outputs);

/// One configuration for each layout of main channels that hosts know, the one with most buses; sorted by channels.
/// The indices are those of `DSP::GetIOConfiguration`.
Core::TSimpleVector<int> ListDistinctIOConfigurations(const DSP::IProcessInfo& process);

/// A process that has inputs has an output bus, too.
void GetMaxBusCounts(const DSP::IProcessInfo& process, int& inputBuses, int& outputBuses);

bool HasSideChainInput(const DSP::IIOConfiguration& configuration);
bool SupportsSideChain(const DSP::IProcessInfo& process);

}
