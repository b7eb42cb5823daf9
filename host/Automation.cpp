#include "host/Automation.h"

#include <algorithm>
#include <cmath>

#include "host/Error.h"
#include "host/Format.h"

namespace Host {

Automation::Automation(const std::vector<AutomationOption>& options, Instance& instance) : m_instance(instance) {
    for (const AutomationOption& option : options) {
        const Instance::Control& control = instance.FindControl(option.name);
        if (std::ranges::count(m_moves, &control, &Move::control) > 0)
            throw Error("\"" + control.name + "\" is automated twice");
        m_moves.push_back({&control, option.from, option.to});
        // Values between the two lie inside the range when these do.
        for (double end : {0.0, 1.0})
            GetValue(m_moves.back(), end);
    }
}

void Automation::MoveTo(double share) {
    for (const Move& move : m_moves)
        m_instance.ChangeControl(move.control->number, GetValue(move, share));
}

int32_t Automation::GetValue(const Move& move, double share) const {
    double number = std::lerp(move.from, move.to, share);
    if (!move.control->isRealValued)
        number = std::floor(number + 0.5);
    return m_instance.ParseValue(*move.control, Format("%.9g", number));
}

}
