#include "gui/osx/FileDialog.h"

#include <filesystem>

#include "core/CharStringTokenizer.h"
#include "core/FilePath.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/FilePanel.h"
#include "platform/foundation/Message.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::Dialogs {

using Core::CCharString;
using Foundation::Ref;
using Foundation::Send;
using Foundation::String;

namespace {

constexpr int kOk = 1;

CCharString Normalize(const char* path) {
    System::CFilePath normalized(path);
    normalized.Normalize();
    return CCharString(normalized.GetPath());
}

/// None for the empty text.
Ref<> MakeNative(const CCharString& text) {
    return text.GetLength() ? Ref<>(String::Create(text.GetString())) : Ref<>();
}

CCharString GetChosenPath(NativeObject* panel) {
    return CCharString(Foundation::GetText(Send<NativeObject*>(panel, "filename"_sel)).c_str());
}

void SetPanelTitle(NativeObject* panel, const char* title) {
    Send(panel, "setTitle:"_sel, title ? Ref<>(String::Create(title)) : Ref<>());
}

}

CFileDialog::CFileDialog(const char* panelClass) {
    const OSX::CAutoreleasePool pool;
    m_panel = Ref<>::Adopt(Foundation::Create(panelClass));
}

CFileDialog::~CFileDialog() = default;

void CFileDialog::SetTitle(const char* title) {
    SetPanelTitle(m_panel, title);
}

void CFileDialog::SetInitialFolder(const char* path) {
    m_initialFolder = Normalize(path);
}

void CFileDialog::SetInitialFileName(const char* path) {
    m_initialFileName = Normalize(path);
}

void CFileDialog::SetFilter(const char*, const char* patterns) {
    const CCharString list(patterns);
    Core::CCharStringTokenizer token(list, ';');
    for (token.First(); !token.IsDone(); token.Next()) {
        CCharString extension = token.GetToken();
        extension.Replace("*.", "");
        if (extension.GetLength() == 0 || extension == "*") {
            ClearFilters();
            return;
        }
        if (!m_allowedTypes)
            m_allowedTypes = Foundation::Array::Create();
        Send(m_allowedTypes.Get(), "addObject:"_sel, String::Create(extension.GetString()));
    }
}

void CFileDialog::ClearFilters() {
    m_allowedTypes = nullptr;
}

CFileDialog::SInitialPlace CFileDialog::GetInitialPlace() const {
    CCharString folder = m_initialFolder;
    CCharString name = m_initialFileName;
    if (folder.GetLength() == 0 && name.GetLength() != 0) {
        const System::CFilePath path(name.GetString());
        folder.Attach(path.GetFolder());
        name.Attach(path.GetFileName());
    }
    return {MakeNative(folder), MakeNative(name)};
}

bool CFileDialog::Show(IWidget*, char*& path) {
    const OSX::CAutoreleasePool pool;
    path = nullptr;
    Send(m_panel.Get(), "setTreatsFilePackagesAsDirectories:"_sel, m_packagesAreFolders);
    if (!RunModal())
        return false;
    CCharString chosen = GetChosenPath(m_panel);
    if (m_defaultExtension.GetLength() != 0 && chosen.Find('.', 0) < 0) {
        chosen.Append(".");
        chosen.Append(m_defaultExtension.GetString());
        if (!AcceptsOtherName(chosen.GetString()))
            return false;
    }
    path = chosen.Detach();
    return true;
}

bool CFileOpenDialog::RunModal() {
    const SInitialPlace place = GetInitialPlace();
    return Send<int>(m_panel.Get(), "runModalForDirectory:file:types:"_sel, place.folder, place.name, m_allowedTypes) == kOk;
}

bool CFileSaveDialog::AcceptsOtherName(const char* path) {
    std::error_code unreadable;
    return !std::filesystem::exists(path, unreadable) || AppKit::AskToReplace(path);
}

bool CFileSaveDialog::RunModal() {
    const SInitialPlace place = GetInitialPlace();
    Send(m_panel.Get(), "setAllowedFileTypes:"_sel, m_allowedTypes);
    return Send<int>(m_panel.Get(), "runModalForDirectory:file:"_sel, place.folder, place.name) == kOk;
}

CFolderSelectDialog::CFolderSelectDialog() {
    const OSX::CAutoreleasePool pool;
    m_panel = Ref<>::Adopt(Foundation::Create("NSOpenPanel"));
}

void CFolderSelectDialog::SetTitle(const char* title) {
    SetPanelTitle(m_panel, title);
}

void CFolderSelectDialog::SetInitialFolder(const char* path) {
    m_initialFolder = Normalize(path);
}

bool CFolderSelectDialog::Show(IWidget*, char*& path) {
    const OSX::CAutoreleasePool pool;
    Send(m_panel.Get(), "setCanChooseDirectories:"_sel, true);
    Send(m_panel.Get(), "setCanChooseFiles:"_sel, false);
    if (Send<int>(m_panel.Get(), "runModalForDirectory:file:types:"_sel, MakeNative(m_initialFolder), nullptr, nullptr) != kOk)
        return false;
    path = GetChosenPath(m_panel).Detach();
    return true;
}

}
