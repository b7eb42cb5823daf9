#pragma once

#include "core/CharString.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureValue.h"

namespace Nexel::DataModel {

/// A text that can be watched, without a description. Fires its value-changed event at every `SetValue`.
class CCaptureText : public Core::TCapture<TICaptureValue<const char*>, TConstCaptureBase<TIConstCaptureValue<const char*>>> {
public:
    explicit CCaptureText(const char* text = nullptr);

    const char* GetValue() const override;
    void SetValue(const char* text) override;

private:
    Core::CCharString m_text;
};

}
