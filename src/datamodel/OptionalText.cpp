#include "datamodel/OptionalText.h"

#include "core/StringFunctions.h"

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
    m_text.reset(text ? Core::DuplicateText(text) : nullptr);
}

}
