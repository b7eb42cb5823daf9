#pragma once

#include <gtest/gtest.h>

#include <string>

#include "core/Clock.h"
#include "core/MemMessageLog.h"
#include "script/ASEngine.h"
#include "tests/core/LoggedMessages.h"

namespace Nexel::AngelScriptEngine {

using Tests::TakeMessages;

/// The same time passes whenever somebody looks at it, however busy the machine is.
class CSteppingClock : public System::IClock {
public:
    explicit CSteppingClock(std::uint64_t nanoseconds) : m_step(nanoseconds) { System::SetClock(this); }
    ~CSteppingClock() override { System::SetClock(nullptr); }
    std::uint64_t GetTicks() override { return m_ticks += m_step; }
    void Wait(System::CWaitableEvent&, std::int64_t) override {}

private:
    std::uint64_t m_step;
    std::uint64_t m_ticks = 0;
};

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
