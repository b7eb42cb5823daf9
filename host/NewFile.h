#pragma once

#include <filesystem>

namespace Host {

/// A file that is being written. It stands beside the old file of that name until `Finish`, and goes away when that never comes.
class NewFile {
public:
    /// Throws Error.
    explicit NewFile(const std::filesystem::path& path);
    ~NewFile();

    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    /// As the user knows it.
    std::string GetName() const { return m_path.string(); }
    const std::filesystem::path& GetPathToWrite() const { return m_unfinished.empty() ? m_path : m_unfinished; }

    /// After the file was closed. Throws Error.
    void Finish();

private:
    std::filesystem::path m_path;
    std::filesystem::path m_unfinished; ///< empty when the path is no ordinary file, as /dev/null
};

}
