#include "gui/lightwidgets/LightWidget.h"

#include <algorithm>

#include "core/StdIterators.h"
#include "graphics/Bitmap.h"
#include "graphics/IDrawSurface.h"
#include "graphics/Simple2DRegion.h"
#include "gui/Cursor.h"
#include "gui/IWidget.h"
#include "gui/lightwidgets/IInputManager.h"
#include "gui/osx/NativeWindow.h"
#include "gui/osx/NativeView.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;
using Graphics::IDrawSurface;
using Graphics::ISimple2DRegion;

namespace {

C2DVector Into(const ILightWidget& widget) {
    return C2DVector(widget.GetPosition()).Negate();
}

C2DRectangle GetArea(const ILightWidget& widget) {
    return {widget.GetPosition(), widget.GetGraphics().GetSize()};
}

/// Cuts from `area` what the widget covers of it. Both count in the parent's coordinates.
void Uncover(C2DRectangle& area, const ILightWidget& widget, const C2DRectangle& parentArea) {
    if (!widget.IsShown())
        return;
    const C2DRectangle covered = GetArea(widget).Intersection(parentArea);
    if (!widget.IsTransparent()) {
        area.Exclude(covered);
        return;
    }
    // Only what lies in it may cover something, unless all of it is translucent.
    if (widget.GetAlpha() < 1.0f || area.Intersection(covered).IsEmpty())
        return;
    area += Into(widget);
    C2DRectangle inner = covered;
    inner += Into(widget);
    const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> child(widget.GetChildren());
    for (child->First(); !child->IsEnd() && !area.IsEmpty(); child->Next())
        Uncover(area, *child->Get(), inner);
    area += C2DVector(widget.GetPosition());
}

}

/// Draws a widget with all that is in it.
class CLightWidget::CRecursiveGraphics : public Graphics::I2DGraphics {
public:
    explicit CRecursiveGraphics(CLightWidget& widget) : m_widget(widget) { m_widget.m_redrawRectEvent.AddListener(m_onRedraw); }
    ~CRecursiveGraphics() override { m_widget.m_redrawRectEvent.RemoveListener(&m_onRedraw); }

    Core::TIArgEventProvider<const C2DRectangle&>& GetRedrawEvent() const override { return m_redrawEvent; }
    bool IsTransparent() const override { return GetContent().IsTransparent(); }
    C2DSize GetSize() const override { return GetContent().GetSize(); }
    Core::IEventProvider& GetSizeEvent() const override { return GetContent().GetSizeEvent(); }
    void SetSize(const C2DSize& size) override { GetContent().SetSize(size); }

    bool HitTest(const C2DPoint& point) const override {
        if (GetContent().HitTest(point))
            return true;
        return std::any_of(m_widget.m_children.begin(), m_widget.m_children.end(), [&point](const SChild& child) {
            C2DPoint inner = point;
            return child.widget->GetRecursiveGraphics().HitTest(inner += Into(*child.widget));
        });
    }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override {
        const C2DRectangle all({}, GetSize());
        const int alpha = static_cast<int>(m_widget.GetAlpha() * 255.0f + 0.5f);
        if (!m_widget.m_shown || alpha == 0 || all.IsEmpty())
            return;
        const C2DRectangle drawn = region ? region->GetBoundsWithin(all) : all;
        surface.SaveState();
        surface.ClipToRectangle(drawn);
        if (!m_buffering && alpha == 255) {
            region ? DrawContent(surface, *region) : DrawContent(surface, Graphics::CSimple2DRegion(all));
        } else if (UpdateBitmap(m_buffering ? all : drawn)) {
            if (m_widget.IsTransparent())
                surface.DrawBitmapAlpha(*m_bitmap, drawn.position, drawn.position, drawn.size, static_cast<std::uint8_t>(alpha));
            else
                surface.DrawBitmap(*m_bitmap, drawn.position, drawn.position, drawn.size);
        }
        surface.RestoreState();
    }

    void SetBuffering(bool buffering) {
        if (buffering == m_buffering)
            return;
        m_buffering = buffering;
        // One that was made for fading holds only the part that was drawn last.
        m_bitmap.reset();
    }
    bool IsBuffering() const { return m_buffering; }
    void SetDirty() { m_dirty = true; }

private:
    Graphics::I2DGraphics& GetContent() const { return m_widget.GetGraphics(); }

