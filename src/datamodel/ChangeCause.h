#pragma once

#include <utility>

#include "core/ICommand.h"

namespace Nexel::DataModel {

/// Who is behind a change.
enum class ECause {
    /// Whoever has called: within a gesture, that is the user.
    Caller,
    /// The user, although something else has asked for it.
    User,
    /// The user, by what he has done before: a glide that goes on, or what a model file has put off.
    Later,
    /// A timer of a skin. While the user holds a control, it may hand on what he moves; otherwise it is no edit of his.
    Timer,
    /// The host, MIDI or another thread.
    Foreign,
    /// The host, while no skin was there to follow. The skin catches up with that, and leaves the plug-in's own values alone.
    Missed,
    /// A state that is being restored. Besides those, whatever the state holds stays as it is, too (datamodel/StateValue.h).
    State,
};

/// While one lives, it is the cause of all changes on its thread, and of what they lead to. Whoever puts a part of that off takes the
/// cause along. Nothing that a restored state leads to can have another cause.
class CChangeCause {
public:
    explicit CChangeCause(ECause cause) : m_outer(std::exchange(s_cause, IsCatchingUp() && cause < s_cause ? s_cause : cause)) {}
    ~CChangeCause() { s_cause = m_outer; }
    CChangeCause(const CChangeCause&) = delete;
    CChangeCause& operator=(const CChangeCause&) = delete;

    static ECause Get() { return s_cause; }
    /// Whether the plug-in's own values must not be written, and everything that follows a change has to do so at once.
    static bool IsCatchingUp() { return s_cause >= ECause::Missed; }

    /// A gesture of the user's begins on this thread. The command runs once, before he changes anything in it.
    static void BeginGesture(Core::ICommand& beforeEdit) { s_beforeEdit = &beforeEdit; }
    /// Others on this thread go on.
    static void EndGesture(const Core::ICommand& beforeEdit) {
        if (s_beforeEdit == &beforeEdit)
            s_beforeEdit = nullptr;
    }

    /// Comes before each write of a value, and before anything else that the user may change.
    static void BeginWrite(bool isSaved = true) {
        s_savedWrites += isSaved;
        if (Core::ICommand* command = s_cause <= ECause::User ? std::exchange(s_beforeEdit, nullptr) : nullptr)
            command->Execute();
    }
    /// How many writes of something saved have begun on this thread.
    static unsigned GetSavedWrites() { return s_savedWrites; }

private:
    const ECause m_outer;
    static inline thread_local ECause s_cause = ECause::Caller;
    static inline thread_local unsigned s_savedWrites = 0;
    static inline thread_local Core::ICommand* s_beforeEdit = nullptr;
};

}
