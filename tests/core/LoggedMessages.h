#pragma once

#include <string>

#include "core/MemMessageLog.h"

namespace Nexel::Tests {

/// All messages since the last call, each with its end of line.
inline std::string TakeMessages(CoreUtilities::CMemMessageLog& log) {
    std::string messages;
    for (int index = 0; index < log.GetEntryCount(); ++index)
        messages += log.GetEntry(index).text.GetString() + std::string("\n");
    log.Clear();
    return messages;
}

}
