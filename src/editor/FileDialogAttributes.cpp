#include "editor/FileDialogAttributes.h"

#include "core/CharStringTokenizer.h"
#include "core/FilePath.h"
#include "core/NamedAttributes.h"
#include "gui/osx/FileDialog.h"

namespace Nexel::AppEngine {

const char* GetTextAttribute(const Containers::IConstNamedAttributes& attributes, const char* name) {
    const char* text = attributes.GetAttribute(name);
    return text ? text : "";
}

Core::CCharString GetNormalizedPathAttribute(const Containers::IConstNamedAttributes& attributes, const char* name) {
    System::CFilePath path(attributes.GetAttribute(name));
    path.Normalize();
    return Core::CCharString(path.GetPath());
}

SFileDialogAttributes::SFileDialogAttributes(const Containers::IConstNamedAttributes& attributes)
    : title(GetTextAttribute(attributes, "title")),
      defaultPath(GetNormalizedPathAttribute(attributes, "default_path")),
      fileTypes(attributes.GetAttribute("file_types") ? attributes.GetAttribute("file_types") : "*"),
      openBundles(!AttributeEquals(attributes, "open_bundles", "false")) {}

void SFileDialogAttributes::PrepareAny(GUI::Dialogs::CFileDialog& dialog) const {
    dialog.SetTreatPackagesAsFolders(openBundles);
    dialog.SetFilter(fileTypes.GetString(), fileTypes.GetString());
    dialog.SetTitle(title.GetString());
}

void SFileDialogAttributes::Prepare(GUI::Dialogs::CFileOpenDialog& dialog) const {
    PrepareAny(dialog);
}

void SFileDialogAttributes::Prepare(GUI::Dialogs::CFileSaveDialog& dialog) const {
    PrepareAny(dialog);
    Core::CCharStringTokenizer pattern(fileTypes, ';');
    pattern.First();
    if (pattern.IsDone())
        return;
    Core::CCharString extension = pattern.GetToken();
    extension.Replace("*.", "");
    // "*" stands for any.
    if (extension.Find('*') < 0)
        dialog.SetDefaultExtension(extension.GetString());
}

}
