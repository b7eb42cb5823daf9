#pragma once

#include <cstdlib>
#include <filesystem>

/// A folder of its own for one test.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "pluginhost-XXXXXX").string();
        m_path = mkdtemp(name.data());
    }

    ~TemporaryFolder() { std::filesystem::remove_all(m_path); }

    std::string operator/(const char* name) const { return m_path / name; }
    const std::filesystem::path& Get() const { return m_path; }

private:
    std::filesystem::path m_path;
};
