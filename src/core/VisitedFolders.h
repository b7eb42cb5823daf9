#pragma once

#include <cstdint>
#include <set>
#include <utility>

namespace Nexel::System {

/// The folders that a walk through a tree has been in, by whatever path: links may lead to one again and again.
class CVisitedFolders {
public:
    /// True the first time for each folder; false for what is none.
    bool Enter(const char* path);

private:
    /// Device and file number.
    std::set<std::pair<std::uint64_t, std::uint64_t>> m_folders;
};

}
