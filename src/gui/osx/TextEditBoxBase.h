#pragma once

#include <memory>

#include "core/CharString.h"
#include "core/Command.h"
#include "datamodel/ICaptureValue.h"
#include "graphics/IFont.h"
#include "graphics/RGBColor.h"
#include "gui/osx/Widget.h"

namespace Nexel::GUI::Widgets {

/// A line of text to type into, tied to a text value: shows it, follows it, and writes what is typed back, as one gesture from the
/// first change to the end of editing.
class CTextEditBoxBase : public CWidget {
public:
    /// The value must outlive the box.
    explicit CTextEditBoxBase(DataModel::TICaptureValue<const char*>& value);
    ~CTextEditBoxBase() override;

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    /// Only what is shown, until the value changes or `Invalidate` is called.
    void SetText(const char* text);
    /// Valid until the event loop goes on; none without a native field.
    const char* GetText() const;
    DataModel::TICaptureValue<const char*>& GetValue() const { return m_value; }

    void SelectText();
    void SetEditable(bool editable);
    void SetBordered(bool bordered);
    /// Whether each change goes to the value at once, as at first, or only the last one when editing ends.
    void SetChangeOnType(bool changeOnType) { m_changeOnType = changeOnType; }
    void SetTextColor(const Graphics::CRGBColor& color);
    void SetBackgroundColor(const Graphics::CRGBColor& color);
    /// Only kept: the field looks the same while it is edited.
    void SetEditBackgroundColor(const Graphics::CRGBColor& color) { m_editBackgroundColor = color; }
    /// Keeps a copy.
    void SetFont(const Graphics::IFont& font);
    /// None unless one was set.
    Graphics::IFont* GetFont() const { return m_font.get(); }

    /// Writes what was typed and ends the gesture, as when the keyboard goes elsewhere. Listeners of the value may delete the box.
    void EndEdit();

    /// Raised when Return is released.
    Core::IEventProvider& GetReturnEventProvider() const { return m_returnEvent; }

    /// Also brings the text up to date.
    void Invalidate() override;

protected:
    Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) override;
    void OnNSEvent(Private::COSXNativeNSEvent& event) override;
    void OnUnlink() override { EndEdit(); }

private:
    struct SMethods;

    void WriteTypedText();
    void ApplyColor(Foundation::Selector setter, const Graphics::CRGBColor& color);
    bool PerformKeyEquivalent(Private::COSXNativeNSEvent& event);

    DataModel::TICaptureValue<const char*>& m_value;
    Core::TCommand<CTextEditBoxBase> m_onValueChanged{this, &CTextEditBoxBase::Invalidate};
    bool m_updating = false;
    Core::CCharString m_valueOfTypedText;
    bool m_changeOnType = true;
    mutable Core::CEventProvider m_returnEvent;
    Graphics::CRGBColor m_textColor;
    Graphics::CRGBColor m_backgroundColor;
    Graphics::CRGBColor m_editBackgroundColor;
    std::unique_ptr<Graphics::IFont> m_font;
    bool m_bordered = true;
    /// Something was typed since editing began.
    bool m_modified = false;
    bool m_hasGesture = false;
};

}
