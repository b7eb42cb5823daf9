#pragma once

#include <memory>

namespace Nexel::DataModel {

/// A private copy of a text that may be absent, which is not the same as empty.
class COptionalText {
public:
    explicit COptionalText(const char* text = nullptr);
    COptionalText(const COptionalText& other);
    COptionalText& operator=(const COptionalText& other);

    /// `text` may be the own text.
    void Set(const char* text);
    const char* Get() const { return m_text.get(); }

private:
    std::unique_ptr<char[]> m_text;
};

}
