#pragma once

#include "core/CharString.h"
#include "core/DynamicVector.h"
#include "datamodel/IParamValueToText.h"

namespace Nexel::DataModel::Objects {

/// Shows one label for each integer value, and "Out Of Bounds" outside them. Reads labels and integers back.
class CEnumToText : public IParamValueToText {
public:
    /// `labels`: separated by ";", with nothing trimmed. The first one stands for `firstValue`.
    CEnumToText(const char* labels, int firstValue);

    void SetLabels(const char* labels, int firstValue);
    int GetFirstValue() const;

    /// Off at first. Concerns reading only.
    void SetCaseSensitive(bool caseSensitive);

    void ValueToText(double value, char*& text) const override;
    bool TextToValue(const char* text, double& value) const override;
    IParamValueToText* Clone() const override;

private:
    Core::TDynamicVector<Core::CCharString, Core::CStepGrowthStrategy, Core::TEqualOperatorCopier<Core::CCharString>> m_labels;
    int m_firstValue = 0;
    bool m_caseSensitive = false;
};

}
