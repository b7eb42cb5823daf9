#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "core/SystemFolders.h"

namespace Nexel::Tests {

/// The text that a function gave away.
inline std::string Take(char* text) {
    const std::string result = text ? text : "(null)";
    delete[] text;
    return result;
}

/// An empty home folder in the place of the user's while it lives.
class CUserHome {
public:
    CUserHome() {
        std::string pattern = (std::filesystem::temp_directory_path() / "home-XXXXXX").string();
        path = mkdtemp(pattern.data());
        System::SetHomeFolder(path.c_str());
    }
    ~CUserHome() {
        System::SetHomeFolder(nullptr);
        std::filesystem::remove_all(path);
    }
    CUserHome(const CUserHome&) = delete;
    CUserHome& operator=(const CUserHome&) = delete;

    std::string operator/(const std::string& name) const { return path + "/" + name; }

    /// With the folders that it lies in.
    void Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(*this / name).parent_path());
        std::ofstream(*this / name) << text;
    }
    std::string Read(const std::string& name) const {
        std::ifstream file(*this / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::string path;
};

}
