#pragma once

#include <string>
#include <vector>

#include "platform/appkit/Control.h"
#include "platform/appkit/ScrollView.h"
#include "platform/appkit/TextField.h"
#include "platform/appkit/Window.h"

namespace AppKit {

/// Whether the person agrees that this file is written over.
bool AskToReplace(const std::string& path);

/// A folder's files to choose from, for this layer's own panels. Folders come first.
class FileList final : public View {
public:
    static constexpr const char* kClassName = "FileList";

    struct Entry {
        std::string name;
        bool isFolder;
    };

    void SetEntries(std::vector<Entry> entries);
    void Draw(Rect rect);
    void MouseDown(Object* event);

    class SavePanel* panel = nullptr;

private:
    std::vector<Entry> m_entries;
    int m_selected = -1;
};

/// Asks for the name of a file to write; NSSavePanel. An existing file is only answered after a question.
///
/// | message | |
/// |---|---|
/// | `int runModalForDirectory:file:` (string or null, string or null) | 1 when a file was chosen, 0 when not |
/// | `filename` | the whole path |
/// | `setTitle:`, `setAllowedFileTypes:` (array of extensions, or null for all) | |
/// | `setTreatsFilePackagesAsDirectories: bool` | false: a folder of an allowed type counts as a file |
///
/// The name field takes whole paths, too. A name that has none of the allowed types gets the first of them.
class SavePanel : public Panel {
public:
    static constexpr const char* kClassName = "NSSavePanel";

    void SetAllowedTypes(Object* types);
    void SetPackagesAreFolders(bool are) { m_packagesAreFolders = are; }
    int Run(Object* folder, Object* file);
    Object* GetFileName() const;

    void KeyDown(Object* event);
    void OnAccept(Object* sender);
    void OnCancel(Object* sender);
    void OnUp(Object* sender);
    void OnEntry(const FileList::Entry& entry, bool isFinal);

protected:
    bool m_isOpenPanel = false;
    bool m_choosesFiles = true;
    bool m_choosesFolders = false;

private:
    void Build();
    void ShowFolder(const std::string& path);
    bool IsAllowed(const std::string& name) const;
    bool IsFolder(const std::string& path) const;

    std::vector<std::string> m_types;
    bool m_packagesAreFolders = true;
    std::string m_folder;
    std::string m_result;
    Ref<FileList> m_list;
    Ref<ScrollView> m_scroll;
    Ref<TextField> m_folderField;
    Ref<TextField> m_nameField;
};

/// Asks for a file or folder that exists; NSOpenPanel: the messages of NSSavePanel, `setCanChooseDirectories: bool`,
/// `setCanChooseFiles: bool`, and `int runModalForDirectory:file:types:`.
class OpenPanel final : public SavePanel {
public:
    static constexpr const char* kClassName = "NSOpenPanel";

    OpenPanel() { m_isOpenPanel = true; }
    void SetChoosesFiles(bool chooses) { m_choosesFiles = chooses; }
    void SetChoosesFolders(bool chooses) { m_choosesFolders = chooses; }
    int RunForTypes(Object* folder, Object* file, Object* types);
};

}
