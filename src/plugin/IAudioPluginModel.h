#pragma once

#include "core/Enable.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// Computed objects that a plug-in brings along in model files. They live on the model thread, which all plug-ins of the
/// process share: the skin models are used there only, and the events fire there. Everything else may be called on
/// any thread, also on that one, and waits until the model thread has done it.
class IAudioPluginModel : public virtual Core::IEnable {
public:
    // Null when there is no such model.

    /// The instance's own model, which is saved with its state and which the switch turns on and off.
    virtual AppEngine::ISkinModel* GetPluginModel() const = 0;
    /// Shared by all instances of the plug-in.
    virtual AppEngine::ISkinModel* GetSharedModel() const = 0;
    /// Shared as well, with values that outlive the process.
    virtual AppEngine::ISkinModel* GetGlobalModel() const = 0;

    /// Fires when something has changed that is saved with the state.
    virtual Core::IEventProvider& GetStateChangeEvent() const = 0;
    /// Fires when such a change came from the user and is worth a step back.
    virtual Core::IEventProvider& GetModificationEvent() const = 0;
};

}
