#include "core/OpenWithApplication.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace Nexel::System {
namespace {

TEST(OpenWithApplication, HandsTextsOverAsTheyAre) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("open-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    const std::string program = folder / "program";
    const std::string seen = folder / "seen";
    std::ofstream(program) << "#!/bin/sh\nprintf '<%s>' \"$@\" > '" << seen << "'\n[ \"$1\" != fail ]\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    SetOpenProgram(program.c_str());

    const auto getSeen = [&] {
        std::stringstream text;
        text << std::ifstream(seen).rdbuf();
        return text.str();
    };
    const struct {
        const char* target;
        const char* application;
        const char* arguments;
    } cases[] = {
        {"http://a.b/?c=1&d=\"$(touch x)\"", nullptr, "<http://a.b/?c=1&d=\"$(touch x)\">"},
        {"-a Terminal", "", "<./-a Terminal>"},
        {"/a b", "Finder", "<-R></a b>"},
        {"", "Finder", "<-a><Finder>"},
        {"/a", "Text Edit", "<-a><Text Edit></a>"},
    };
    for (const auto& entry : cases) {
        EXPECT_TRUE(OpenWithApplication(entry.target, entry.application));
        EXPECT_EQ(getSeen(), entry.arguments);
    }
    EXPECT_FALSE(OpenWithApplication("fail"));
    std::filesystem::remove(seen);
    for (const char* address : {"x-terminal://run?touch", "ssh:host", "JavaScript:x"}) {
        EXPECT_TRUE(IsAddress(address));
        EXPECT_FALSE(OpenWithApplication(address)) << address;
        EXPECT_FALSE(OpenWithApplication(address, "Finder")) << address;
    }
    EXPECT_FALSE(std::filesystem::exists(seen));
    for (const char* address : {"HTTPS://a.b", "mailto:a@b.c", "file:///a"})
        EXPECT_TRUE(OpenWithApplication(address)) << address;
    for (const char* path : {"", "/a:b", "c:/a", "a b:c", "./http:"})
        EXPECT_FALSE(IsAddress(path)) << path;
    SetOpenProgram((folder / "none").c_str());
    EXPECT_FALSE(OpenWithApplication("/a"));
    SetOpenProgram(nullptr);
    std::filesystem::remove_all(folder);
}

}
}
