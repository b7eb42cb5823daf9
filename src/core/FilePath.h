#pragma once

#include "core/CharString.h"

namespace Nexel::System {

/// A path as text, with slashes. Nothing here but the static functions touches the file system.
/// Functions that return text give away a new one, to be released with `delete[]`.
class CFilePath {
public:
    CFilePath(const char* path = nullptr) : m_path(path) {}

    void Attach(char* path) { m_path.Attach(path); }
    [[nodiscard]] char* Detach() { return m_path.Detach(); }
    /// Never null.
    const char* GetPath() const { return m_path.GetString(); }

    bool IsAbsolute() const { return *GetPath() == '/'; }
    /// Up to and including the last slash.
    [[nodiscard]] char* GetFolder() const;
    /// From the last dot of the whole path on, dot included: ask only paths whose last element has an extension.
    [[nodiscard]] char* GetExtension() const;
    /// The last element that is not empty.
    [[nodiscard]] char* GetFileName() const;
    [[nodiscard]] char* GetFileNameWithoutExtension() const;

    /// Nothing when the path has no dot.
    void InsertBeforeExtension(const char* text);
    /// Adds an element, with a slash before it when one is needed.
    void Append(const char* element);
    void AddTrailingSlash();
    void RemoveTrailingSlashes();
    void ConvertBackslashes();
    /// Converts backslashes and makes one slash of several. "." and ".." stay.
    void Normalize();
    /// Cuts off the last element, or appends ".." where there is nothing to cut: '/a/b' becomes '/a', '/a' becomes '/a/..'.
    void SetToParent();
    /// Puts the base before a relative path. False, and no change, for an absolute one.
    bool MakeAbsolute(const char* base);
    /// Leaves the rest of a path that lies in the folder, upper and lower case being the same; else only normalises it.
    bool MakeRelative(const char* folder);

    static bool Exists(const char* path);
    static bool IsFolder(const char* path);
    /// True when the folder is there afterwards. Only its owner may enter a new one.
    static bool CreateFolder(const char* path);
    /// The same with all missing parents.
    static bool CreateFolderRecursive(const char* path);
    static bool DeleteFile(const char* path);
    /// Replaces the destination's contents. When the source can't be read or is the destination itself, nothing changes.
    static bool CopyFile(const char* source, const char* destination);
    /// Copies everything in the source into the destination, which is created when missing. A link to a folder that
    /// was copied already is left out.
    static bool CopyFolder(const char* source, const char* destination);

private:
    Core::CCharString m_path;
};

}