    void OnRedraw(const C2DRectangle& rectangle) {
        m_dirty = true;
        m_redrawEvent.Notify(rectangle);
    }

    /// Brings a part of the bitmap up to date; false when there is none.
    bool UpdateBitmap(const C2DRectangle& part) {
        const C2DSize size = GetSize();
        if (!m_bitmap || m_bitmap->GetSize() != size) {
            m_bitmap = std::make_unique<Graphics::CDIBBitmap>(size, 32);
            m_dirty = true;
        }
        if (m_buffering && !m_dirty)
            return true;
        if (m_widget.IsTransparent())
            m_bitmap->Clear();
        const std::unique_ptr<IDrawSurface> surface(m_bitmap->CreateDrawSurface());
        if (!surface)
            return false;
        // Drawing may invalidate the widget, which then counts for the next time.
        m_dirty = false;
        DrawContent(*surface, Graphics::CSimple2DRegion(part));
        return true;
    }

    void DrawContent(IDrawSurface& surface, const ISimple2DRegion& region) {
        GetContent().Draw(surface, &region);
        for (const SChild& child : m_widget.m_children) {
            if (!child.widget->IsShown())
                continue;
            const std::unique_ptr<ISimple2DRegion> part(region.Clone());
            part->Offset(Into(*child.widget));
            part->Intersect({{}, child.widget->GetGraphics().GetSize()});
            if (part->IsEmpty())
                continue;
            const C2DVector offset(child.widget->GetPosition());
            surface.Translate(offset);
            child.widget->GetRecursiveGraphics().Draw(surface, part.get());
            surface.Translate(C2DVector(offset).Negate());
        }
    }

    CLightWidget& m_widget;
    mutable Core::TArgEventProvider<const C2DRectangle&> m_redrawEvent;
    Core::TArgCommand<CRecursiveGraphics, const C2DRectangle&> m_onRedraw{this, &CRecursiveGraphics::OnRedraw};
    bool m_buffering = false;
    std::unique_ptr<Graphics::CDIBBitmap> m_bitmap;
    bool m_dirty = true;
};

/// Keeps the widget's state, then lets the derived class react, then tells listeners.
class CLightWidget::CLightMouseTarget : public IMouseTarget {
public:
    explicit CLightMouseTarget(CLightWidget& widget) : m_widget(widget) {}

    void OnLeftButtonDown(const IMouseEvent& event) override { Press(&IMouseTarget::OnLeftButtonDown, event); }
    void OnLeftButtonUp(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftButtonUp, event); }
    void OnLeftClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftClick, event); }
    void OnLeftDoubleClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftDoubleClick, event); }
    void OnRightButtonDown(const IMouseEvent& event) override { Press(&IMouseTarget::OnRightButtonDown, event); }
    void OnRightButtonUp(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightButtonUp, event); }
    void OnRightClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightClick, event); }
    void OnRightDoubleClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightDoubleClick, event); }
    void OnMouseMove(const IMouseEvent& event) override { Pass(&IMouseTarget::OnMouseMove, event); }
    void OnMouseDrag(const IMouseEvent& event) override { Pass(&IMouseTarget::OnMouseDrag, event); }
    void OnMouseWheel(const IMouseWheelEvent& event) override { Pass(&IMouseTarget::OnMouseWheel, event); }

    void OnMouseEnter(const IMouseEvent& event) override {
        const Core::CLifeWatch life(m_widget.m_life);
        m_widget.SetPointerOver(true);
        if (!Pass(&IMouseTarget::OnMouseEnter, event))
            return;
        m_widget.m_mouseInsideEvent.Notify();
        if (!life.IsOver() && m_widget.m_autoFocus && OSX::IsKeyWindow(m_widget.GetOwningWindow()))
            m_widget.SetFocus(true);
    }
    void OnMouseHover(const IMouseEvent& event) override {
        m_widget.SetPointerOver(true);
        if (Pass(&IMouseTarget::OnMouseHover, event))
            m_widget.m_pointEvent.Notify(event.GetPosition());
    }
    void OnMouseLeave(const IEvent& event) override {
        m_widget.SetPointerOver(false);
        if (Pass(&IMouseTarget::OnMouseLeave, event))
            m_widget.m_mouseInsideEvent.Notify();
    }

