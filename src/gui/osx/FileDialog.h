#pragma once

#include "core/CharString.h"
#include "gui/Forward.h"
#include "platform/foundation/Object.h"

namespace Nexel::GUI::Dialogs {

/// Asks the user for a file. Paths that are given away are released with `delete[]`.
class CFileDialog {
public:
    virtual ~CFileDialog();
    CFileDialog(const CFileDialog&) = delete;
    CFileDialog& operator=(const CFileDialog&) = delete;

    /// None: the system's own.
    void SetTitle(const char* title);
    void SetInitialFolder(const char* path);
    /// May bring a folder, which counts when no other one is set.
    void SetInitialFileName(const char* path);
    /// Allows more kinds of files: patterns such as "*.preset;*.txt"; "*" allows all of them, as at first.
    void SetFilter(const char* description, const char* patterns);
    void ClearFilters();
    /// Only accepted: the panels always look at what is chosen.
    void SetValidatePath(bool) {}
    /// For names without any dot.
    void SetDefaultExtension(const char* extension) { m_defaultExtension = extension; }
    void SetTreatPackagesAsFolders(bool asFolders) { m_packagesAreFolders = asFolders; }

    /// False, and no path, when the user chose none.
    bool Show(IWidget* parent, char*& path);

protected:
    explicit CFileDialog(const char* panelClass);

    virtual bool RunModal() = 0;
    /// The default extension has made another name of the one that the user chose.
    virtual bool AcceptsOtherName(const char* /*path*/) { return true; }

    struct SInitialPlace {
        Foundation::Ref<> folder;
        Foundation::Ref<> name;
    };
    SInitialPlace GetInitialPlace() const;

    Foundation::Ref<> m_panel;
    /// None for all.
    Foundation::Ref<> m_allowedTypes;

private:
    Core::CCharString m_initialFolder;
    Core::CCharString m_initialFileName;
    Core::CCharString m_defaultExtension;
    bool m_packagesAreFolders = true;
};

/// For a file that exists.
class CFileOpenDialog : public CFileDialog {
public:
    CFileOpenDialog() : CFileDialog("NSOpenPanel") {}

protected:
    bool RunModal() override;
};

/// For a file to write.
class CFileSaveDialog : public CFileDialog {
public:
    CFileSaveDialog() : CFileDialog("NSSavePanel") {}

protected:
    bool RunModal() override;
    bool AcceptsOtherName(const char* path) override;
};

/// Asks the user for a folder.
class CFolderSelectDialog {
public:
    CFolderSelectDialog();
    virtual ~CFolderSelectDialog() = default;

    void SetTitle(const char* title);
    void SetInitialFolder(const char* path);
    /// False, and the path stays what it was, when the user chose none. A new one is released with `delete[]`.
    bool Show(IWidget* parent, char*& path);

private:
    Foundation::Ref<> m_panel;
    Core::CCharString m_initialFolder;
};

}
