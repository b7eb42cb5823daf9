#pragma once

namespace Nexel::DataModel {

/// While one lives, what changes on this thread follows something else: the host, MIDI, another thread, or a state that is being
/// restored. Neither that nor what it leads to is an edit of the user's.
class CForeignChange {
public:
    CForeignChange() { ++s_depth; }
    ~CForeignChange() { --s_depth; }
    CForeignChange(const CForeignChange&) = delete;
    CForeignChange& operator=(const CForeignChange&) = delete;

    static bool IsGoingOn() { return s_depth > 0; }

private:
    static inline thread_local int s_depth = 0;
};

}
