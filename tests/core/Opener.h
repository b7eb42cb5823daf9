#pragma once

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "core/OpenWithApplication.h"

namespace Nexel::Tests {

/// Stands in for the programs that open files and addresses, and writes down their arguments.
class COpener {
public:
    COpener() {
        std::filesystem::create_directories(m_folder);
        System::SetOpenProgram(AddProgram("opener").c_str());
        // Nobody waits for them; this way they become the test's children, which it can wait for.
        prctl(PR_SET_CHILD_SUBREAPER, 1);
    }
    ~COpener() {
        prctl(PR_SET_CHILD_SUBREAPER, 0);
        System::SetOpenProgram(nullptr);
        std::filesystem::remove_all(m_folder);
    }

    /// Another such program, which runs the shell's commands `first` before. Answers its path.
    std::string AddProgram(const std::string& name, const std::string& first = "") const {
        const std::string path = m_folder + "/" + name;
        std::ofstream(path) << "#!/bin/sh\n" << first << "\nprintf '<%s>' \"$@\" >> '" << m_folder << "/seen'\n";
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
        return path;
    }

    /// "<first><second>": the arguments of what was started since the last call.
    std::string Take() const {
        while (wait(nullptr) > 0) {}
        std::stringstream text;
        text << std::ifstream(m_folder + "/seen").rdbuf();
        std::filesystem::remove(m_folder + "/seen");
        return text.str();
    }

    const std::string& GetFolder() const { return m_folder; }

private:
    const std::string m_folder = std::filesystem::temp_directory_path() / ("opener-" + std::to_string(getpid()));
};

}
