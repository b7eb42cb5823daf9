#include "core/FileContent.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Nexel::System {

namespace {

/// No document comes near it, but users also choose recordings and disk images by mistake.
constexpr off_t kLargestFile = off_t{1} << 30;

struct SFileDescriptor {
    ~SFileDescriptor() { Close(); }
    bool Close() {
        const int closing = std::exchange(descriptor, -1);
        return closing < 0 || ::close(closing) == 0;
    }
    int descriptor;
};

bool WriteAll(int descriptor, const char* bytes, std::size_t size) {
    while (size > 0) {
        const ssize_t written = ::write(descriptor, bytes, size);
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        bytes += written;
        size -= static_cast<std::size_t>(written);
    }
    return true;
}

/// The file that a path means in the end; the path itself when there is none yet.
std::string FollowLinks(const char* path) {
    const std::unique_ptr<char, decltype(&std::free)> real(::realpath(path, nullptr), &std::free);
    return real ? real.get() : path;
}

/// A new file beside the target, which the user's own file lists never show as one of their kind.
int CreateBeside(const std::string& target, std::string& created) {
    static std::atomic<unsigned> counter{0};
    for (int attempt = 0; attempt < 100; ++attempt) {
        created = target + "." + std::to_string(::getpid()) + "-" + std::to_string(counter++) + ".tmp";
        const int descriptor = ::open(created.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (descriptor >= 0 || errno != EEXIST)
            return descriptor;
    }
    return -1;
}

}

bool ReadFileContent(const char* path, std::string& content) {
    content.clear();
    SFileDescriptor file{::open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK)};
    struct stat status {};
    if (file.descriptor < 0 || ::fstat(file.descriptor, &status) != 0 || !S_ISREG(status.st_mode) || status.st_size > kLargestFile)
        return false;

    std::size_t size = 0;
    content.resize(static_cast<std::size_t>(status.st_size));
    while (size < content.size()) {
        const ssize_t count = ::read(file.descriptor, content.data() + size, content.size() - size);
        if (count < 0 && errno == EINTR)
            continue;
        if (count < 0) {
            content.clear();
            return false;
        }
        if (count == 0)
            break;
        size += static_cast<std::size_t>(count);
    }
    content.resize(size);
    return true;
}

bool WriteFileContent(const char* path, const void* bytes, std::size_t size) {
    const std::string target = FollowLinks(path);
    struct stat status {};
    const bool exists = ::stat(target.c_str(), &status) == 0;
    // Renaming would replace a file that is protected against writing.
    if (exists && ::access(target.c_str(), W_OK) != 0)
        return false;

    // A link that leads nowhere yet is followed by writing in place.
    struct stat link {};
    const bool isLink = ::lstat(target.c_str(), &link) == 0 && S_ISLNK(link.st_mode);
    if (exists ? S_ISREG(status.st_mode) : !isLink) {
        std::string created;
        SFileDescriptor file{CreateBeside(target, created)};
        if (file.descriptor >= 0) {
            const bool written = (!exists || ::fchmod(file.descriptor, status.st_mode & 07777) == 0) &&
                                 WriteAll(file.descriptor, static_cast<const char*>(bytes), size) && ::fsync(file.descriptor) == 0 &&
                                 file.Close() && std::rename(created.c_str(), target.c_str()) == 0;
            if (!written)
                ::unlink(created.c_str());
            return written;
        }
        // Without room for a new file there may be none for a longer one either, and the old one would be lost.
        if (errno == ENOSPC || errno == EDQUOT)
            return false;
    }

    SFileDescriptor file{::open(target.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666)};
    return file.descriptor >= 0 && WriteAll(file.descriptor, static_cast<const char*>(bytes), size) && file.Close();
}

}
