#pragma once

#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string>

/// A display without a screen, for as long as this lives.
class VirtualDisplay {
public:
    explicit VirtualDisplay(const char* screen = "800x600x24") {
        int channel[2];
        if (pipe(channel) != 0)
            return;
        m_server = fork();
        if (m_server == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            close(channel[0]);
            const std::string descriptor = std::to_string(channel[1]);
            freopen("/dev/null", "w", stderr);
            execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", screen, "-nolisten", "tcp", "-noreset", nullptr);
            _exit(1);
        }
        close(channel[1]);
        // To the end of the line: the server gives up when it can't write all of it.
        std::string line;
        pollfd answer{channel[0], POLLIN, 0};
        for (char character = 0; character != '\n' && poll(&answer, 1, 60000) == 1 && read(channel[0], &character, 1) == 1;)
            line += character;
        if (line.ends_with('\n'))
            m_name = ":" + std::to_string(std::atoi(line.c_str()));
        close(channel[0]);
    }
    ~VirtualDisplay() {
        if (m_server > 0) {
            kill(m_server, SIGTERM);
            waitpid(m_server, nullptr, 0);
        }
    }
    /// Empty when there is none.
    const std::string& GetName() const { return m_name; }

private:
    pid_t m_server = -1;
    std::string m_name;
};
