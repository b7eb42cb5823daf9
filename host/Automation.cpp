#include "host/Automation.h"

#include "host/Format.h"

namespace Host {

Automation::Automation(const std::vector<AutomationOption>& options, Instance& instance) : m_instance(instance) {
    for (const AutomationOption& option : options) {
        m_moves.push_back({&instance.FindControl(option.name), option.from, option.to});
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
    return m_instance.ParseValue(*move.control, Format("%.9g", move.from + (move.to - move.from) * share));
}

}
