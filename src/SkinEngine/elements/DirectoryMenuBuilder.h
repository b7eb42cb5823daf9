#pragma once

#include <set>
#include <vector>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/IDisconnect.h"
#include "datamodel/ICaptureObject.h"

namespace Nexel::DataModel::Objects {
class CCaptureParam;
}

namespace Nexel::GUI {
class IMenu;
}

namespace Nexel::System {
class CVisitedFolders;
}

namespace Nexel::AppEngine {

/// Fills a menu with the files of folders, and with a menu for each folder in them. Files are numbered through, in the order of the
/// menu. However links lead, a folder is there once for each of those that were added.
class CDirectoryMenuBuilder : public virtual Core::IDisconnect {
public:
    /// The menu must outlive it, or its `Disconnect`.
    explicit CDirectoryMenuBuilder(GUI::IMenu& menu) : m_menu(menu) {}
    ~CDirectoryMenuBuilder() override { CDirectoryMenuBuilder::Disconnect(); }
    CDirectoryMenuBuilder(const CDirectoryMenuBuilder&) = delete;
    CDirectoryMenuBuilder& operator=(const CDirectoryMenuBuilder&) = delete;

    void AddFolder(const char* path);
    /// With its dot. Without any, all files are listed.
    void AddExtension(const char* extension) { m_extensions.insert(extension); }
    void ClearExtensions() { m_extensions.clear(); }
    /// Files below it are told by the rest of their path.
    void SetRootPath(const char* path);

    // What hears of a choice: each may be none.

    void SetFilePathString(DataModel::ICaptureString* string) { m_pathString = string; }
    void SetFileNameString(DataModel::ICaptureString* string) { m_nameString = string; }
    /// The number of the file; setting it chooses one. Its range follows the files.
    void SetSelection(DataModel::Objects::CCaptureParam* selection);

    /// Reads the folders again.
    void Refresh();
    /// Does nothing for a number that no file has.
    void Select(int index);

    void Disconnect() override;

private:
    struct SFile {
        Core::CCharString path;
        Core::CCharString name;
    };

    void AddFiles(GUI::IMenu& menu, const Core::CCharString& folder, System::CVisitedFolders& visited);
    bool IsListed(const Core::CCharString& name) const;
    void UpdateRange();
    void OnSelectionChanged();

    GUI::IMenu& m_menu;
    std::vector<Core::CCharString> m_folders;
    std::set<Core::CCharString> m_extensions;
    Core::CCharString m_rootPath;
    std::vector<SFile> m_files;
    DataModel::ICaptureString* m_pathString = nullptr;
    DataModel::ICaptureString* m_nameString = nullptr;
    DataModel::Objects::CCaptureParam* m_selection = nullptr;
    /// While it sets the selection itself.
    bool m_updating = false;
    Core::TCommand<CDirectoryMenuBuilder> m_onSelection{this, &CDirectoryMenuBuilder::OnSelectionChanged};
};

}
