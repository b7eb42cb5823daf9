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

/// Ends the wait for a pipe too, and a second later one that has only begun since.
void StopOnSignals() {
    struct sigaction action {};
    action.sa_handler = [](int) {
        g_stop = true;
        alarm(1);
    };
    for (int signal : {SIGINT, SIGTERM, SIGALRM})
        sigaction(signal, &action, nullptr);
    // The terminal has closed; `nohup` has this ignored.
    struct sigaction before {};
    if (sigaction(SIGHUP, nullptr, &before) == 0 && before.sa_handler != SIG_IGN)
        sigaction(SIGHUP, &action, nullptr);
}

/// One that no result goes into.
std::ostream& ChooseReportStream(const Host::Options& options) {
    static std::ostream nowhere(nullptr);
    if (!Host::IsResult(options, "/dev/stdout"))
        return std::cout;
    return Host::IsResult(options, "/dev/stderr") ? nowhere : std::cerr;
}

}

int main(int argc, char** argv) {
    StopOnSignals();
    // A pipe that nobody reads and a file that may grow no more are failures like any other, after which no unfinished file is left.
    for (int signal : {SIGPIPE, SIGXFSZ})
        std::signal(signal, [](int) {});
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
