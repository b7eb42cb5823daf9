#include <atomic>
#include <csignal>
#include <iostream>
#include <unistd.h>

#include "host/Describe.h"
#include "host/Error.h"
#include "host/Options.h"
#include "host/Player.h"
#include "host/Results.h"
#include "host/ShowEditor.h"

namespace {

std::atomic<bool> g_stop{false};

/// One that no result goes into.
std::ostream& ChooseReportStream(const Host::Options& options) {
    static std::ostream nowhere(nullptr);
    if (!Host::IsResult(options, "/dev/stdout"))
        return std::cout;
    return Host::IsResult(options, "/dev/stderr") ? nowhere : std::cerr;
}

}

int main(int argc, char** argv) {
    std::signal(SIGINT, [](int) { g_stop = true; });
    std::signal(SIGTERM, [](int) { g_stop = true; });
    // A pipe that nobody reads is a failure like any other, after which no unfinished file is left.
    std::signal(SIGPIPE, [](int) {});
    try {
        const Host::Options options = Host::ParseOptions({argv + 1, argv + argc});
        if (options.showHelp)
            std::cout << Host::kUsage;
        else if (options.showFile)
            Host::ShowFile(options, std::cout);
        else if (options.listControls)
            Host::List(options, std::cout);
        else if (!options.HasFiles())
            Host::ShowEditor(options, g_stop);
        else
            Host::Play(options, ChooseReportStream(options), isatty(STDERR_FILENO) ? &std::cerr : nullptr, g_stop);
        if (!std::cout.flush())
            throw Host::Error("the standard output can't be written");
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "pluginhost: " << error.what() << "\n";
        return 1;
    }
}
