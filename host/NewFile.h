#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Host {

/// A file that is being written. Nothing of it is seen under its name before `Finish`, and it goes away when that never comes.
/// It takes over the permissions of the file that it replaces. All operations throw Error.
class NewFile {
public:
    explicit NewFile(const std::string& path);
    ~NewFile();

    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    /// As the user knows it.
    const std::string& GetName() const { return m_name; }
    const std::string& GetPathToWrite() const { return m_unfinished.empty() ? m_name : m_unfinished; }

    /// All of it at once.
    void Write(const std::vector<char>& bytes) const;

    /// A pipe or the standard output, which gets a copy at the end.
    bool IsStream() const { return !m_unfinished.empty() && m_replaced.empty(); }

    /// After the file was closed.
    void Finish();

private:
    void CopyToStream() const;

    std::string m_name;
    std::string m_unfinished;         ///< empty for a device, as /dev/null
    std::filesystem::path m_replaced; ///< where the name's links lead; empty for a stream
};

/// The file that a name stands for, also when nothing is there yet.
std::filesystem::path FollowLinks(std::filesystem::path path);

/// Whether what is written under one name would spoil what the other one stands for. Neither has to exist.
bool IsSameFile(const std::string& one, const std::string& other);

}
