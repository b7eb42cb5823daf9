#include "core/FilePath.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <memory>

#include "core/DirectoryWalker.h"
#include "core/StringFunctions.h"
#include "core/VisitedFolders.h"

namespace Nexel::System {

using Core::CCharString;

namespace {

/// A new text with the characters `start` to `end`, both included.
char* CopyPart(const CCharString& text, int start, int end) {
    CCharString part;
    if (end >= start)
        part.SetSubString(text, start, end);
    return part.Duplicate();
}

bool EndsWithSlash(const CCharString& path) {
    return !path.IsEmpty() && *path.GetAt(path.GetLength() - 1) == '/';
}

struct SFileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using CFile = std::unique_ptr<std::FILE, SFileCloser>;

bool IsSameFile(const char* first, const char* second) {
    struct stat one, other;
    return stat(first, &one) == 0 && stat(second, &other) == 0 && one.st_dev == other.st_dev && one.st_ino == other.st_ino;
}

bool IsLink(const char* path) {
    struct stat status;
    return lstat(path, &status) == 0 && S_ISLNK(status.st_mode);
}

/// `copy` is where the whole tree goes. It may lie anywhere in the source, and is then no part of it.
bool CopyTree(const char* source, const char* destination, const char* copy, CVisitedFolders& visited) {
    // A folder that can be read has "." at least.
    CDirectoryWalker walker(source);
    walker.First();
    if (walker.IsEnd() || !CFilePath::CreateFolder(destination))
        return false;
    visited.Enter(source);
    visited.Enter(destination);

    bool isCopied = true;
    for (; !walker.IsEnd(); walker.Next()) {
        const char* name = walker.GetValue();
        if (Core::StrEquals(name, ".") || Core::StrEquals(name, ".."))
            continue;
        CFilePath from(source), to(destination);
        from.Append(name);
        to.Append(name);
        if (!CFilePath::IsFolder(from.GetPath()))
            isCopied = CFilePath::CopyFile(from.GetPath(), to.GetPath()) && isCopied;
        else if (!IsSameFile(from.GetPath(), copy) && (!IsLink(from.GetPath()) || visited.Enter(from.GetPath())))
            isCopied = CopyTree(from.GetPath(), to.GetPath(), copy, visited) && isCopied;
    }
    return isCopied;
}

}

char* CFilePath::GetFolder() const {
    return CopyPart(m_path, 0, m_path.ReverseFind('/'));
}

char* CFilePath::GetExtension() const {
    const int dot = m_path.ReverseFind('.');
    return dot < 0 ? CCharString().Duplicate() : CopyPart(m_path, dot, m_path.GetLength() - 1);
}

char* CFilePath::GetFileName() const {
    int slash = m_path.ReverseFind('/');
    int end = m_path.GetLength() - 1;
    if (slash < 0)
        return m_path.Duplicate();
    while (slash >= 0 && slash + 1 > end) {
        end = slash - 1;
        slash = slash < 2 ? end : m_path.ReverseFind('/', slash - 2);
    }
    return slash < 0 ? CCharString().Duplicate() : CopyPart(m_path, slash + 1, end);
}

char* CFilePath::GetFileNameWithoutExtension() const {
    CCharString name(GetFileName(), true);
    const int dot = name.ReverseFind('.');
    if (dot >= 0)
        name.Truncate(dot);
    return name.Duplicate();
}

void CFilePath::InsertBeforeExtension(const char* text) {
    m_path.Insert(text, m_path.ReverseFind('.'));
}

void CFilePath::Append(const char* element) {
    AddTrailingSlash();
    m_path.Append(element);
}

void CFilePath::AddTrailingSlash() {
    if (!m_path.IsEmpty() && !EndsWithSlash(m_path))
        m_path.Append("/");
}

void CFilePath::RemoveTrailingSlashes() {
    while (EndsWithSlash(m_path))
        m_path.Truncate(m_path.GetLength() - 1);
}

void CFilePath::ConvertBackslashes() {
    m_path.Replace("\\", "/");
}

void CFilePath::Normalize() {
    ConvertBackslashes();
    while (m_path.Replace("//", "/") > 0) {}
}

void CFilePath::SetToParent() {
    Normalize();
    const int length = m_path.GetLength();
    const int lastSlash = m_path.ReverseFind('/');
    // Where the last element is cut off, and the element itself.
    int cut = lastSlash;
    CCharString element;
    if (!EndsWithSlash(m_path)) {
        element.SetSubString(m_path, lastSlash + 1, length - 1);
    } else {
        const int previousSlash = lastSlash > 0 ? m_path.ReverseFind('/', lastSlash - 1) : -1;
        cut = previousSlash < 0 ? -1 : previousSlash + 1;
        if (cut > 0)
            element.SetSubString(m_path, cut, lastSlash - 1);
    }

    if (cut == 0 || element == ".." || (cut < 0 && element == ".")) {
        Append("..");
        return;
    }
    m_path.Truncate(cut);
    if (element == ".")
        SetToParent();
}

bool CFilePath::MakeAbsolute(const char* base) {
    if (IsAbsolute())
        return false;
    CFilePath path(base);
    path.Normalize();
    if (!EndsWithSlash(path.m_path))
        path.m_path.Append("/");
    path.m_path.Append(m_path);
    m_path = std::move(path.m_path);
    return true;
}

bool CFilePath::MakeRelative(const char* folder) {
    Normalize();
    CFilePath start(folder);
    start.m_path.Append("/");
    start.Normalize();
    const int length = start.m_path.GetLength();

    CCharString ownStart;
    ownStart.SetLeft(m_path, length);
    ownStart.ToLower();
    start.m_path.ToLower();
    if (ownStart != start.m_path)
        return false;
    m_path.SetSubString(m_path, length, -1);
    return true;
}

bool CFilePath::Exists(const char* path) {
    return path && access(path, F_OK) == 0;
}

bool CFilePath::IsFolder(const char* path) {
    struct stat status;
    return path && stat(path, &status) == 0 && S_ISDIR(status.st_mode);
}

bool CFilePath::CreateFolder(const char* path) {
    return path && (mkdir(path, S_IRWXU) == 0 || IsFolder(path));
}

bool CFilePath::CreateFolderRecursive(const char* path) {
    if (Exists(path))
        return IsFolder(path);
    CFilePath folder(path);
    folder.Normalize();
    folder.AddTrailingSlash();
    for (const char* hopeless : {"", "./", "../", "/"})
        if (folder.m_path == hopeless)
            return false;
    if (CreateFolder(folder.GetPath()))
        return true;
    CFilePath parent(folder);
    parent.SetToParent();
    // A missing folder before ".." has no parent that could be created: the path only grows.
    return parent.m_path.GetLength() < folder.m_path.GetLength() && CreateFolderRecursive(parent.GetPath()) &&
           CreateFolder(folder.GetPath());
}

bool CFilePath::DeleteFile(const char* path) {
    return path && unlink(path) == 0;
}

bool CFilePath::CopyFile(const char* source, const char* destination) {
    if (!source || !destination)
        return false;
    const CFile in(std::fopen(source, "rb"));
    struct stat inStatus;
    if (!in || fstat(fileno(in.get()), &inStatus) != 0 || S_ISDIR(inStatus.st_mode))
        return false;
    // Opening the destination empties it, which must not happen to the source.
    if (IsSameFile(source, destination))
        return false;
    std::FILE* out = std::fopen(destination, "wb");
    if (!out)
        return false;
    char block[65536];
    bool isWritten = true;
    for (std::size_t size; isWritten && (size = std::fread(block, 1, sizeof block, in.get())) > 0;)
        isWritten = std::fwrite(block, 1, size, out) == size;
    // The last block may fail only now.
    const bool isClosed = std::fclose(out) == 0;
    return isWritten && isClosed && !std::ferror(in.get());
}

bool CFilePath::CopyFolder(const char* source, const char* destination) {
    CVisitedFolders visited;
    return CopyTree(source, destination, destination, visited);
}

}
