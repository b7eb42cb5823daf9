#pragma once

#include "core/CharString.h"

namespace Nexel::DataModel::Objects {

/// Shows a parameter's value as text and reads such a text back. Converters are small value objects:
/// who keeps one owns it or holds a clone.
class IParamValueToText {
public:
    /// `text` receives a new text that the caller frees with delete[]. See GetValueText for a form that frees itself.
    virtual void ValueToText(double value, char*& text) const = 0;

    /// Returns false, and leaves `value` alone, when the text cannot be understood.
    virtual bool TextToValue(const char* text, double& value) const = 0;

    virtual IParamValueToText* Clone() const = 0;
    virtual ~IParamValueToText() = default;
};

Core::CCharString GetValueText(const IParamValueToText& converter, double value);

}
