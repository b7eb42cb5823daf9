#pragma once

#include <optional>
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
    /// From now on the object counts as saved, but no state holds its value.
    template <class Object>
    static void Release(Object& object) {
        if (auto* value = dynamic_cast<CStateValue*>(&object))
            value->m_isHeld = false;
    }

protected:
    /// Whoever changes the value asks this first, once for each change.
    bool CanBeWritten() const {
        CChangeCause::BeginWrite(m_isHeld.has_value());
        if (CChangeCause::Get() != ECause::State || m_isHeld != true)
            return true;
        if (s_restored != this)
            return false;
        // What this change leads to is none of the state's.
        s_restored = nullptr;
        return true;
    }

private:
    /// By a state. Empty for what isn't saved.
    std::optional<bool> m_isHeld;
    /// The object that gets its value from a state just now.
    static inline thread_local const CStateValue* s_restored = nullptr;
};

}
