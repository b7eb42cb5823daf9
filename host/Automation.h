#pragma once

#include <vector>

#include "host/Instance.h"
#include "host/Options.h"

namespace Host {

/// Controls that move from one value to another; a switch or a list takes the nearest entry. Main thread only; throws Error.
class Automation {
public:
    Automation(const std::vector<AutomationOption>& options, Instance& instance);

    /// `share` of the way, from 0 to 1.
    void MoveTo(double share);

private:
    struct Move {
        const Instance::Control* control;
        double from;
        double to;
    };

    int32_t GetValue(const Move& move, double share) const;

    Instance& m_instance;
    std::vector<Move> m_moves;
};

}
