#pragma once

#include <string>

#include "platform/appkit/Color.h"
#include "platform/appkit/Control.h"

namespace AppKit {

/// A line of text that can be typed into; NSTextField.
///
/// | message | |
/// |---|---|
/// | `setStringValue:`, `stringValue` | setting reports no edit |
/// | `setEditable: bool`, `isEditable`, `setBordered: bool` | |
/// | `setTextColor:`, `setBackgroundColor:` (NSColor) | |
/// | `selectText: sender`, `selectAll:`, `cut:`, `copy:`, `paste:` | |
///
/// It sends itself, with a notification, `textDidBeginEditing:` before the first change of an edit, `textDidChange:` after each, and
/// `textDidEndEditing:` when Return or Tab is pressed or the keyboard goes elsewhere; no change, no report. It is its own editor: it
/// stays the first responder while a person types.
class TextField : public Control {
public:
    static constexpr const char* kClassName = "NSTextField";

    void SetString(Object* text);
    Object* GetString() const;
    void SetEditable(bool editable) { m_editable = editable; }
    bool IsEditable() const { return m_editable; }
    void SetBordered(bool bordered);
    void SetTextColor(Object* color);
    void SetBackgroundColor(Object* color);

    bool AcceptsFirstResponder() const { return m_editable && IsEnabled(); }
    bool BecomeFirstResponder();
    bool ResignFirstResponder();
    void EndEditing();

    void SelectAll(Object* sender);
    void Cut(Object* sender);
    void Copy(Object* sender);
    void Paste(Object* sender);

    void Draw(Rect rect);
    void MouseDown(Object* event);
    void MouseDragged(Object* event);
    void KeyDown(Object* event);

private:
    /// Puts a text in the place of what is selected, as an edit.
    void Replace(std::size_t from, std::size_t to, const std::string& text);
    void ReplaceSelection(const std::string& text) { Replace(std::min(m_caret, m_anchor), std::max(m_caret, m_anchor), text); }
    std::string GetSelection() const;
    void MoveCaret(std::size_t position, bool select);
    std::size_t GetNext(std::size_t position) const;
    std::size_t GetPrevious(std::size_t position) const;
    float GetX(std::size_t position) const;
    std::size_t GetPositionAt(Object* event);
    void Report(Selector selector, const char* name);

    std::string m_text;
    // Places in the text, in bytes: where the next character goes, and the other end of what is selected.
    std::size_t m_caret = 0;
    std::size_t m_anchor = 0;
    float m_scroll = 0;
    bool m_editable = true;
    bool m_isEdited = false;
    bool m_bordered = true;
    Quartz::Color m_textColor{0, 0, 0, 1};
    Quartz::Color m_backgroundColor{1, 1, 1, 1};
};

}
