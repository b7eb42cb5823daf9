#include "SkinEngine/model/SkinModelExposure.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace Nexel::AppEngine {
namespace {

bool MatchesPattern(const char* name, std::string_view pattern) {
    // After a mismatch only the last "*" needs to take in more: what the ones before it matched can stay.
    std::size_t position = 0, afterStar = 0;
    const char* resume = nullptr;
    while (*name) {
        if (position < pattern.size() && pattern[position] == '*') {
            afterStar = ++position;
            resume = name;
        } else if (position < pattern.size() && pattern[position] == *name) {
            ++position;
            ++name;
        } else if (resume) {
            position = afterStar;
            name = ++resume;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', position) == pattern.npos;
}

/// Those before its first "*" are names.
bool MatchesBeginning(const char* name, std::string_view pattern) {
    const std::size_t star = pattern.find('*');
    if (!std::string_view(name).starts_with(pattern.substr(0, star)))
        return false;
    for (std::size_t end = pattern.find('.', star); end != pattern.npos; end = pattern.find('.', end + 1))
        if (MatchesPattern(name, pattern.substr(0, end)))
            return true;
    return false;
}

}

void CSkinModelExposure::Expose(const char* name) {
    if (!name || !*name)
        return;
    const std::string text = std::string(name) + '.';
    m_names.insert(text);
    if (std::strchr(name, '*'))
        m_patterns.insert(text);
}

bool CSkinModelExposure::IsExposed(const char* name) const {
    if (!name)
        return false;
    const std::string beginning = std::string(name) + '.';
    const auto next = m_names.lower_bound(beginning);
    if (*name && next != m_names.end() && next->starts_with(beginning))
        return true;
    return std::any_of(m_patterns.begin(), m_patterns.end(),
                       [name](const std::string& pattern) { return MatchesBeginning(name, pattern); });
}

void CSkinModelExposure::Clear() {
    m_names.clear();
    m_patterns.clear();
}

}
