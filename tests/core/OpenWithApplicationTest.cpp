#include "core/OpenWithApplication.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <csignal>

#include "tests/core/Opener.h"

namespace Nexel::System {
namespace {

TEST(OpenWithApplication, HandsTextsOverAsTheyAre) {
    const Tests::COpener opener;
    const struct {
        const char* target;
        const char* application;
        const char* arguments;
    } cases[] = {
        {"http://a.b/?c=1&d=\"$(touch x)\"", nullptr, "<http://a.b/?c=1&d=\"$(touch x)\">"},
        {"x-program://run", nullptr, "<x-program://run>"},
        {"-a Terminal", "", "<./-a Terminal>"},
        {"\"/a b\"", "\"Text Edit\"", "<Text Edit></a b>"},
        {"", "editor", "<editor>"},
        {"/a b/c", "Finder", "</a b>"},
        {"/a/b.app/", "Finder", "</a>"},
    };
    for (const auto& entry : cases) {
        EXPECT_TRUE(OpenWithApplication(entry.target, entry.application));
        EXPECT_EQ(opener.Take(), entry.arguments);
    }
    EXPECT_FALSE(OpenWithApplication("", ""));
}

TEST(OpenWithApplication, StartsTheApplicationOrTheDesktopsOpener) {
    const Tests::COpener opener;
    SetOpenProgram(nullptr);
    const std::string paths = std::getenv("PATH");
    setenv("PATH", opener.GetFolder().c_str(), 1);
    // Some hosts have the system collect their processes.
    for (const auto handler : {SIG_IGN, SIG_DFL}) {
        std::signal(SIGCHLD, handler);
        EXPECT_FALSE(OpenWithApplication("/a"));
        EXPECT_FALSE(OpenWithApplication("/a", "none"));
        EXPECT_TRUE(OpenWithApplication("/a", "opener"));
        EXPECT_EQ(opener.Take(), "</a>");
    }
    for (const std::string name : {"open", "xdg-open"}) {
        opener.AddProgram(name, "set " + name + " \"$@\"");
        EXPECT_TRUE(OpenWithApplication("/a"));
        EXPECT_EQ(opener.Take(), "<" + name + "></a>");
    }
    setenv("PATH", paths.c_str(), 1);
}

TEST(OpenWithApplication, NeitherWaitsNorKeepsAChild) {
    const Tests::COpener opener;
    prctl(PR_SET_CHILD_SUBREAPER, 0);
    const std::string closed = opener.GetFolder() + "/closed";
    ASSERT_EQ(mkfifo(closed.c_str(), 0600), 0);
    SetOpenProgram(opener.AddProgram("viewer", "read line < \"$1\"; exit").c_str());
    ASSERT_TRUE(OpenWithApplication(closed.c_str()));
    EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1);
    std::ofstream(closed) << "\n";
}

TEST(OpenWithApplication, TellsAddressesFromPaths) {
    for (const char* address : {"x-terminal://run", "HTTPS://a.b", "mailto:a@b.c"})
        EXPECT_TRUE(IsAddress(address)) << address;
    for (const char* path : {"", "/a:b", "c:/a", "a b:c", "./http:"})
        EXPECT_FALSE(IsAddress(path)) << path;
}

}
}
