#pragma once

#include <gtest/gtest.h>

#include <string>

#include "core/MemMessageLog.h"
#include "script/ASEngine.h"
#include "tests/core/LoggedMessages.h"

namespace Nexel::AngelScriptEngine {

using Tests::TakeMessages;

class CScriptTest : public testing::Test {
protected:
    CScriptTest() { EXPECT_TRUE(engine.Initialize()); }

    /// What the script prints and what is reported about it.
    std::string Run(const std::string& text) {
        engine.Execute(text.c_str());
        return TakeMessages(log);
    }

    CoreUtilities::CMemMessageLog log;
    CASEngine engine{&log};
};

}
