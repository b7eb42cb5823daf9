#include "datamodel/EnumToText.h"

#include <cmath>

#include "core/CharStringTokenizer.h"
#include "datamodel/ValueTexts.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

CEnumToText::CEnumToText(const char* labels, int firstValue) {
    SetLabels(labels, firstValue);
}

void CEnumToText::SetLabels(const char* labels, int firstValue) {
    const Core::CCharString list(labels);
    Core::CCharStringTokenizer tokens(list, ';');

    m_labels.SetSize(0);
    for (tokens.First(); !tokens.IsDone(); tokens.Next()) {
        m_labels.SetSize(m_labels.GetSize() + 1);
        m_labels[m_labels.GetSize() - 1] = tokens.GetToken();
    }
    m_firstValue = firstValue;
}

int CEnumToText::GetFirstValue() const {
    return m_firstValue;
}

void CEnumToText::SetCaseSensitive(bool caseSensitive) {
    m_caseSensitive = caseSensitive;
}

void CEnumToText::ValueToText(double value, char*& text) const {
    // Compared as doubles: curves and logarithmic axes ask for values that no integer holds.
    const double index = std::trunc(value < 0.0 ? value - 0.5 : value + 0.5) - m_firstValue;
    const bool known = index >= 0.0 && index < m_labels.GetSize();
    text = known ? m_labels[static_cast<int>(index)].Duplicate() : Core::CCharString("Out Of Bounds").Duplicate();
}

bool CEnumToText::TextToValue(const char* text, double& value) const {
    if (!text)
        return false;

    Core::CCharString wanted(text);
    if (!m_caseSensitive)
        wanted.ToUpper();

    for (int i = 0; i < m_labels.GetSize(); ++i) {
        Core::CCharString label(m_labels[i]);
        if (!m_caseSensitive)
            label.ToUpper();
        if (!(label == wanted))
            continue;
        value = static_cast<double>(m_firstValue) + i;
        return true;
    }
    return Objects::TextToValue(text, value, kInteger);
}

IParamValueToText* CEnumToText::Clone() const {
    return new CEnumToText(*this);
}

}
