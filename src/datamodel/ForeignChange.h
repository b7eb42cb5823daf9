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

/// While one lives, changes are the user's, although a foreign one may have led to them: it has cut an edit short.
class CUsersChange {
public:
    CUsersChange() : m_foreignDepth(std::exchange(CForeignChange::s_depth, 0)) {}
    ~CUsersChange() { CForeignChange::s_depth = m_foreignDepth; }
    CUsersChange(const CUsersChange&) = delete;
    CUsersChange& operator=(const CUsersChange&) = delete;

private:
    const int m_foreignDepth;
};

}
