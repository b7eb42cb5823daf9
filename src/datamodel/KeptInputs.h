#pragma once

#include "datamodel/ForeignChange.h"

namespace Nexel::DataModel {

/// While one lives, what this thread writes to timer proxies doesn't reach their sources. These have just been restored: the links and
/// scripts of a skin may follow them, but not change them. The user may, who has been asked meanwhile.
class CKeptInputs {
public:
    CKeptInputs() { ++s_depth; }
    ~CKeptInputs() { --s_depth; }
    CKeptInputs(const CKeptInputs&) = delete;
    CKeptInputs& operator=(const CKeptInputs&) = delete;

    static bool AreKept() { return s_depth > 0 && !CUsersChange::IsGoingOn(); }

private:
    static inline thread_local int s_depth = 0;
};

}
