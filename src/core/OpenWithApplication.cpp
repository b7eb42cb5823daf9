#include "core/OpenWithApplication.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstring>
#include <string>
#include <vector>

#include <spawn.h>
#include <strings.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Nexel::System {
namespace {

std::string& GetProgramSetting() {
    static std::string program;
    return program;
}

constexpr const char* kBrowserSchemes[] = {"http", "https", "ftp", "file", "mailto"};

/// 0 for a path. A single letter before the colon is a drive.
std::size_t GetSchemeLength(const char* text) {
    std::size_t length = 0;
    while (text && (std::isalpha(static_cast<unsigned char>(text[length])) ||
                    (length > 0 && text[length] && std::strchr("0123456789+-.", text[length]))))
        ++length;
    return length > 1 && text[length] == ':' ? length : 0;
}

/// False when there is no such program, or it fails.
bool Run(std::vector<std::string> arguments) {
    std::vector<char*> pointers;
    for (std::string& argument : arguments)
        pointers.push_back(argument.data());
    pointers.push_back(nullptr);

    // What is opened may run for long. It must not hold the files and devices of this process.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    pid_t process = 0;
    const int error = posix_spawnp(&process, pointers[0], &actions, nullptr, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0)
        return false;

    int status = 0;
    while (waitpid(process, &status, 0) < 0)
        // The host may collect the ends of all its processes itself.
        if (errno != EINTR)
            return errno == ECHILD;
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}

bool IsAddress(const char* text) {
    return GetSchemeLength(text) > 0;
}

bool OpenWithApplication(const char* target, const char* application) {
    const std::string& setting = GetProgramSetting();
    std::string path = target ? target : "";
    // Others may start any program, with whatever the address says.
    const std::string scheme = path.substr(0, GetSchemeLength(path.c_str()));
    const auto isScheme = [&scheme](const char* known) { return strcasecmp(scheme.c_str(), known) == 0; };
    if (!scheme.empty() && std::none_of(std::begin(kBrowserSchemes), std::end(kBrowserSchemes), isScheme))
        return false;
    // Otherwise it would be taken for an option.
    if (path.starts_with('-'))
        path.insert(0, "./");

    std::vector<std::string> arguments{setting.empty() ? "open" : setting};
    const std::string name = application ? application : "";
    if (name == "Finder" && !path.empty()) {
        arguments.push_back("-R");
    } else if (!name.empty()) {
        arguments.insert(arguments.end(), {"-a", name});
    }
    if (!path.empty())
        arguments.push_back(path);
    if (Run(arguments))
        return true;
    return setting.empty() && name.empty() && !path.empty() && Run({"xdg-open", path});
}

void SetOpenProgram(const char* program) {
    GetProgramSetting() = program ? program : "";
}

}
