#pragma once

#include <set>
#include <string>

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// The folders whose files scripts may read.
class CScriptFolders {
public:
    /// The folder that the file is in.
    void AddFolderOf(const std::string& path);
    /// True for a plain file in one of the folders, or below, that is not too large for a script. Links are followed first.
    bool MayRead(const std::string& path) const;

private:
    std::set<std::string> m_folders;
};

/// The type `file` of scripts. It has all operations of the library's add-on, but opens files for reading only, and only
/// those in these folders, which must outlive the engine. `open` answers -1 for all others.
void RegisterScriptFile(AngelScript::asIScriptEngine& engine, CScriptFolders& folders);

}
