#include <gtest/gtest.h>

#include "core/MemMessageLog.h"
#include "platform/appkit/Driver.h"
#include "SkinEngine/SkinErrorReport.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::AppEngine {
namespace {

TEST(SkinErrorReport, ListsWhatIsWanted) {
    constexpr int kError = Core::IMessageLog::Error, kWarning = Core::IMessageLog::Warning, kInfo = Core::IMessageLog::Info;
    struct SCase {
        std::vector<int> messages;
        bool showWarnings, showInfo;
        const char* shown;
    };
    const SCase cases[] = {
        {{kError, kWarning, kInfo}, true, false, "There were errors while parsing the skin:\n- error: 0\n- warning: 1"},
        {{kInfo, kError, kWarning}, false, true, "There were errors while parsing the skin:\n- info: 0\n- error: 1"},
        {{kWarning, kInfo}, true, true, "There were warnings while parsing the skin:\n- warning: 0\n- info: 1"},
        {{kWarning, kInfo}, false, true, "Information logged during skin parsing:\n- 1\n- Skin parsing successful"},
        {{kWarning}, false, false, ""},
        {{}, true, false, ""},
    };
    for (const SCase& each : cases) {
        AppKit::Driver driver;
        driver.AnswerAlert("OK");
        CoreUtilities::CMemMessageLog log;
        for (std::size_t i = 0; i < each.messages.size(); ++i)
            log.Log(each.messages[i], std::to_string(i).c_str(), 0);
        ReportSkinMessages(log, nullptr, each.showWarnings, each.showInfo);
        const std::string shown = driver.GetShown().empty() ? "" : driver.GetShown().front();
        EXPECT_TRUE(*each.shown ? shown.find(each.shown) != std::string::npos : shown.empty()) << shown;
    }
}

TEST(SkinErrorReport, ListsAllMessagesWhole) {
    AppKit::Driver driver;
    driver.AnswerAlert("OK");
    CoreUtilities::CMemMessageLog log;
    std::string list;
    for (int i = 0; i < 40; ++i) {
        const std::string text = std::string(25 * i, 'x') + ": wrong";
        log.Log(Core::IMessageLog::Error, text.c_str(), 0);
        list += "\n- error: " + text;
    }
    ReportSkinMessages(log, nullptr, true, false);
    EXPECT_NE(driver.GetShown().at(0).find(list), std::string::npos);
}

}
}
