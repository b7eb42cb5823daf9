// How a window's picture is brought up to date.

#include <cmath>

#include "platform/appkit/Drawing.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/NativeClass.h"
#include "platform/quartz/Region.h"

namespace AppKit {

namespace {

/// More pieces than this are drawn as one.
constexpr std::size_t kManyRectangles = 32;

}

void Window::Invalidate(const Rect& rect) {
    if (rect.IsEmpty())
        return;
    const int height = GetScreenFrame().height;
    const int left = static_cast<int>(std::floor(rect.origin.x));
    const int top = height - static_cast<int>(std::ceil(rect.GetTop()));
    m_dirty->Union(Quartz::IntRectangle{left, top, static_cast<int>(std::ceil(rect.GetRight())) - left,
                                        height - static_cast<int>(std::floor(rect.origin.y)) - top});
}

void Window::Display(const Rect* within) {
    if (!m_visible || m_drawing || m_isForeign)
        return;
    const Quartz::IntRectangle frame = GetScreenFrame();
    if (!m_picture || m_picture->GetWidth() != frame.width || m_picture->GetHeight() != frame.height) {
        m_picture = Quartz::Context::CreateWindow(frame.width, frame.height);
        m_dirty = Quartz::Region::Create({0, 0, frame.width, frame.height});
        if (!m_picture)
            return;
    }
    const Quartz::IntRectangle whole{0, 0, m_picture->GetWidth(), m_picture->GetHeight()};
    const Quartz::Ref<Quartz::Region> area = m_dirty->Copy();
    area->Intersect(whole);
    if (within) {
        const int left = static_cast<int>(std::floor(within->origin.x));
        const int bottom = static_cast<int>(std::floor(within->origin.y));
        const int top = static_cast<int>(std::ceil(within->GetTop()));
        area->Intersect(
            Quartz::IntRectangle{left, whole.height - top, static_cast<int>(std::ceil(within->GetRight())) - left, top - bottom});
    }
    if (area->IsEmpty())
        return;
    if (area->GetRectangles().size() > kManyRectangles)
        area->Union(area->GetBounds());
    const std::vector<Quartz::IntRectangle> pieces = area->GetRectangles();
    for (const Quartz::IntRectangle& piece : pieces)
        m_dirty->Subtract(piece);

    const Ref<Window> keep(this);
    const AutoreleasePool pool;
    std::vector<Rect> dirty;
    std::vector<Quartz::Rectangle> clip;
    for (const Quartz::IntRectangle& piece : pieces) {
        const int bottom = whole.height - piece.y - piece.height;
        dirty.push_back(Rect(static_cast<float>(piece.x), static_cast<float>(bottom), static_cast<float>(piece.width),
                             static_cast<float>(piece.height)));
        clip.push_back({double(piece.x), double(bottom), double(piece.width), double(piece.height)});
    }

    // A handler may give the window another size, and so another picture, while it draws into this one.
    const Quartz::Ref<Quartz::Context> context = m_picture;
    m_drawing = true;
    context->SaveState();
    context->ClipToRectangles(clip);
    Drawing::Fill(*context, {{}, m_frame.size}, Drawing::kWindowColor);
    if (m_style & kTitled)
        DrawTitleBar(*context);
    if (m_contentView)
        DrawView(*Ref<View>(m_contentView), dirty);
    context->RestoreState();
    m_drawing = false;
    if (m_backendWindow && context == m_picture)
        m_backendWindow->Present(*context, *area);
}

void Window::DrawTitleBar(Quartz::Context& context) {
    const Rect bar(0, m_frame.size.height - kTitleHeight, m_frame.size.width, kTitleHeight);
    if (context.GetClipBounds().y + context.GetClipBounds().height <= bar.origin.y)
        return;
    Drawing::Fill(context, bar, {0.83, 0.83, 0.83, 1});
    Drawing::Fill(context, Rect(0, bar.origin.y, bar.size.width, 1), Drawing::kBorderColor);
    if ((m_style & kClosable) && !m_buttons[0]->IsHidden()) {
        const Rect button = m_buttons[0]->GetFrame();
        Drawing::DrawBox(context, button, {0.93, 0.42, 0.37, 1}, {0.75, 0.3, 0.27, 1}, button.size.width / 2);
    }
    const float margin = 30;
    Drawing::DrawText(context, m_title, Drawing::GetSystemFont(), Drawing::kTextColor,
                      Rect(margin, bar.origin.y, std::max(bar.size.width - 2 * margin, 0.0f), bar.size.height),
                      Drawing::EAlign::Center);
}

void Window::DrawView(View& view, const std::vector<Rect>& dirty) {
    // What was drawn before it may have taken it away.
    if (view.m_window != this || view.m_hidden || view.m_alpha <= 0)
        return;
    std::vector<Rect> own;
    Rect all;
    for (const Rect& rect : dirty)
        if (const Rect inside = Intersect(rect, view.m_frame); !inside.IsEmpty()) {
            own.push_back(view.FromSuperview(inside));
            all = Unite(all, own.back());
        }
    if (own.empty())
        return;

    const Quartz::Ref<Quartz::Context> context = m_picture;
    const Rect bounds = view.GetBounds();
    context->SaveState();
    context->Translate(view.m_frame.origin.x, view.m_frame.origin.y);
    if (view.IsFlipped() != (view.m_superview && view.m_superview->IsFlipped())) {
        context->Translate(0, bounds.size.height);
        context->Scale(1, -1);
    }
    context->Translate(-bounds.origin.x, -bounds.origin.y);
    context->ClipToRectangle({bounds.origin.x, bounds.origin.y, bounds.size.width, bounds.size.height});
    const bool isLayer = view.m_alpha < 1;
    if (isLayer) {
        context->SetAlpha(view.m_alpha);
        context->BeginTransparencyLayer();
    }

    view.m_rectsBeingDrawn = &own;
    Send(&view, "lockFocus"_sel);
    context->SaveState();
    Send(&view, "drawRect:"_sel, all);
    context->RestoreState();
    Send(&view, "unlockFocus"_sel);
    view.m_rectsBeingDrawn = nullptr;
    for (const Ref<View>& child : std::vector<Ref<View>>(view.m_subviews))
        DrawView(*child, own);

    if (isLayer)
        context->EndTransparencyLayer();
    context->RestoreState();
}

void Window::PresentAll() {
    if (m_backendWindow && m_picture)
        m_backendWindow->Present(*m_picture, *Quartz::Region::Create({0, 0, m_picture->GetWidth(), m_picture->GetHeight()}));
}

}
