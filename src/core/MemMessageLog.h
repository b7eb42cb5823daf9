#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "core/CharString.h"
#include "core/IMessageLog.h"

namespace Nexel::CoreUtilities {

/// Keeps the messages in memory, so that they can be counted and shown together after a parse.
/// One mistake in a document can be met without end: of each type, the first 10000 are kept, and then one that says so.
///
/// The level filter holds for logging, and also for counting and printing what is already there.
class CMemMessageLog : public Core::IMessageLog {
public:
    struct SEntry {
        int type;
        Core::CCharString text;
        unsigned level;
    };

    void Log(int type, const char* text, unsigned level) override;
    void Clear() override;
    void Clear(int type) override;
    int GetCount() const override;
    int GetCount(int type) const override;

    /// Messages above this level are dropped. A new log admits all.
    void SetLevel(unsigned level) { m_level = level; }

    // All stored entries in the order of logging, whatever the filter.
    int GetEntryCount() const { return static_cast<int>(m_entries.size()); }
    const SEntry& GetEntry(int index) const { return m_entries[static_cast<std::size_t>(index)]; }

    /// "Error", "Warning", "Info" or "Message".
    static const char* GetTypeName(int type);

    // To the standard output, one line an entry.
    void PrintAll() const;
    void PrintLast() const;
    void PrintLast(int type) const;
    void Print(const SEntry& entry) const;

private:
    static constexpr int kMostEntries = 10000;

    bool IsAdmitted(const SEntry& entry) const { return entry.level <= m_level; }
    /// Whatever is none of the types counts as the last.
    static std::size_t GetCountIndex(int type) { return static_cast<std::size_t>(type < 0 || type > Message ? +Message : type); }

    unsigned m_level = ~0u;
    std::vector<SEntry> m_entries;
    std::array<int, Message + 1> m_counts{};
};

}
