#pragma once

#include <set>

#include "core/CharString.h"
#include "core/MemMessageLog.h"

namespace Nexel::AppEngine {

/// Tells the user what is wrong in the items of one skin's collections. There is one box for all that a change of a count has built,
/// and no message is shown twice, however often an item comes again.
class CItemErrors {
public:
    Core::IMessageLog& GetLog() { return m_log; }

    // Around each change. The end of the outermost one returns when the user has closed the box.
    void BeginChange() { ++m_changes; }
    void EndChange();

private:
    CoreUtilities::CMemMessageLog m_log;
    std::set<Core::CCharString> m_shown;
    int m_changes = 0;
};

}
