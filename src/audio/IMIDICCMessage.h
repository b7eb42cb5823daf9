#pragma once

#include "core/IEventProvider.h"

namespace Nexel::Audio::Plugin {

/// The last control change that arrived.
class IConstMIDICCMessage {
public:
    /// 1 to 16; 0 before the first message.
    virtual int GetChannel() const = 0;
    virtual int GetNumber() const = 0;
    virtual int GetValue() const = 0;
    /// Fires when a message brings something new.
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
    /// Fires with every message, after the change event.
    virtual Core::IEventProvider& GetUpdateEvent() const = 0;
    virtual ~IConstMIDICCMessage() = default;
};

class IMIDICCMessage : public virtual IConstMIDICCMessage {
public:
    virtual void SetChannel(int channel) = 0;
    virtual void SetNumber(int number) = 0;
    virtual void SetValue(int value) = 0;
    /// Takes all three over. `force`: fires the change event even if they are the same as before.
    virtual void CopyFrom(const IConstMIDICCMessage& source, bool force) = 0;
};

}
