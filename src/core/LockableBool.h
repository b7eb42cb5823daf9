#pragma once

#include "core/CriticalSection.h"

namespace Nexel::System {

/// A flag that carries its own lock: hold the lock to read or change the value, and for as long as what was read
/// has to stay true.
class CLockableBool : public CCriticalSection {
public:
    explicit CLockableBool(bool initial) : value(initial) {}

    bool value;
};

}
