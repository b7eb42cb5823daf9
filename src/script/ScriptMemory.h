#pragma once

#include <cstddef>

namespace Nexel::AngelScriptEngine {

/// Counts what the scripts of one engine hold, so that they can be stopped before they take everything. Everything that the
/// library allocates is counted while a CScope for that engine lives on the thread, and so are the texts of scripts.
class CScriptMemory {
public:
    static constexpr std::size_t kLimit = std::size_t(256) << 20;

    class CScope {
    public:
        explicit CScope(CScriptMemory& memory);
        ~CScope();
        CScope(const CScope&) = delete;
        CScope& operator=(const CScope&) = delete;

    private:
        CScriptMemory* m_outer;
    };

    /// Makes the library count. Before it is used for the first time.
    static void Install();

    bool IsExhausted() const { return GetUsed() > kLimit; }
    /// Time to collect garbage.
    bool IsScarce() const { return GetUsed() > kLimit / 2; }

    // For the scope that this thread is in, if any.

    static bool HasRoom(std::size_t size);
    static void Add(std::ptrdiff_t size);
    /// For the characters of texts. Those that an add-on of the library has written are only seen when they go, so that the
    /// sum is not exact.
    static void AddText(std::ptrdiff_t size);

private:
    std::size_t GetUsed() const { return std::size_t(m_used > 0 ? m_used : 0) + m_texts; }

    std::ptrdiff_t m_used = 0;
    std::size_t m_texts = 0;
};

}
