#include "platform/appkit/TextField.h"

#include <algorithm>

#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Pasteboard.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

constexpr float kMargin = 4;

void TakeNotification(Object*, Selector, Object*) {}

// clang-format off
const NativeClass<TextField> textFieldClass("NSControl", {
    Method<&TextField::SetString>("setStringValue:"),
    Method<&TextField::GetString>("stringValue"),
    Method<&TextField::SetEditable>("setEditable:"),
    Method<&TextField::IsEditable>("isEditable"),
    Method<&TextField::SetBordered>("setBordered:"),
    Method<&TextField::SetTextColor>("setTextColor:"),
    Method<&TextField::SetBackgroundColor>("setBackgroundColor:"),
    Method<&TextField::AcceptsFirstResponder>("acceptsFirstResponder"),
    Method<&TextField::BecomeFirstResponder>("becomeFirstResponder"),
    Method<&TextField::ResignFirstResponder>("resignFirstResponder"),
    Method<&TextField::EndEditing>("commitEditing"),
    Method<&TextField::SelectAll>("selectText:"),
    Method<&TextField::SelectAll>("selectAll:"),
    Method<&TextField::Cut>("cut:"),
    Method<&TextField::Copy>("copy:"),
    Method<&TextField::Paste>("paste:"),
    Method<&TextField::Draw>("drawRect:"),
    Method<&TextField::MouseDown>("mouseDown:"),
    Method<&TextField::MouseDragged>("mouseDragged:"),
    Method<&TextField::KeyDown>("keyDown:"),
    Method("textDidBeginEditing:", &TakeNotification),
    Method("textDidChange:", &TakeNotification),
    Method("textDidEndEditing:", &TakeNotification),
});
// clang-format on

bool IsContinuation(char byte) {
    return (byte & 0xc0) == 0x80;
}

/// Line ends and other control characters become spaces: there is one line.
std::string MakeLine(std::string text) {
    std::replace_if(
        text.begin(), text.end(), [](char each) { return static_cast<unsigned char>(each) < ' ' || each == 127; }, ' ');
    return text;
}

}

void TextField::SetString(Object* text) {
    const std::string& line = GetText(text);
    if (line == m_text)
        return;
    m_text = line;
    m_caret = m_anchor = m_text.size();
    m_scroll = 0;
    SetNeedsDisplay(true);
}

Object* TextField::GetString() const {
    return MakeString(m_text);
}

void TextField::SetBordered(bool bordered) {
    m_bordered = bordered;
    SetNeedsDisplay(true);
}

void TextField::SetTextColor(Object* color) {
    if (const Color* const given = Cast<Color>(color))
        m_textColor = given->GetValue();
    SetNeedsDisplay(true);
}

void TextField::SetBackgroundColor(Object* color) {
    if (const Color* const given = Cast<Color>(color))
        m_backgroundColor = given->GetValue();
    SetNeedsDisplay(true);
}

bool TextField::BecomeFirstResponder() {
    SelectAll(nullptr);
    return true;
}

bool TextField::ResignFirstResponder() {
    EndEditing();
    SetNeedsDisplay(true);
    return true;
}

void TextField::Report(Selector selector, const char* name) {
    Send(this, selector, Notification::Create(name, this));
}

void TextField::EndEditing() {
    if (std::exchange(m_isEdited, false))
        Report("textDidEndEditing:"_sel, "NSTextDidEndEditingNotification");
}

void TextField::Replace(std::size_t from, std::size_t to, const std::string& text) {
    if (!m_editable || !IsEnabled() || (from == to && text.empty()))
        return;
    const Ref<TextField> keep(this);
    if (!std::exchange(m_isEdited, true))
        Report("textDidBeginEditing:"_sel, "NSTextDidBeginEditingNotification");
    // Whoever was told may have set another text.
    from = std::min(from, m_text.size());
    to = std::clamp(to, from, m_text.size());
    m_text.replace(from, to - from, text);
    m_caret = m_anchor = from + text.size();
    SetNeedsDisplay(true);
    Report("textDidChange:"_sel, "NSTextDidChangeNotification");
}

std::string TextField::GetSelection() const {
    return m_text.substr(std::min(m_caret, m_anchor), std::max(m_caret, m_anchor) - std::min(m_caret, m_anchor));
}

void TextField::SelectAll(Object*) {
    m_anchor = 0;
    m_caret = m_text.size();
    SetNeedsDisplay(true);
}

void TextField::Cut(Object* sender) {
    if (m_caret == m_anchor)
        return;
    Copy(sender);
    ReplaceSelection("");
}

void TextField::Copy(Object*) {
    if (m_caret != m_anchor)
        Pasteboard::GetGeneral().SetPlainText(GetSelection());
}

void TextField::Paste(Object*) {
    ReplaceSelection(MakeLine(String::Create(Pasteboard::GetGeneral().GetPlainText().c_str())->GetText()));
}

std::size_t TextField::GetNext(std::size_t position) const {
    if (position < m_text.size())
        ++position;
    while (position < m_text.size() && IsContinuation(m_text[position]))
        ++position;
    return position;
}