private:
    /// False when the widget is gone afterwards, and this target with it.
    template <class Event>
    bool Pass(void (IMouseTarget::*operation)(const Event&), const Event& event) {
        CLightWidget& widget = m_widget;
        const Core::CLifeWatch life(widget.m_life);
        if (IMouseTarget* target = widget.GetMouseDelegate())
            (target->*operation)(event);
        if (!life.IsOver())
            widget.m_nativeEvent.Notify(event);
        return !life.IsOver();
    }

    void Press(void (IMouseTarget::*operation)(const IMouseEvent&), const IMouseEvent& event) {
        m_widget.SetPointerOver(true);
        if (Pass(operation, event))
            m_widget.SetFocus(true);
    }

    CLightWidget& m_widget;
};

class CLightWidget::CLightKeyboardTarget : public IKeyboardTarget {
public:
    explicit CLightKeyboardTarget(CLightWidget& widget) : m_widget(widget) {}

    void OnKeyDown(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyDown, event); }
    void OnKeyUp(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyUp, event); }
    void OnKeyNotification(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyNotification, event); }
    bool AcceptsKey(const IKeyEvent& event) override {
        CLightWidget& widget = m_widget;
        const Core::CLifeWatch life(widget.m_life);
        IKeyboardTarget* target = widget.GetKeyboardDelegate();
        const bool accepted = target && target->AcceptsKey(event);
        if (!life.IsOver())
            widget.m_nativeEvent.Notify(event);
        return accepted;
    }
    void OnFocusIn(const IEvent& event) override { ChangeFocus(&IKeyboardTarget::OnFocusIn, event); }
    void OnFocusOut(const IEvent& event) override { ChangeFocus(&IKeyboardTarget::OnFocusOut, event); }

private:
    template <class Event>
    bool Pass(void (IKeyboardTarget::*operation)(const Event&), const Event& event) {
        CLightWidget& widget = m_widget;
        const Core::CLifeWatch life(widget.m_life);
        if (IKeyboardTarget* target = widget.GetKeyboardDelegate())
            (target->*operation)(event);
        if (!life.IsOver())
            widget.m_nativeEvent.Notify(event);
        return !life.IsOver();
    }

    void ChangeFocus(void (IKeyboardTarget::*operation)(const IEvent&), const IEvent& event) {
        m_widget.UpdateState();
        if (Pass(operation, event))
            m_widget.m_focusEvent.Notify();
    }

    CLightWidget& m_widget;
};

CLightWidget::CLightWidget()
    : m_keyboardTarget(std::make_unique<CLightKeyboardTarget>(*this)),
      m_mouseTarget(std::make_unique<CLightMouseTarget>(*this)),
      m_recursiveGraphics(std::make_unique<CRecursiveGraphics>(*this)) {
    SetCursor(std::unique_ptr<ICursor>(CCursor::CreateSystemCursor(ESystemCursor::Normal)).get());
}

CLightWidget::~CLightWidget() {
    RemoveAllChildren();
}

void CLightWidget::ConnectGraphics() {
    m_lastSize = GetSize();
    GetGraphics().GetRedrawEvent().AddListener(m_onGraphicsRedraw);
    GetGraphics().GetSizeEvent().AddListener(m_onGraphicsSize);
}

void CLightWidget::DisconnectGraphics() {
    if (m_parent)
        m_parent->RemoveChild(this);
    GetGraphics().GetRedrawEvent().RemoveListener(&m_onGraphicsRedraw);
    GetGraphics().GetSizeEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onGraphicsSize));
}

void CLightWidget::OnGraphicsSize() {
    InvalidateRect({{}, m_lastSize});
    Invalidate();
    m_lastSize = GetSize();
    m_sizeEvent.Notify();
}

void CLightWidget::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    m_enabled = enabled;
    UpdateState();
    m_enableEvent.Notify();
}

C2DSize CLightWidget::GetSize() const {
    return GetGraphics().GetSize();
}

