#pragma once

#include <cstddef>
#include <memory>
#include <utility>

namespace Nexel::AppEngine {

/// What a skin may grow to, so that a few lines or a damaged count can't fill the memory. It is counted in characters, and whatever
/// is built counts as so many of them: about as many as it takes bytes.
///
/// Each skin that is loaded has one, and each item of its collections a share of that of the skin or item around it.
class CSkinBudget {
public:
    /// Some 25,000 items with a dozen objects each.
    static constexpr std::size_t kLargestSkin = 512 << 20;

    // Besides their characters.
    static constexpr std::size_t kText = 8;
    static constexpr std::size_t kElement = 256;
    static constexpr std::size_t kFile = 4096;

    /// Of the model, with its parts.
    static constexpr std::size_t kObject = 1024;
    /// A layout cell with its widget.
    static constexpr std::size_t kCell = 2048;
    /// Of one object with another.
    static constexpr std::size_t kConnection = 512;
    /// Of a collection, without what is in it.
    static constexpr std::size_t kItem = 4096;

    /// Of a new skin.
    explicit CSkinBudget(std::size_t largest = kLargestSkin) : m_largest(largest) {}
    /// A share.
    explicit CSkinBudget(std::shared_ptr<CSkinBudget> whole) : m_largest(whole->m_largest), m_whole(std::move(whole)) {}
    ~CSkinBudget() { GiveBack(); }
    CSkinBudget(const CSkinBudget&) = delete;
    CSkinBudget& operator=(const CSkinBudget&) = delete;

    /// False once it is too much.
    bool Spend(std::size_t size) {
        for (CSkinBudget* budget = this; budget; budget = budget->m_whole.get())
            budget->m_spent += size;
        return HasRoom(0);
    }

    bool HasRoom(std::size_t size) const { return m_whole ? m_whole->HasRoom(size) : m_spent + size <= m_largest; }

    /// With its shares.
    std::size_t GetSpent() const { return m_spent; }

    /// What a share has spent is free again, and it is no share any more.
    void GiveBack() {
        for (CSkinBudget* budget = m_whole.get(); budget; budget = budget->m_whole.get())
            budget->m_spent -= m_spent;
        m_whole.reset();
    }

private:
    std::size_t m_largest;
    std::shared_ptr<CSkinBudget> m_whole;
    std::size_t m_spent = 0;
};

}
