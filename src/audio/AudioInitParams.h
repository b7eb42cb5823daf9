#pragma once

namespace Nexel::Audio::DSP {

/// How a filter is to be initialised.
struct CAudioInitParams {
    /// All inputs go back to their default values.
    bool resetState = false;
    /// The longest block that will follow, in frames.
    int maxBlockSize = 0;
    /// Vectors of increments that the plug-in prepares for each kind of input. The filter doesn't read it.
    int variationsCount = 1;
    /// Index in the list of the filter's process description; -1 for none of them.
    int ioConfigurationIndex = -1;
    /// Connected channels; negative for all of the configuration.
    int inputChannels = -1;
    int outputChannels = -1;
};

}
