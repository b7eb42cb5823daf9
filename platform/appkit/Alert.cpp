#include "platform/appkit/Alert.h"

#include <algorithm>
#include <cstdio>

#include "platform/appkit/Application.h"
#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/ScrollView.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

Alert* openAlert = nullptr;

constexpr float kWidth = 420;
/// For the scroller beside a text that is too long for the screen.
constexpr float kScrollerRoom = 16;
constexpr float kMargin = 20;
constexpr float kTextLeft = 64;
constexpr float kLineHeight = 18;
constexpr float kButtonHeight = 25;

// clang-format off
const NativeClass<Alert> alertClass("NSObject", {
    Method<&Alert::SetMessage>("setMessageText:"),
    Method<&Alert::SetInformation>("setInformativeText:"),
    Method<&Alert::SetStyle>("setAlertStyle:"),
    Method<&Alert::AddButton>("addButtonWithTitle:"),
    Method<&Alert::GetWindow>("window"),
    Method<&Alert::RunModal>("runModal"),
    Method<&Alert::OnButton>("onButton:"),
});
// clang-format on

/// The headline and the text below it.
class AlertText final : public View {
public:
    static constexpr const char* kClassName = "AlertText";

    void Draw(Rect dirty) {
        float top = GetBounds().size.height;
        const auto draw = [&](const std::vector<std::string>& lines, const Quartz::Font& font) {
            for (const std::string& line : lines) {
                top -= kLineHeight;
                if (const Rect place(0, top, GetBounds().size.width, kLineHeight); !Intersect(place, dirty).IsEmpty())
                    Drawing::DrawText(*GetDrawingContext(), line, font, Drawing::kTextColor, place);
            }
        };
        draw(message, Drawing::GetBoldSystemFont());
        top -= 6;
        draw(information, Drawing::GetSystemFont());
    }

    std::vector<std::string> message;
    std::vector<std::string> information;
};

const NativeClass<AlertText> alertTextClass("NSView", {Method<&AlertText::Draw>("drawRect:")});

class AlertView final : public View {
public:
    static constexpr const char* kClassName = "AlertView";

    void Draw(Rect) {
        Quartz::Context& context = *GetDrawingContext();
        const float height = GetBounds().size.height;
        constexpr Quartz::Color signs[] = {{0.93, 0.68, 0.13, 1}, {0.2, 0.42, 0.78, 1}, {0.8, 0.2, 0.17, 1}};
        const Rect sign(kMargin, height - kMargin - 32, 32, 32);
        Drawing::DrawBox(context, sign, signs[std::clamp(style, 0, 2)], signs[std::clamp(style, 0, 2)], 16);
        Drawing::DrawText(context, style == 1 ? "i" : "!", Drawing::GetBoldSystemFont(), {1, 1, 1, 1}, sign, Drawing::EAlign::Center);
    }

    bool PerformKeyEquivalent(Object* object) {
        const Event* const event = Cast<Event>(object);
        if (!event || event->GetKey() != kEscape || !cancel)
            return View::PerformKeyEquivalent(object);
        Send(cancel.Get(), "performClick:"_sel, this);
        return true;
    }

    int style = 0;
    Ref<Button> cancel;
};

// clang-format off
const NativeClass<AlertView> alertViewClass("NSView", {
    Method<&AlertView::Draw>("drawRect:"),
    Method<&AlertView::PerformKeyEquivalent>("performKeyEquivalent:"),
});
// clang-format on

}

Alert* Alert::GetOpen() {
    return openAlert;
}

Alert::Alert() : m_panel(Make<Panel>()) {
    m_panel->Init(Rect(0, 0, kWidth, 100), kTitled, 2, true);
    m_panel->SetReleasedWhenClosed(false);
}

Alert::~Alert() {
    for (const Ref<Button>& button : m_buttons)
        button->SetTarget(nullptr);
}

void Alert::SetMessage(Object* text) {
    m_message = GetText(text);
}

void Alert::SetInformation(Object* text) {
    m_information = GetText(text);
}

Object* Alert::AddButton(Object* title) {
    const Ref<Button> button = Make<Button>();
    button->SetTitle(title);
    button->SetTarget(this);
    button->SetAction("onButton:"_sel);
    m_buttons.push_back(button);
    return button;
}

Object* Alert::GetWindow() const {
    return m_panel;
}

void Alert::OnButton(Object* sender) {
    const auto found = std::find(m_buttons.begin(), m_buttons.end(), sender);
    if (found != m_buttons.end())
        Application::Get().EndSheet(m_panel, kFirstButton + static_cast<int>(found - m_buttons.begin()));
}

int Alert::RunModal() {
    if (!Application::Get().IsAttended()) {
        std::fprintf(stderr, "%s: %s\n", m_message.c_str(), m_information.c_str());
        return kModalAborted;
    }
    const Ref<Alert> keep(this);
    if (m_buttons.empty())
        AddButton(MakeString("OK"));

    const Ref<AlertView> view = Make<AlertView>();
    view->style = m_style;
    const Ref<AlertText> text = Make<AlertText>();
    const float textWidth = kWidth - kTextLeft - kMargin;
    text->message = Drawing::WrapText(m_message, Drawing::GetBoldSystemFont(), textWidth);
    text->information = Drawing::WrapText(m_information, Drawing::GetSystemFont(), textWidth);
    const float textHeight = std::max(kLineHeight * static_cast<float>(text->message.size() + text->information.size()) + 6, 32.0f);
    text->SetFrame(Rect(0, 0, textWidth, textHeight));

    // The buttons stay on the screen, however much there is to say.
    const float shownHeight = std::min(textHeight, static_cast<float>(Application::Get().GetScreen().height / 2));
    m_panel->SetContentView(view);
    m_panel->SetContentSize({kWidth, shownHeight + kButtonHeight + 3 * kMargin});
    const Ref<ScrollView> scroll = Make<ScrollView>();
    scroll->InitWithFrame(Rect(kTextLeft, kButtonHeight + 2 * kMargin, textWidth + kScrollerRoom, shownHeight));
    scroll->SetHasVertical(shownHeight < textHeight);
    scroll->SetVerticalLine(3 * kLineHeight);
    scroll->SetDocument(text);
    view->AddSubview(scroll);

    float right = kWidth - kMargin;
    for (const Ref<Button>& button : m_buttons) {
        const float width = std::max(
            80.0f, static_cast<float>(static_cast<int>(Drawing::GetTextWidth(button->GetTitleText(), button->GetFont()))) + 28);
        button->SetFrame(Rect(right - width, kMargin, width, kButtonHeight));
        view->AddSubview(button);
        right -= width + 10;
        if (m_buttons.size() == 1 || button->GetTitleText() == "Cancel")
            view->cancel = button;
    }
    m_panel->SetDefaultButtonCell(m_buttons.front()->GetCell());
    m_panel->Center();
    Alert* const outer = std::exchange(openAlert, this);
    const int code = Application::Get().RunModal(m_panel);
    openAlert = outer;
    m_panel->OrderOut(nullptr);
    return code;
}

}
