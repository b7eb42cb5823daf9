#pragma once

#include <cstddef>
#include <memory>

namespace Nexel::AppEngine {

/// What a skin may grow to, so that a few lines can't keep the program busy for ever or fill its memory. It is counted in
/// characters, and whatever is built counts as so many of them.
///
/// The skin and each item of its collections have an object of their own, and draw on one sum. What an object has spent is
/// free again when it goes.
class CSkinBudget {
public:
    // Besides their characters.
    static constexpr std::size_t kText = 8;
    static constexpr std::size_t kElement = 256;
    static constexpr std::size_t kFile = 4096;

    /// Of the model, with its parts.
    static constexpr std::size_t kObject = 1024;
    /// A layout cell with its widget.
    static constexpr std::size_t kCell = 2048;
    /// Of one object with another. A change runs through a chain of them by calls, which the stack must hold.
    static constexpr std::size_t kConnection = 4096;

    /// Of a new skin.
    CSkinBudget() = default;
    ~CSkinBudget() { m_skin->spent -= m_spent; }
    CSkinBudget(const CSkinBudget&) = delete;
    CSkinBudget& operator=(const CSkinBudget&) = delete;

    /// For an item of the same skin.
    std::shared_ptr<CSkinBudget> CreateShare() const {
        auto share = std::make_shared<CSkinBudget>();
        share->m_skin = m_skin;
        return share;
    }

    /// False once it is too much.
    bool Spend(std::size_t size) {
        m_spent += size;
        return (m_skin->spent += size) <= kLargestSkin;
    }

    /// Whether the user may be stopped with one more box of errors.
    bool TakeReport() { return m_skin->reports++ < kMostReports; }

private:
    static constexpr std::size_t kLargestSkin = 64 << 20;
    static constexpr std::size_t kMostReports = 3;

    struct SSkin {
        std::size_t spent = 0;
        std::size_t reports = 0;
    };

    std::shared_ptr<SSkin> m_skin = std::make_shared<SSkin>();
    std::size_t m_spent = 0;
};

}
