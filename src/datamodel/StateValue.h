#pragma once

#include <utility>

#include "datamodel/ChangeCause.h"

namespace Nexel::DataModel {

/// A part of every object whose value can belong to a saved state. While a state is restored, and the model wakes up that has got it,
/// a value that the state holds can't be written by anything else: links, scripts and glides follow the state, but don't change it.
class CStateValue {
public:
    /// `write()` gives the object its value from a state, which holds it from now on.
    template <class Object, class Write>
    static void Restore(Object& object, Write write) {
        auto* const value = dynamic_cast<CStateValue*>(&object);
        if (value)
            value->m_isHeld = true;
        const CStateValue* const outer = std::exchange(s_restored, value);
        write();
        s_restored = outer;
    }
    /// The state has nothing for the object.
    template <class Object>
    static void Release(Object& object) {
        if (auto* value = dynamic_cast<CStateValue*>(&object))
            value->m_isHeld = false;
    }

protected:
    /// Whoever changes the value asks this first, once for each change.
    bool CanBeWritten() const {
        CChangeCause::BeginWrite();
        if (CChangeCause::Get() <= ECause::Later)
            m_gesture = CChangeCause::GetGesture();
        if (CChangeCause::Get() != ECause::State || !m_isHeld)
            return true;
        if (s_restored != this)
            return false;
        // What this change leads to is none of the state's.
        s_restored = nullptr;
        return true;
    }

    /// For those whose value timers may hand on.
    void OnRead() const {
        if (m_gesture == CChangeCause::GetGesture())
            CChangeCause::HandOn();
    }

private:
    bool m_isHeld = false;
    /// In which the user has written it last.
    mutable unsigned m_gesture = 0;
    /// The object that gets its value from a state just now.
    static inline thread_local const CStateValue* s_restored = nullptr;
};

}
