#pragma once

#include "plugin/Forward.h"

namespace Nexel::Core {
class CEventProvider;
}

namespace Nexel::Audio::Plugin {

/// How MIDI and host automation are bound to an instance's parameters. Setting i belongs to parameter i; the lists never
/// change their length. Any thread may change a setting, whose own event tells of it.
class IMIDIController {
public:
    virtual Containers::IVector<IMIDICCSetting>& GetInputSettings() = 0;
    virtual const Containers::IVector<IMIDICCSetting>& GetInputSettings() const = 0;
    virtual Containers::IVector<IMIDICCSetting>& GetOutputSettings() = 0;
    virtual const Containers::IVector<IMIDICCSetting>& GetOutputSettings() const = 0;
    /// What the user moved last: the source for learning a binding.
    virtual CMIDICCMessage& GetLastCCMessage() = 0;
    virtual ~IMIDIController() = default;
    /// For users of the controller; nothing here fires it.
    virtual Core::CEventProvider& GetEventProvider() = 0;
};

}
