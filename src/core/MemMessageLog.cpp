#include "core/MemMessageLog.h"

#include <algorithm>
#include <cstdio>

namespace Nexel::CoreUtilities {

void CMemMessageLog::Log(int type, const char* text, unsigned level) {
    int& count = m_counts[GetCountIndex(type)];
    if (level > m_level || count > kMostEntries)
        return;
    m_entries.push_back({type, count++ < kMostEntries ? text : "There are more messages of this kind than can be listed.", level});
}

void CMemMessageLog::Clear() {
    m_entries.clear();
    m_counts.fill(0);
}

void CMemMessageLog::Clear(int type) {
    m_counts[GetCountIndex(type)] = 0;
    std::erase_if(m_entries, [type](const SEntry& entry) { return entry.type == type; });
}

int CMemMessageLog::GetCount() const {
    return static_cast<int>(
        std::count_if(m_entries.begin(), m_entries.end(), [this](const SEntry& entry) { return IsAdmitted(entry); }));
}

int CMemMessageLog::GetCount(int type) const {
    return static_cast<int>(std::count_if(m_entries.begin(), m_entries.end(),
                                          [this, type](const SEntry& entry) { return entry.type == type && IsAdmitted(entry); }));
}

const char* CMemMessageLog::GetTypeName(int type) {
    switch (type) {
    case Error: return "Error";
    case Warning: return "Warning";
    case Info: return "Info";
    default: return "Message";
    }
}

void CMemMessageLog::PrintAll() const {
    for (const SEntry& entry : m_entries)
        Print(entry);
}

void CMemMessageLog::PrintLast() const {
    const auto last = std::find_if(m_entries.rbegin(), m_entries.rend(), [this](const SEntry& entry) { return IsAdmitted(entry); });
    if (last != m_entries.rend())
        Print(*last);
}

void CMemMessageLog::PrintLast(int type) const {
    const auto last = std::find_if(m_entries.rbegin(), m_entries.rend(),
                                   [this, type](const SEntry& entry) { return entry.type == type && IsAdmitted(entry); });
    if (last != m_entries.rend())
        Print(*last);
}

void CMemMessageLog::Print(const SEntry& entry) const {
    if (IsAdmitted(entry))
        std::printf("%s: %s\n", GetTypeName(entry.type), entry.text.GetString());
}

}
