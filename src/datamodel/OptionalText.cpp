#include "datamodel/OptionalText.h"

#include <cstring>

namespace Nexel::DataModel {

COptionalText::COptionalText(const char* text) {
    Set(text);
}
COptionalText::COptionalText(const COptionalText& other) : COptionalText(other.Get()) {}

COptionalText& COptionalText::operator=(const COptionalText& other) {
    Set(other.Get());
    return *this;
}

void COptionalText::Set(const char* text) {
    std::unique_ptr<char[]> copy;
    if (text) {
        const std::size_t size = std::strlen(text) + 1;
        copy.reset(new char[size]);
        std::memcpy(copy.get(), text, size);
    }
    m_text = std::move(copy);
}

}
