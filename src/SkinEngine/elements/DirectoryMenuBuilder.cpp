#include "SkinEngine/elements/DirectoryMenuBuilder.h"

#include <cstring>
#include <filesystem>

#include "core/DirectoryWalker.h"
#include "core/FilePath.h"
#include "core/VisitedFolders.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureParam.h"
#include "gui/osx/Menu.h"

namespace Nexel::AppEngine {

using Core::CCharString;
using System::CFilePath;

namespace {

class CSelectFile : public Core::ICommand {
public:
    CSelectFile(CDirectoryMenuBuilder& builder, int index) : m_builder(builder), m_index(index) {}
    void Execute() override { m_builder.Select(m_index); }

private:
    CDirectoryMenuBuilder& m_builder;
    int m_index;
};

CCharString Normalize(const char* path) {
    CFilePath normalized(path);
    normalized.Normalize();
    return normalized.GetPath();
}

CCharString GetPathIn(const CCharString& folder, const char* name) {
    CFilePath path(folder.GetString());
    path.Append(name);
    return path.GetPath();
}

CCharString GetNameWithoutExtension(const char* name) {
    const char* dot = std::strrchr(name, '.');
    CCharString result(name);
    if (dot)
        result.Truncate(static_cast<int>(dot - name));
    return result;
}

void SetText(DataModel::ICaptureString* string, const CCharString& text) {
    if (!string)
        return;
    string->BeginCapture();
    string->SetValue(text.GetString());
    string->EndCapture();
}

}

void CDirectoryMenuBuilder::AddFolder(const char* path) {
    if (path && *path)
        m_folders.push_back(Normalize(path));
}

void CDirectoryMenuBuilder::SetRootPath(const char* path) {
    m_rootPath = Normalize(path);
}

void CDirectoryMenuBuilder::SetSelection(DataModel::Objects::CCaptureParam* selection) {
    if (m_selection)
        m_selection->GetValueChangedEvent().RemoveListener(&m_onSelection);
    m_selection = selection;
    if (!m_selection)
        return;
    m_selection->GetValueChangedEvent().AddListener(m_onSelection);
    UpdateRange();
}

void CDirectoryMenuBuilder::Disconnect() {
    SetSelection(nullptr);
    m_pathString = nullptr;
    m_nameString = nullptr;
}

void CDirectoryMenuBuilder::Refresh() {
    m_menu.Clear(true);
    m_files.clear();
    for (const CCharString& folder : m_folders) {
        System::CVisitedFolders visited;
        if (visited.Enter(folder.GetString()))
            AddFiles(m_menu, folder, visited);
    }
    UpdateRange();
}

void CDirectoryMenuBuilder::AddFiles(GUI::IMenu& menu, const CCharString& folder, System::CVisitedFolders& visited) {
    std::vector<CCharString> folders, files;
    System::CDirectoryWalker entry(folder.GetString());
    for (entry.First(); !entry.IsEnd(); entry.Next()) {
        const char* name = entry.GetValue();
        if (std::strcmp(name, ".") == 0 || std::strcmp(name, "..") == 0)
            continue;
        (CFilePath::IsFolder(GetPathIn(folder, name).GetString()) ? folders : files).emplace_back(name);
    }
    // A folder goes by its own name rather than by that of a link beside it.
    std::set<CCharString> entered;
    for (const bool links : {false, true})
        for (const CCharString& name : folders) {
            const CCharString path = GetPathIn(folder, name.GetString());
            std::error_code error;
            if (std::filesystem::is_symlink(path.GetString(), error) == links && visited.Enter(path.GetString()))
                entered.insert(name);
        }
    for (const CCharString& name : folders) {
        if (!entered.contains(name))
            continue;
        auto* inner = new GUI::CMenu(name.GetString());
        menu.AddSubMenu(inner, true);
        AddFiles(*inner, GetPathIn(folder, name.GetString()), visited);
    }
    for (const CCharString& name : files) {
        if (!IsListed(name))
            continue;
        CFilePath path(GetPathIn(folder, name.GetString()).GetString());
        if (!m_rootPath.IsEmpty())
            path.MakeRelative(m_rootPath.GetString());
        const CCharString title = GetNameWithoutExtension(name.GetString());
        auto* action = new DataModel::Objects::CAction(new CSelectFile(*this, static_cast<int>(m_files.size())), true);
        action->GetWritableInfo().SetName(title.GetString());
        menu.AddItem(action, true);
        m_files.push_back({path.GetPath(), title});
    }
}

bool CDirectoryMenuBuilder::IsListed(const CCharString& name) const {
    if (GetNameWithoutExtension(name.GetString()).IsEmpty())
        return false;
    const char* extension = std::strrchr(name.GetString(), '.');
    return m_extensions.empty() || m_extensions.contains(extension ? extension : "");
}

void CDirectoryMenuBuilder::UpdateRange() {
    if (!m_selection)
        return;
    // A choice that is gone may move to another file, which nobody has chosen.
    m_updating = true;
    m_selection->GetWritableInfo().SetMax(static_cast<double>(m_files.size()) - 1.0);
    m_updating = false;
}

void CDirectoryMenuBuilder::Select(int index) {
    if (index < 0 || index >= static_cast<int>(m_files.size()))
        return;
    // Whoever hears of the choice may have the folders read again.
    const SFile file = m_files[index];
    SetText(m_pathString, file.path);
    SetText(m_nameString, file.name);
    // They may also remove the menu.
    DataModel::Objects::CCaptureParam* const selection = m_selection;
    if (!selection)
        return;
    const bool wasUpdating = std::exchange(m_updating, true);
    selection->BeginCapture();
    selection->SetValue(index);
    selection->EndCapture();
    m_updating = wasUpdating;
}

void CDirectoryMenuBuilder::OnSelectionChanged() {
    if (m_updating)
        return;
    const int index = static_cast<int>(m_selection->GetValue());
    if (index < 0)
        return;
    m_updating = true;
    Select(index);
    m_updating = false;
    m_menu.GetSelectEventProvider().Notify();
}

}
