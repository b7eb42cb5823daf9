// The tip that appears where the pointer rests.

#include <algorithm>
#include <cmath>

#include "platform/appkit/Application.h"
#include "platform/appkit/Drawing.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

constexpr double kToolTipDelay = 0.8;

/// What a tool tip's window shows.
class TipView final : public View {
public:
    static constexpr const char* kClassName = "TipView";
    void Draw(Rect) {
        Quartz::Context& context = *GetDrawingContext();
        Drawing::DrawBox(context, GetBounds(), {1, 1, 0.86, 1}, Drawing::kBorderColor);
        Rect place(kMarginX, GetBounds().size.height - kMarginY, GetBounds().size.width - kMarginX, kLineHeight);
        for (const std::string& line : lines) {
            place.origin.y -= kLineHeight;
            Drawing::DrawText(context, line, Drawing::GetSystemFont(), Drawing::kTextColor, place);
        }
    }

    /// Answers the size that it needs.
    Size SetText(const std::string& shown) {
        text = shown;
        lines = Drawing::WrapText(text, Drawing::GetSystemFont(), kLongestLine);
        float width = 0;
        for (const std::string& line : lines)
            width = std::max(width, std::ceil(Drawing::GetTextWidth(line, Drawing::GetSystemFont())));
        return {width + 2 * kMarginX, kLineHeight * static_cast<float>(lines.size()) + 2 * kMarginY};
    }

    std::string text;
    std::vector<std::string> lines;

private:
    static constexpr float kLongestLine = 340;
    static constexpr float kLineHeight = 17;
    static constexpr float kMarginX = 6;
    static constexpr float kMarginY = 3;
};
const NativeClass<TipView> tipViewClass("NSView", {Method<&TipView::Draw>("drawRect:")});

}

bool Window::HasToolTips() const {
    const auto hasTips = [](const auto& self, const View& view) -> bool {
        return !view.m_toolTips.empty() ||
               std::any_of(view.m_subviews.begin(), view.m_subviews.end(), [&](const Ref<View>& child) { return self(self, *child); });
    };
    return m_contentView && hasTips(hasTips, *m_contentView);
}

std::string Window::FindToolTip(Point point) {
    const Ref<Window> keep(this);
    std::string text;
    const auto find = [&](const auto& self, View& view) -> bool {
        const std::vector<Ref<View>> children = view.m_subviews;
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (self(self, **child))
                return true;
        for (const View::ToolTip& tip : std::vector<View::ToolTip>(view.m_toolTips)) {
            if (!ContainsPixel(view.GetVisibleInWindow(tip.rect), point))
                continue;
            text = GetText(Send<Object*>(tip.owner, "view:stringForToolTip:point:userData:"_sel, &view, tip.tag,
                                         view.ConvertPointFrom(point, nullptr), tip.userData));
            if (!text.empty())
                return true;
        }
        return false;
    };
    if (m_contentView)
        find(find, *Ref<View>(m_contentView));
    return text;
}

void Application::ExpectToolTip() {
    m_restPosition = m_pointer;
    if (m_toolTipTimer)
        RunLoop::GetCurrent().RemoveTimer(*m_toolTipTimer);
    m_toolTipTimer = nullptr;
    if (!m_hovered || !m_hovered->HasToolTips())
        return;
    m_toolTipTimer = Timer::Create(
        GetTime() + kToolTipDelay, 0, [](Timer&, void*) { Get().ShowToolTip(); }, nullptr);
    RunLoop::GetCurrent().AddTimer(*m_toolTipTimer, kAllModes);
}

void Application::ShowToolTip() {
    const Ref<Window> window(m_hovered);
    const std::string text = window ? window->FindToolTip(window->ConvertScreenToBase(GetMouseLocation())) : "";
    if (text.empty())
        return;
    const Ref<TipView> view = Make<TipView>();
    const auto [width, height] = view->SetText(text);
    const Point pointer = GetMouseLocation();
    m_toolTip = Make<Window>();
    const float x = std::max(std::min(pointer.x, static_cast<float>(GetScreen().width) - width), 0.0f);
    // Never under the pointer, which would end it at once.
    const float y = pointer.y >= 20 + height ? pointer.y - 20 - height : pointer.y + 8;
    m_toolTip->Init(Rect(x, y, width, height), kBorderless, 2, true);
    m_toolTip->SetContentView(view);
    m_toolTip->SetLevel(kPopUpMenuLevel);
    m_toolTip->SetTransient(true);
    m_toolTip->OrderFront(nullptr);
}

void Application::HideToolTip() {
    if (m_toolTipTimer)
        RunLoop::GetCurrent().RemoveTimer(*std::exchange(m_toolTipTimer, nullptr));
    if (const Ref<Window> tip = std::exchange(m_toolTip, nullptr))
        tip->OrderOut(nullptr);
}

std::string Application::GetToolTipText() const {
    const TipView* const view = m_toolTip ? Cast<TipView>(m_toolTip->GetContentView()) : nullptr;
    return view ? view->text : "";
}

}
