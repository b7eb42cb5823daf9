#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace Foundation {

/// The name of a message. Equal texts give equal selectors, so that comparing them costs nothing. For any thread.
///
/// Write `"setHidden:"_sel` for a name that is known beforehand: it is looked up only once.
class Selector {
public:
    /// What a name is remembered as. It lasts as long as the module.
    struct Name {
        const char* text;
        std::uint32_t number;
    };

    constexpr Selector() = default;
    /// None for a null text.
    explicit Selector(const char* text);

    /// Null for none.
    const char* GetText() const { return m_name ? m_name->text : nullptr; }
    /// Counts up from 0 with every new name.
    std::uint32_t GetNumber() const { return m_name ? m_name->number : 0; }

    explicit operator bool() const { return m_name != nullptr; }
    friend bool operator==(Selector, Selector) = default;

private:
    const Name* m_name = nullptr;
};

template <std::size_t Length>
struct SelectorText {
    consteval SelectorText(const char (&source)[Length]) { std::copy_n(source, Length, text); }
    char text[Length];
};

template <SelectorText Text>
Selector operator""_sel() {
    static const Selector selector(Text.text);
    return selector;
}

}

using Foundation::operator""_sel;