std::size_t TextField::GetPrevious(std::size_t position) const {
    if (position > 0)
        --position;
    while (position > 0 && IsContinuation(m_text[position]))
        --position;
    return position;
}

void TextField::MoveCaret(std::size_t position, bool select) {
    m_caret = position;
    if (!select)
        m_anchor = position;
    SetNeedsDisplay(true);
}

float TextField::GetX(std::size_t position) const {
    return Drawing::GetTextWidth(m_text.substr(0, position), GetFont());
}

std::size_t TextField::GetPositionAt(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (!event)
        return m_caret;
    const float x = ConvertPointFrom(event->GetLocation(), nullptr).x - kMargin + m_scroll;
    const std::size_t before = Drawing::GetFittingLength(m_text, GetFont(), x);
    const std::size_t after = GetNext(before);
    return x < (GetX(before) + GetX(after)) / 2 ? before : after;
}

void TextField::MouseDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (!m_editable || !event)
        return;
    if (event->GetClickCount() > 1)
        SelectAll(this);
    else
        MoveCaret(GetPositionAt(object), event->GetModifiers() & kShiftKey);
}

void TextField::MouseDragged(Object* event) {
    if (m_editable)
        MoveCaret(GetPositionAt(event), true);
}

void TextField::KeyDown(Object* object) {
    const Ref<Event> event(Cast<Event>(object));
    if (!event || !m_editable) {
        View::KeyDown(object);
        return;
    }
    const int key = event->GetKey();
    const unsigned modifiers = event->GetModifiers();
    const bool shift = modifiers & kShiftKey;
    if (modifiers & (kControlKey | kCommandKey)) {
        switch (key) {
        case 'a': SelectAll(this); return;
        case 'c': Copy(this); return;
        case 'v': Paste(this); return;
        case 'x': Cut(this); return;
        default: View::KeyDown(object); return;
        }
    }
    const std::size_t begin = std::min(m_caret, m_anchor);
    const std::size_t end = std::max(m_caret, m_anchor);
    const bool hasSelection = begin != end;
    switch (key) {
    case kLeftArrow: MoveCaret(hasSelection && !shift ? begin : GetPrevious(m_caret), shift); return;
    case kRightArrow: MoveCaret(hasSelection && !shift ? end : GetNext(m_caret), shift); return;
    case kHome: MoveCaret(0, shift); return;
    case kEnd: MoveCaret(m_text.size(), shift); return;
    case kBackspace: Replace(hasSelection ? begin : GetPrevious(begin), end, ""); return;
    case kDeleteForward: Replace(begin, hasSelection ? end : GetNext(end), ""); return;
    case kReturn:
        EndEditing();
        SelectAll(this);
        return;
    case kTab:
        EndEditing();
        View::KeyDown(object);
        return;
    default: break;
    }
    // Input methods, and characters beyond 16 bits, bring a text without any key.
    if (key == 0 ? !event->GetText().empty() : key >= ' ' && !(key >= 0xf700 && key <= 0xf8ff))
        ReplaceSelection(MakeLine(event->GetText()));
    else
        View::KeyDown(object);
}

void TextField::Draw(Rect) {
    Quartz::Context& context = *GetDrawingContext();
    const Rect bounds = GetBounds();
    const bool isFocused = GetOwner() && GetOwner()->GetFirstResponder() == this;
    if (m_bordered)
        Drawing::DrawBox(context, bounds, m_backgroundColor, isFocused ? Drawing::kAccentColor : Drawing::kBorderColor);
    else
        Drawing::Fill(context, bounds, m_backgroundColor);

    const Rect inside(kMargin, 2, std::max(bounds.size.width - 2 * kMargin, 0.0f), std::max(bounds.size.height - 4, 0.0f));
    const float caret = GetX(m_caret);
    if (isFocused)
        m_scroll = std::min(std::max(m_scroll, caret - inside.size.width + 1), caret);
    else
        m_scroll = 0;
    context.SaveState();
    context.ClipToRectangle({inside.origin.x, inside.origin.y, inside.size.width, inside.size.height});
    const float left = inside.origin.x - m_scroll;
    if (isFocused && m_caret != m_anchor) {
        const float from = GetX(std::min(m_caret, m_anchor));
        Drawing::Fill(context, Rect(left + from, inside.origin.y, GetX(std::max(m_caret, m_anchor)) - from, inside.size.height),
                      Drawing::kSelectionColor);
    }
    Drawing::DrawText(context, m_text, GetFont(), IsEnabled() ? m_textColor : Drawing::kDisabledColor,
                      Rect(left, inside.origin.y, inside.size.width + m_scroll, inside.size.height));
    if (isFocused && m_caret == m_anchor)
        Drawing::Fill(context,
                      Rect(static_cast<float>(static_cast<int>(left + caret)), inside.origin.y + 1, 1, inside.size.height - 2),
                      m_textColor);
    context.RestoreState();
}

}
