#pragma once

#include "filters/dynamics/DynamicsFilter.h"

namespace PluginsFilters {

/// The mono processor: one channel of the stereo one, without everything that concerns two.
class CDynamics : public TDynamicsFilter<1> {
public:
    CDynamics() = default;

    Nexel::Audio::DSP::IFilter* Clone() const override { return new CDynamics(*this); }
};

}
