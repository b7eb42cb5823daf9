#include "core/DirectoryWalker.h"

#include <dirent.h>
#include <strings.h>

#include <algorithm>
#include <cstring>

namespace Nexel::System {

CDirectoryWalker::CDirectoryWalker(const char* folder) : m_folder(folder) {}

CDirectoryWalker::CDirectoryWalker(const CDirectoryWalker& other) : IConstValueIterator(), m_folder(other.m_folder) {}

CDirectoryWalker& CDirectoryWalker::operator=(const CDirectoryWalker& other) {
    Close();
    m_folder = other.m_folder;
    return *this;
}

void CDirectoryWalker::First() {
    Close();
    DIR* const stream = opendir(m_folder.GetString());
    if (!stream)
        return;
    while (const dirent* entry = readdir(stream))
        m_names.emplace_back(entry->d_name);
    closedir(stream);
    std::sort(m_names.rbegin(), m_names.rend(), [](const Core::CCharString& one, const Core::CCharString& other) {
        const int order = strcasecmp(one.GetString(), other.GetString());
        return (order != 0 ? order : std::strcmp(one.GetString(), other.GetString())) < 0;
    });
}

void CDirectoryWalker::Next() {
    if (!IsEnd())
        m_names.pop_back();
}

}
