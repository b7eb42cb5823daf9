#pragma once

#include "core/ICommand.h"

namespace Nexel::Core {

class INotify {
public:
    virtual ~INotify() = default;
    virtual void Notify() const = 0;
};

/// An event that others can listen to. Listener commands are never owned by the event, and listening changes nothing
/// for the object that hands the event out, so getters of events are const and return a modifiable reference.
class IEventProvider : public virtual INotify {
public:
    static constexpr const char* kTypeName = "IEventProvider";
    static constexpr const char* kTypeId = "{BC06277B-720E-490E-A863-C52138618F0B}";

    /// A command may be added more than once and then runs as often.
    virtual void AddListener(ICommand* command) = 0;
    void AddListener(ICommand& command) { AddListener(&command); }

    /// Removes the first registration of the command. With `destroy` the command is deleted as well (also when it
    /// was not registered), its other registrations go with it, and the caller's pointer becomes null.
    virtual void RemoveListener(ICommand*& command, bool destroy) = 0;

    /// Removes every registration of the command, which stays alive.
    virtual void RemoveListener(const ICommand* command) = 0;
};

template <class A>
class TIArgNotify {
public:
    virtual ~TIArgNotify() = default;
    virtual void Notify(A argument) const = 0;
};

/// An event that passes one argument to its listeners.
template <class A>
class TIArgEventProvider : public virtual TIArgNotify<A> {
public:
    using Listener = TIArgCommand<A>;

    virtual void AddListener(Listener* command) = 0;
    void AddListener(Listener& command) { AddListener(&command); }

    /// Removes every registration of the command; with `destroy` deletes it and makes the caller's pointer null.
    virtual void RemoveListener(Listener*& command, bool destroy) = 0;
    virtual void RemoveListener(const Listener* command) = 0;
};

class IValueChangedEventProvider {
public:
    static constexpr const char* kTypeName = "IValueChangedEventProvider";
    static constexpr const char* kTypeId = "{DC3A7CEB-F679-4717-9E05-43AA308C0208}";

    virtual ~IValueChangedEventProvider() = default;

    /// The same event for the object's whole life.
    virtual IEventProvider& GetValueChangedEvent() const = 0;
};

}
