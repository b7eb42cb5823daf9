#include "host/NewFile.h"

#include <cstdio>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

#include "host/Error.h"

namespace Host {

namespace fs = std::filesystem;

namespace {

/// As many as the system follows.
constexpr int kLongestLinkChain = 40;

[[noreturn]] void Fail(const std::string& name, int reason) {
    ThrowSystemError(name + " can't be written", reason);
}

bool IsSame(const struct stat& one, const struct stat& other) {
    return one.st_dev == other.st_dev && one.st_ino == other.st_ino;
}

/// The standard output or error, when that is this file; else -1.
int FindStandardStream(const std::string& path) {
    struct stat file, stream;
    for (int number : {STDOUT_FILENO, STDERR_FILENO})
        if (stat(path.c_str(), &file) == 0 && fstat(number, &stream) == 0 && IsSame(file, stream))
            return number;
    return -1;
}

/// What people may do with the old file they may do with the new one.
void CopyPermissions(const fs::path& old, const std::string& file) {
    struct stat status;
    if (stat(old.c_str(), &status) != 0)
        return;
    // Only root can give a file away, but anybody can give it to a group of his own.
    [[maybe_unused]] int ignored = chown(file.c_str(), -1, status.st_gid);
    ignored = chown(file.c_str(), status.st_uid, -1);
    chmod(file.c_str(), status.st_mode & 07777);
}

}

fs::path FollowLinks(fs::path path) {
    std::error_code ignored;
    for (int i = 0; i < kLongestLinkChain && fs::is_symlink(path, ignored); ++i)
        path = path.parent_path() / fs::read_symlink(path, ignored);
    return path;
}

NewFile::NewFile(const std::string& path) : m_name(path) {
    std::error_code failure;
    const fs::file_status status = fs::status(path, failure);
    if (!fs::status_known(status))
        Fail(m_name, failure.value());
    if (fs::is_directory(status))
        throw Error(m_name + " is a folder, not a file to write");
    if (fs::is_character_file(status))
        return;

    const fs::path target = FollowLinks(path);
    if (!fs::exists(status) || (fs::is_regular_file(target, failure) && FindStandardStream(path) < 0))
        m_replaced = target;
    if (fs::exists(status) && !m_replaced.empty()) {
        // Nothing but the file's mode would keep root from it.
        constexpr fs::perms write = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
        if (access(path.c_str(), W_OK) != 0 || (status.permissions() & write) == fs::perms::none)
            throw Error(m_name + " is write-protected");
    }
    const fs::path folder = m_replaced.empty() ? fs::temp_directory_path(failure) : m_replaced.parent_path();
    for (int number = getpid(); m_unfinished.empty(); ++number) {
        const fs::path name = folder / ("pluginhost-" + std::to_string(number) + ".part");
        if (const int file = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL, fs::exists(status) ? 0600 : 0666); file >= 0) {
            close(file);
            m_unfinished = name;
        } else if (errno != EEXIST) {
            Fail(m_name, errno);
        }
    }
}

NewFile::~NewFile() {
    if (!m_unfinished.empty())
        unlink(m_unfinished.c_str());
}

void NewFile::Write(const std::vector<char>& bytes) const {
    std::ofstream file(GetPathToWrite(), std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (!file)
        Fail(m_name, errno);
}

void NewFile::Finish() {
    if (IsStream()) {
        CopyToStream();
    } else if (!m_unfinished.empty()) {
        CopyPermissions(m_replaced, m_unfinished);
        if (std::rename(m_unfinished.c_str(), m_replaced.c_str()) != 0)
            Fail(m_name, errno);
        m_unfinished.clear();
    }
}

void NewFile::CopyToStream() const {
    // Opened again by its name, the standard output would lose what it holds already.
    const int standard = FindStandardStream(m_name);
    std::FILE* const stream = standard < 0 ? std::fopen(m_name.c_str(), "w") : fdopen(dup(standard), "w");
    if (!stream)
        Fail(m_name, errno);
    // Closing it must not wait for anybody.
    std::setvbuf(stream, nullptr, _IONBF, 0);
    std::ifstream source(m_unfinished, std::ios::binary);
    std::vector<char> bytes(1 << 16);
    while (source && !std::ferror(stream)) {
        source.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        std::fwrite(bytes.data(), 1, static_cast<size_t>(source.gcount()), stream);
    }
    const bool isWhole = source.eof() && !std::ferror(stream);
    if (std::fclose(stream) != 0 || !isWhole)
        Fail(m_name, errno);
}

bool IsSameFile(const std::string& one, const std::string& other) {
    if (one.empty() || other.empty())
        return false;
    struct stat first, second;
    if (stat(one.c_str(), &first) == 0)
        return stat(other.c_str(), &second) == 0 && IsSame(first, second) && !S_ISCHR(first.st_mode);
    std::error_code ignored;
    const fs::path a = fs::absolute(FollowLinks(one), ignored), b = fs::absolute(FollowLinks(other), ignored);
    return a.filename() == b.filename() && fs::equivalent(a.parent_path(), b.parent_path(), ignored);
}

}
