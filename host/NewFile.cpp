#include "host/NewFile.h"

#include <unistd.h>

#include "host/Error.h"

namespace Host {

NewFile::NewFile(const std::filesystem::path& path) : m_path(path) {
    std::error_code ignored;
    const std::filesystem::file_status status = std::filesystem::symlink_status(path, ignored);
    if (std::filesystem::is_directory(path, ignored))
        throw Error(GetName() + " is a folder, not a file to write");
    // A link stays one: /dev/stdout is among them.
    if (!std::filesystem::exists(status) || std::filesystem::is_regular_file(status))
        m_unfinished = GetName() + ".part" + std::to_string(getpid());
}

NewFile::~NewFile() {
    if (!m_unfinished.empty())
        unlink(m_unfinished.c_str());
}

void NewFile::Finish() {
    if (m_unfinished.empty())
        return;
    std::error_code failure;
    std::filesystem::rename(m_unfinished, m_path, failure);
    if (failure)
        throw Error(GetName() + " can't be written: " + failure.message());
    m_unfinished.clear();
}

}