void CLightWidget::SetSize(const C2DSize& size) {
    GetGraphics().SetSize(size);
}

NativeObject* CLightWidget::GetOwningWindow() const {
    const IWidget* host = GetHostWidget();
    return host ? host->GetOwningWindow() : nullptr;
}

void CLightWidget::Show(bool show) {
    if (show == m_shown)
        return;
    Invalidate();
    m_shown = show;
    Invalidate();
    m_showEvent.Notify();
}

bool CLightWidget::IsVisible() const {
    const IWidget* host = m_shown ? GetHostWidget() : nullptr;
    return host && host->IsVisible();
}

void CLightWidget::SetPosition(const C2DPoint& position) {
    if (position == m_position)
        return;
    Invalidate();
    m_position = position;
    Invalidate();
    NotifyHostPositionChanged();
}

void CLightWidget::Move(const C2DVector& offset) {
    C2DPoint position = m_position;
    SetPosition(position += offset);
}

void CLightWidget::BringToFront() {
    if (m_parent)
        m_parent->BringChildToFront(*this);
}

bool CLightWidget::IsTransparent() const {
    return GetGraphics().IsTransparent() || GetAlpha() < 1.0f;
}

void CLightWidget::SetFocus(bool focus) {
    IInputManager* inputManager = GetInputManager();
    if (!inputManager)
        return;
    if (focus)
        inputManager->SetFocus(this);
    else if (HasFocus())
        inputManager->SetFocus(nullptr);
}

bool CLightWidget::HasFocus() const {
    const IInputManager* inputManager = GetInputManager();
    return inputManager && inputManager->GetFocus() == this;
}

void CLightWidget::SetAlpha(float alpha) {
    if (!StoreAlpha(alpha))
        return;
    Invalidate();
    m_alphaEvent.Notify();
}

void CLightWidget::SetMouseFlag(bool autoFocus) {
    m_autoFocus = autoFocus;
    if (autoFocus && m_mouseInside)
        SetFocus(true);
}

bool CLightWidget::HitTest(const C2DPoint& point) const {
    return GetGraphics().HitTest(point);
}

void CLightWidget::InvalidateRect(const C2DRectangle& rectangle) {
    if (rectangle.IsEmpty())
        return;
    if (!IsVisible()) {
        // Nothing is painted, but the bitmaps that are kept are out of date when the native widget is shown again.
        m_recursiveGraphics->SetDirty();
        if (m_shown && m_parent)
            m_parent->InvalidateRect(rectangle);
        return;
    }
    if (m_parent) {
        const C2DRectangle parentArea({}, m_parent->GetGraphics().GetSize());
        C2DRectangle area = rectangle;
        area += C2DVector(m_position);
        area = area.Intersection(parentArea);
        const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> sibling(m_parent->GetChildren());
        for (sibling->Last(); !sibling->IsEnd() && sibling->Get() != this && !area.IsEmpty(); sibling->Previous())
            Uncover(area, *sibling->Get(), parentArea);
        m_parent->InvalidateRect(area);
    } else {
        GetHostWidget()->InvalidateRect(rectangle);
    }
    m_redrawRectEvent.Notify(rectangle);
    m_redrawEvent.Notify();
}

void CLightWidget::Invalidate() {
    InvalidateRect({{}, GetSize()});
}

C2DPoint CLightWidget::GetHostPosition() const {
    if (m_host)
        return {};
    C2DPoint position = m_position;
    if (m_parent)
        position += C2DVector(m_parent->GetHostPosition());
    return position;
}

void CLightWidget::NotifyHostPositionChanged() {
    m_moveEvent.Notify();
    for (std::size_t i = 0; i < m_children.size(); ++i)
        m_children[i].widget->NotifyHostPositionChanged();
}

IWidget* CLightWidget::GetHostWidget() const {
    return m_parent ? m_parent->GetHostWidget() : m_host;
}

IInputManager* CLightWidget::GetInputManager() const {
    return m_parent ? m_parent->GetInputManager() : m_inputManager;
}

void CLightWidget::SetHost(IWidget* host, IInputManager* inputManager) {
    if (m_parent)
        m_parent->RemoveChild(this);
    m_host = host;
    m_inputManager = inputManager;
}

