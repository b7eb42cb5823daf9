#pragma once

#include <optional>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/IDisconnect.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"

namespace Nexel::DataModel::Controls {

/// Stands for the text that a widget shows, which can be replaced by another one at any time. It keeps no text itself.
/// The gesture is the widget's own. The text is not owned and must outlive the viewer or be replaced.
class CBaseStringViewer : public TConstCaptureBase<IConstCaptureString> {
public:
    const char* GetValue() const override { return m_string->GetValue(); }
    const Objects::IConstStringInfo& GetInfo() const override { return m_string->GetInfo(); }

protected:
    explicit CBaseStringViewer(IConstCaptureString& string);
    void Follow(IConstCaptureString& string);

private:
    IConstCaptureString* m_string;
    Core::TConstCommand<CBaseStringViewer> m_valueCommand;
    std::optional<CoreUtilities::CCallbackHelper> m_valueListener;
};

class CStringViewer : public CBaseStringViewer, public virtual Core::TIConnect<IConstCaptureString> {
public:
    explicit CStringViewer(IConstCaptureString& string) : CBaseStringViewer(string) {}

    /// Never null. The value-changed event fires when the new text reads differently.
    void Connect(IConstCaptureString* string) override { Follow(*string); }
};

/// The viewer that also edits.
class CStringControl : public CBaseStringViewer, public virtual ICaptureString, public virtual Core::TIConnect<ICaptureString> {
public:
    explicit CStringControl(ICaptureString& string) : CBaseStringViewer(string), m_string(&string) {}

    /// As CStringViewer. Ends a gesture.
    void Connect(ICaptureString* string) override;

    void SetValue(const char* text) override { m_string->SetValue(text); }
    void BeginCapture() override;
    void EndCapture() override;

private:
    ICaptureString* m_string;
};

}
