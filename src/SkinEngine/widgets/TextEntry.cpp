#include "SkinEngine/widgets/TextEntry.h"

#include <algorithm>

#include "gui/lightwidgets/LightWidget.h"
#include "gui/osx/TextEditBoxBase.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

/// Border and air around the text, and the narrowest box.
constexpr int kSideDecoration = 5;
constexpr int kDecorationHeight = 6;
constexpr int kSmallestWidth = 40;

}

class CTextEntry::CBox : public GUI::Widgets::CTextEditBoxBase {
public:
    CBox(CTextEntry& entry, TICaptureValue<const char*>& text) : CTextEditBoxBase(text), m_keyboard(entry, m_nativeKeyboardTarget) {
        SetChangeOnType(false);
    }
    ~CBox() override { DestroySystemObject(); }

    GUI::IKeyboardTarget* GetKeyboardTarget() override { return &m_keyboard; }

private:
    class CKeyboard : public GUI::CKeyboardTarget {
    public:
        CKeyboard(CTextEntry& entry, IKeyboardTarget& native) : CKeyboardTarget(&native), m_entry(entry) {}

        bool AcceptsKey(const GUI::IKeyEvent& event) override { return event.GetKeyCode() == GUI::EKey::Escape; }
        void OnKeyDown(const GUI::IKeyEvent&) override {
            m_entry.m_open = false;
            m_entry.CloseByKey();
        }
        void OnKeyUp(const GUI::IKeyEvent&) override {}
        void OnFocusOut(const GUI::IEvent& event) override {
            // Ends the edit, which hands the text over.
            CKeyboardTarget::OnFocusOut(event);
            m_entry.Close();
        }

    private:
        CTextEntry& m_entry;
    };

    CKeyboard m_keyboard;
};

CTextEntry::CTextEntry(GUI::ILightWidget& place, const Graphics::CTextDrawer& drawing, TICaptureValue<const char*>& text)
    : m_place(place), m_drawing(drawing), m_text(text) {
    m_typed.GetValueChangedEvent().AddListener(m_onTyped);
}

CTextEntry::~CTextEntry() {
    m_open = false;
}

void CTextEntry::Open() {
    if (m_open)
        return;
    m_typed.SetValue(m_text.GetValue());
    m_box = std::make_unique<CBox>(*this, m_typed);
    m_box->GetReturnEventProvider().AddListener(m_onReturn);
    m_box->SetFont(m_drawing.GetFont());
    const Core::C2DSize size = m_place.GetSize();
    const int height = std::max(size.height, Graphics::MeasureTextSize("0", &m_drawing.GetFont()).height + kDecorationHeight);
    m_box->SetSize({std::max(size.width + 2 * kSideDecoration, kSmallestWidth), height});
    m_box->SetPosition({-kSideDecoration, (size.height - height) / 2});
    if (!GUI::CreateWidgetInHost(*m_box, m_place))
        return;
    m_box->SetFocus(true);
    m_box->SelectText();
    m_open = true;
}

void CTextEntry::OnTyped() {
    if (!m_open)
        return;
    m_text.BeginCapture();
    m_text.SetValue(m_typed.GetValue());
    m_text.EndCapture();
}

void CTextEntry::Close() {
    m_open = false;
    // The field is still busy with what closes it.
    m_box->Show(false);
}

void CTextEntry::CloseByKey() {
    if (m_box->IsShown())
        m_place.SetFocus(true);
}

}
