#include "SkinEngine/model/SkinModelExposure.h"

#include <algorithm>
#include <cstring>

namespace Nexel::AppEngine {
namespace {

// A name comes with all its beginnings, and every pattern is tried on every name that is asked for. No skin needs more than this.
constexpr std::size_t kLargestSize = 32 << 20;
constexpr std::size_t kEntrySize = 64;
constexpr std::size_t kMostPatterns = 4096;

bool MatchesPattern(const char* name, const char* pattern) {
    // After a mismatch only the last "*" needs to take in more: what the ones before it matched can stay.
    const char* lastStar = nullptr;
    const char* resume = nullptr;
    while (*name) {
        if (*pattern == '*') {
            lastStar = pattern++;
            resume = name;
        } else if (*pattern == *name) {
            ++pattern;
            ++name;
        } else if (lastStar) {
            pattern = lastStar + 1;
            name = ++resume;
        } else {
            return false;
        }
    }
    while (*pattern == '*')
        ++pattern;
    return !*pattern;
}

}

void CSkinModelExposure::Expose(const char* name) {
    if (!name)
        return;
    const Core::CCharString whole(name);
    for (const char* end = name; *name && m_size < kLargestSize; ++end) {
        if (*end && *end != '.')
            continue;
        Core::CCharString part;
        part.SetLeft(whole, static_cast<int>(end - name));
        const bool added = part.Find('*') >= 0 ? m_patterns.size() < kMostPatterns && m_patterns.insert(part).second
                                               : !part.IsEmpty() && m_names.emplace(part, true).second;
        if (added)
            m_size += kEntrySize + static_cast<std::size_t>(part.GetLength());
        if (!*end)
            break;
    }
}

bool CSkinModelExposure::IsExposed(const char* name) const {
    if (!name)
        return false;
    if (Core::FindText(m_names, name) != m_names.end())
        return true;
    return std::any_of(m_patterns.begin(), m_patterns.end(),
                       [name](const Core::CCharString& pattern) { return MatchesPattern(name, pattern.GetString()); });
}

void CSkinModelExposure::Clear() {
    m_names.clear();
    m_patterns.clear();
    m_size = 0;
}

}
