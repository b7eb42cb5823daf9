#include "SkinEngine/model/SkinModelExposure.h"

#include <algorithm>
#include <cstring>

namespace Nexel::AppEngine {
namespace {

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
    if (!name) return;
    const Core::CCharString whole(name);
    for (const char* end = name; *name; ++end) {
        if (*end && *end != '.') continue;
        Core::CCharString part;
        part.SetLeft(whole, static_cast<int>(end - name));
        if (!part.IsEmpty()) {
            if (part.Find('*') >= 0)
                m_patterns.insert(part);
            else
                m_names.emplace(part, true);
        }
        if (!*end) break;
    }
}

bool CSkinModelExposure::IsExposed(const char* name) const {
    if (!name) return false;
    if (Core::FindText(m_names, name) != m_names.end()) return true;
    return std::any_of(m_patterns.begin(), m_patterns.end(),
                       [name](const Core::CCharString& pattern) { return MatchesPattern(name, pattern.GetString()); });
}

void CSkinModelExposure::Clear() {
    m_names.clear();
    m_patterns.clear();
}

}
