#include "core/OpenWithApplication.h"

#include <cctype>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <vector>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Nexel::System {
namespace {

std::string& GetProgramSetting() {
    static std::string program;
    return program;
}

/// Starts a program from a process that ends at once. So it is no child of the host's, and nobody here has to collect its end, which
/// may come long after this module was unloaded. A byte is written to `started` when it runs.
void SpawnOrphan(char* const* arguments, const posix_spawn_file_actions_t& actions, const posix_spawnattr_t& attributes, int started) {
    // The process shares the host's memory, where a copy would hold up the audio thread. None of the host's handlers may run in it.
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    const pid_t between = vfork();
    if (between == 0)
        _exit(posix_spawnp(nullptr, arguments[0], &actions, &attributes, arguments, environ) != 0 || write(started, "", 1) != 1);
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    // Its status can't be relied on: the host may collect the ends of all its processes itself.
    while (between > 0 && waitpid(between, nullptr, 0) < 0 && errno == EINTR) {}
}

/// False when the program can't be started.
bool Start(std::vector<std::string> arguments) {
    std::vector<char*> pointers;
    for (std::string& argument : arguments)
        pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    int started[2];
    if (pipe2(started, O_CLOEXEC | O_NONBLOCK) != 0)
        return false;

    // What is opened may run for long. It must neither hold the host's files and devices, nor end with the host's terminal.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO})
        posix_spawn_file_actions_addopen(&actions, stream, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);

    SpawnOrphan(pointers.data(), actions, attributes, started[1]);
    char byte;
    const bool runs = read(started[0], &byte, 1) == 1;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    close(started[0]);
    close(started[1]);
    return runs;
}

/// What a file browser shows for a file, or for none.
std::string GetFolderToShow(std::string path) {
    if (path.empty()) {
        const char* const home = std::getenv("HOME");
        return home && *home ? home : "/";
    }
    while (path.size() > 1 && path.ends_with('/'))
        path.pop_back();
    const std::string folder = std::filesystem::path(path).parent_path();
    return folder.empty() ? "." : folder;
}

}

bool IsAddress(const char* text) {
    std::size_t length = 0;
    while (text && (std::isalpha(static_cast<unsigned char>(text[length])) ||
                    (length > 0 && text[length] && std::strchr("0123456789+-.", text[length]))))
        ++length;
    // A single letter before the colon is a drive.
    return length > 1 && text[length] == ':';
}

std::string Unquote(const char* text) {
    std::string result = text ? text : "";
    if (result.starts_with('"'))
        std::erase(result, '"');
    return result;
}

bool OpenWithApplication(const char* target, const char* application) {
    std::string path = Unquote(target);
    std::string program = Unquote(application);
    if (program == "Finder") {
        program.clear();
        path = GetFolderToShow(path);
    }
    // Otherwise it would be taken for an option.
    if (path.starts_with('-'))
        path.insert(0, "./");
    if (path.empty() && program.empty())
        return false;

    const std::string& setting = GetProgramSetting();
    if (setting.empty() && program.empty())
        return Start({"xdg-open", path}) || Start({"open", path});
    std::vector<std::string> arguments{setting, program, path};
    std::erase(arguments, "");
    return Start(arguments);
}

void SetOpenProgram(const char* program) {
    GetProgramSetting() = program ? program : "";
}

}
