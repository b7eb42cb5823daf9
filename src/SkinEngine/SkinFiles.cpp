// The files that attributes name.

#include <algorithm>

#include "core/FilePath.h"
#include "SkinEngine/SkinParser.h"

namespace Nexel::AppEngine {

using Containers::IConstNamedAttributes;
using Core::CCharString;
using CNameParts = CSkinParser::CNameParts;

namespace {

CCharString JoinParts(CNameParts::const_iterator begin, CNameParts::const_iterator end) {
    CCharString name;
    std::for_each(begin, end, [&name](const char* part) { name.Append(part); });
    return name;
}

std::optional<CCharString> GetPath(const IConstNamedAttributes& attributes, const CCharString& name, const char* folder) {
    char* path = Containers::GetPathAttribute(attributes, name.GetString(), folder);
    if (!path)
        return std::nullopt;
    return CCharString(path, true);
}

CCharString InsertBeforeExtension(const CCharString& path, const char* text) {
    System::CFilePath result(path.GetString());
    result.InsertBeforeExtension(text);
    return result.GetPath();
}

}

bool CSkinParser::FileExists(const char* path) {
    if (!path || !*path)
        return false;
    const auto [position, added] = m_existingFiles.try_emplace(path, false);
    if (added)
        position->second = System::CFilePath::Exists(path);
    return position->second;
}

std::optional<CCharString> CSkinParser::GetFileAttribute(const IConstNamedAttributes& attributes, const char* name, const char* suffix,
                                                         const char* derivedSuffix) const {
    std::optional<CCharString> path = GetFileAttribute(attributes, {name, suffix});
    if (path || !derivedSuffix)
        return path;
    path = GetFileAttribute(attributes, {name});
    if (path)
        path = InsertBeforeExtension(*path, derivedSuffix);
    return path;
}

std::optional<CCharString> CSkinParser::GetFileAttribute(const IConstNamedAttributes& attributes, const CNameParts& parts) const {
    return GetPath(attributes, JoinParts(parts.begin(), parts.end()), GetRootFolder());
}

std::optional<CCharString> CSkinParser::FindFileAttributeVariant(const IConstNamedAttributes& attributes, const CNameParts& parts) {
    for (auto end = parts.end(); end != parts.begin(); --end) {
        const std::optional<CCharString> path = GetPath(attributes, JoinParts(parts.begin(), end), GetRootFolder());
        if (!path)
            continue;
        CCharString variant = InsertBeforeExtension(*path, JoinParts(end, parts.end()).GetString());
        if (FileExists(variant.GetString()))
            return variant;
    }
    return std::nullopt;
}

std::optional<CCharString> CSkinParser::FindFileAttributeWithFallback(const IConstNamedAttributes& attributes,
                                                                      const CNameParts& parts) {
    std::optional<CCharString> path = GetFileAttribute(attributes, parts);
    for (CNameParts fewer = parts; !path && !fewer.empty(); fewer.pop_back())
        path = FindFileAttributeVariant(attributes, fewer);
    return path;
}

std::optional<CCharString> CSkinParser::FindDerivedFileAttribute(const IConstNamedAttributes& attributes, const CNameParts& parts,
                                                                 const CNameParts& suffixParts) {
    const auto join = [](CNameParts names, CNameParts::const_iterator begin, CNameParts::const_iterator end) {
        names.insert(names.end(), begin, end);
        return names;
    };
    std::optional<CCharString> path = GetFileAttribute(attributes, join(parts, suffixParts.begin(), suffixParts.end()));
    for (CNameParts fewer = parts; !path && !fewer.empty(); fewer.pop_back())
        for (auto first = suffixParts.begin(); !path && first != suffixParts.end(); ++first)
            path = FindFileAttributeVariant(attributes, join(fewer, first, suffixParts.end()));
    return path;
}

}
