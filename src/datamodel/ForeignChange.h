#pragma once

#include <utility>

namespace Nexel::DataModel {

/// While one lives, what changes on this thread follows something else: the host, MIDI, another thread, or a state that is being
/// restored. Neither that nor what it leads to is an edit of the user's.
class CForeignChange {
public:
    /// False: it is none after all.
    explicit CForeignChange(bool isForeign = true) : m_isForeign(isForeign) { s_depth += isForeign; }
    ~CForeignChange() { s_depth -= m_isForeign; }
    CForeignChange(const CForeignChange&) = delete;
    CForeignChange& operator=(const CForeignChange&) = delete;

    static bool IsGoingOn() { return s_depth > 0; }

private:
    friend class CUsersChange;

    const bool m_isForeign;
    static inline thread_local int s_depth = 0;
};

/// While one lives, changes are the user's, although something else brings them: a foreign change that has cut an edit short, or the
/// timer of a glide.
class CUsersChange {
public:
    /// False: it is none after all.
    explicit CUsersChange(bool isUsers = true)
        : m_isUsers(isUsers), m_foreignDepth(isUsers ? std::exchange(CForeignChange::s_depth, 0) : CForeignChange::s_depth) {
        s_depth += isUsers;
        s_count += isUsers;
    }
    ~CUsersChange() {
        s_depth -= m_isUsers;
        CForeignChange::s_depth = m_foreignDepth;
    }
    CUsersChange(const CUsersChange&) = delete;
    CUsersChange& operator=(const CUsersChange&) = delete;

    static bool IsGoingOn() { return s_depth > 0; }
    /// How many there have been, for whoever wants to know whether there was one meanwhile.
    static unsigned GetCount() { return s_count; }

private:
    const bool m_isUsers;
    const int m_foreignDepth;
    static inline thread_local int s_depth = 0;
    static inline thread_local unsigned s_count = 0;
};

}
