#pragma once

#include "core/IEventProvider.h"
#include "core/ListenerList.h"

namespace Nexel::Core {

/// The event of an object that belongs to one thread, with one argument for its listeners: `TArgEventProvider<int>`.
/// They run in the order of their registration; one that is still running is not entered again.
/// Copying an object doesn't copy its listeners.
template <class A>
class TArgEventProvider : public TIArgEventProvider<A> {
public:
    using typename TIArgEventProvider<A>::Listener;

    TArgEventProvider() = default;
    TArgEventProvider(const TArgEventProvider&) : TIArgNotify<A>(), TIArgEventProvider<A>() {}
    TArgEventProvider& operator=(const TArgEventProvider&) { return *this; }

    using TIArgEventProvider<A>::AddListener;
    void AddListener(Listener* command) override { m_listeners.Add(command); }

    void RemoveListener(Listener*& command, bool destroy) override {
        m_listeners.RemoveAll(command);
        if (!destroy)
            return;
        Listener* destroyed = command;
        command = nullptr;
        delete destroyed;
    }

    void RemoveListener(const Listener* command) override { m_listeners.RemoveAll(command); }

    void Notify(A argument) const override {
        m_listeners.Run(TListenerList<Listener>::ENested::LeavesOuterRuns, [&](Listener& listener) { listener.Execute(argument); });
    }

private:
    mutable TListenerList<Listener> m_listeners;
};

}