void CLightWidget::SetParent(ILightWidget* parent, bool owned) {
    if (parent != m_parent) {
        if (m_parent)
            m_parent->RemoveChild(this);
        m_parent = parent;
        if (parent)
            parent->AddChild(this, owned);
    }
    m_host = nullptr;
    m_inputManager = nullptr;
}

std::vector<CLightWidget::SChild>::iterator CLightWidget::FindChild(const ILightWidget* child) {
    return std::find_if(m_children.begin(), m_children.end(), [child](const SChild& entry) { return entry.widget == child; });
}

void CLightWidget::AddChild(ILightWidget* child, bool owned) {
    if (!child)
        return;
    child->SetParent(this, owned);
    const auto found = FindChild(child);
    if (found != m_children.end()) {
        found->owned = owned;
        return;
    }
    m_children.push_back({child, owned});
    InvalidateRect(GetArea(*child));
}

bool CLightWidget::RemoveChild(ILightWidget* child) {
    if (FindChild(child) == m_children.end())
        return false;
    if (IInputManager* inputManager = GetInputManager())
        inputManager->ReleaseWidget(*child);
    // Whoever lost the focus or the pointer may have removed it, too.
    const auto found = FindChild(child);
    if (found == m_children.end())
        return false;
    const bool owned = found->owned;
    m_children.erase(found);
    child->SetParent(nullptr, true);
    InvalidateRect(GetArea(*child));
    return owned;
}

void CLightWidget::RemoveAllChildren() {
    while (!m_children.empty()) {
        ILightWidget* child = m_children.front().widget;
        if (RemoveChild(child))
            delete child;
    }
}

void CLightWidget::BringChildToFront(ILightWidget& child) {
    const auto found = FindChild(&child);
    if (found == m_children.end())
        return;
    std::rotate(found, found + 1, m_children.end());
    child.Invalidate();
}

Containers::I2WaysIterator<ILightWidget>* CLightWidget::GetChildren() const {
    return new Containers::TStd2WaysIterator<ILightWidget, const std::vector<SChild>, SGetWidget>(m_children);
}

Graphics::I2DGraphics& CLightWidget::GetRecursiveGraphics() {
    return *m_recursiveGraphics;
}

IKeyboardTarget& CLightWidget::GetKeyboardTarget() {
    return *m_keyboardTarget;
}

IMouseTarget& CLightWidget::GetMouseTarget() {
    return *m_mouseTarget;
}

void CLightWidget::SetOffscreenBuffering(bool buffering) {
    m_recursiveGraphics->SetBuffering(buffering);
}

bool CLightWidget::IsOffscreenBuffering() const {
    return m_recursiveGraphics->IsBuffering();
}

void CLightWidget::SetPointerOver(bool over) {
    m_mouseInside = over;
    UpdateState();
}

void CLightWidget::UpdateState() {
    m_state.SetValue(!m_enabled      ? EWidgetState::Disabled
                     : m_mouseInside ? EWidgetState::PointerOver
                     : HasFocus()    ? EWidgetState::Focused
                                     : EWidgetState::Normal);
}

C2DPoint CLightWidget::GetScreenPosition() const {
    if (!GetHostWidget())
        return {};
    C2DPoint position;
    ClientToScreen(position);
    return position;
}

void CLightWidget::ClientToScreen(C2DPoint& point) const {
    if (const IWidget* host = GetHostWidget()) {
        point += C2DVector(GetHostPosition());
        OSX::ViewToScreen(host->GetNativeHandle(), point);
    }
}

bool CreateWidgetInHost(ICreatableWidget& widget, const ILightWidget& place) {
    IWidget* host = place.GetHostWidget();
    if (!host)
        return false;
    widget.Move(C2DVector(place.GetHostPosition()));
    return widget.Create(*host);
}

C2DRectangle GetVisibleRectInHost(const ILightWidget& widget) {
    C2DRectangle visible(widget.GetHostPosition(), widget.GetSize());
    for (const ILightWidget* parent = widget.GetParent(); parent; parent = parent->GetParent())
        visible = visible.Intersection({parent->GetHostPosition(), parent->GetSize()});
    return visible;
}

}
