#pragma once

#include "core/IDisconnect.h"

namespace Nexel::DataModel {

/// A connection between model objects. Whoever keeps it pauses it while the model is switched off, and disconnects it
/// before the objects go away.
class IDisconnectAndPause : public virtual Core::IDisconnect {
public:
    /// A paused connection ignores its sources. Resuming brings it up to date.
    virtual void Pause(bool paused) = 0;
    /// Comes when all the others have resumed, too.
    virtual void Settle() {}
};

}
