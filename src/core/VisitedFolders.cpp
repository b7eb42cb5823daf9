#include "core/VisitedFolders.h"

#include <sys/stat.h>

namespace Nexel::System {

bool CVisitedFolders::Enter(const char* path) {
    struct stat status;
    return path && stat(path, &status) == 0 && S_ISDIR(status.st_mode) && m_folders.emplace(status.st_dev, status.st_ino).second;
}

}
