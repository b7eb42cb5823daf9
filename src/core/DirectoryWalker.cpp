#include "core/DirectoryWalker.h"

#include <dirent.h>

namespace Nexel::System {

CDirectoryWalker::CDirectoryWalker(const char* folder) : m_folder(folder) {}

CDirectoryWalker::CDirectoryWalker(const CDirectoryWalker& other) : IConstValueIterator(), m_folder(other.m_folder) {}

CDirectoryWalker& CDirectoryWalker::operator=(const CDirectoryWalker& other) {
    Close();
    m_folder = other.m_folder;
    return *this;
}

CDirectoryWalker::~CDirectoryWalker() {
    Close();
}

void CDirectoryWalker::Close() {
    if (m_stream)
        closedir(static_cast<DIR*>(m_stream));
    m_stream = nullptr;
    m_name = nullptr;
}

void CDirectoryWalker::First() {
    Close();
    m_stream = opendir(m_folder.GetString());
    Next();
}

void CDirectoryWalker::Next() {
    if (!m_stream)
        return;
    const dirent* entry = readdir(static_cast<DIR*>(m_stream));
    if (entry)
        m_name = entry->d_name;
    else
        Close();
}

}
