#pragma once

#include "core/CharString.h"
#include "datamodel/IParamValueToText.h"

namespace Nexel::DataModel::Objects {

/// Shows the ratio of a compressor or expander: 0.25 as "4.0:1", 2 as "1:2.0", 0 as "oo:1". Reads these and plain numbers.
class CRatioToText : public IParamValueToText {
public:
    /// `numberFormat`: as in FormatNumber.
    explicit CRatioToText(const char* numberFormat);

    void ValueToText(double value, char*& text) const override;
    bool TextToValue(const char* text, double& value) const override;
    IParamValueToText* Clone() const override;

private:
    Core::CCharString m_numberFormat;
};

}
