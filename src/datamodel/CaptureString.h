#pragma once

#include "core/CharString.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/StateValue.h"
#include "datamodel/StringInfo.h"

namespace Nexel::DataModel::Objects {

/// A text with a description. Null counts as the empty text everywhere.
class CConstCaptureString : public TConstCaptureObjectBase<IConstCaptureString, CStringInfo> {
public:
    explicit CConstCaptureString(const char* text = nullptr);

    const char* GetValue() const override;

protected:
    Core::CCharString m_text;
};

/// Fires the value-changed event only when the text differs.
class CCaptureString : public Core::TCapture<ICaptureString, CConstCaptureString>, public CStateValue {
public:
    void SetValue(const char* text) override;

    /// Stores the text and fires nothing. `SetValue` brings every new text through here, so that derived classes can follow.
    virtual void StoreValue(const char* text);
};

}
