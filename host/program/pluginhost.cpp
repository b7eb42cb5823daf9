#include <atomic>
#include <csignal>
#include <iostream>
#include <unistd.h>

#include "host/Describe.h"
#include "host/Options.h"
#include "host/Player.h"
#include "host/ShowEditor.h"

namespace {

std::atomic<bool> g_stop{false};

}

int main(int argc, char** argv) {
    std::signal(SIGINT, [](int) { g_stop = true; });
    std::signal(SIGTERM, [](int) { g_stop = true; });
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
            Host::Play(options, std::cout, isatty(STDERR_FILENO) ? &std::cerr : nullptr, g_stop);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "pluginhost: " << error.what() << "\n";
        return 1;
    }
}
