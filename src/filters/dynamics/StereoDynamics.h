#pragma once

#include "filters/dynamics/DynamicsFilter.h"

namespace PluginsFilters {

/// The stereo processor, which also works on mid and side.
class CStereoDynamics : public TDynamicsFilter<2> {
public:
    CStereoDynamics() = default;

    Nexel::Audio::DSP::IFilter* Clone() const override { return new CStereoDynamics(*this); }
};

/// The processor as the stereo product creates it.
class CMSLRDynamics : public CStereoDynamics {};

}
