#pragma once

#include "core/CharString.h"

namespace Nexel::Containers {
class IConstNamedAttributes;
}

namespace Nexel::GUI::Dialogs {
class CFileDialog;
class CFileOpenDialog;
class CFileSaveDialog;
}

namespace Nexel::AppEngine {

/// An attribute, or the empty text when it is missing.
const char* GetTextAttribute(const Containers::IConstNamedAttributes& attributes, const char* name);
Core::CCharString GetNormalizedPathAttribute(const Containers::IConstNamedAttributes& attributes, const char* name);

/// What elements that open a file dialog say about it.
struct SFileDialogAttributes {
    explicit SFileDialogAttributes(const Containers::IConstNamedAttributes& attributes);

    void Prepare(GUI::Dialogs::CFileOpenDialog& dialog) const;
    /// A name without any dot gets the first of the types.
    void Prepare(GUI::Dialogs::CFileSaveDialog& dialog) const;

    Core::CCharString title;
    /// Where the dialog opens first, normalized.
    Core::CCharString defaultPath;
    /// Patterns such as "*.preset;*.txt".
    Core::CCharString fileTypes;
    bool openBundles;

private:
    void PrepareAny(GUI::Dialogs::CFileDialog& dialog) const;
};

}
