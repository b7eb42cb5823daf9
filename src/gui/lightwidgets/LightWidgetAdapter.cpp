#include "gui/lightwidgets/LightWidgetAdapter.h"

#include "gui/Events.h"
#include "gui/lightwidgets/ILightWidget.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DVector;
using Private::CDummyEvent;
using Private::CEvent;
using Private::CTranslatedMouseEvent;

namespace {

/// The topmost light widget at a point of `widget` that takes the mouse. Left and upper edges of children belong to what lies below.
ILightWidget* FindWidgetAt(ILightWidget& widget, const C2DPoint& point) {
    const std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> child(widget.GetChildren());
    for (child->Last(); !child->IsEnd(); child->Previous()) {
        ILightWidget& inner = *child->Get();
        const C2DRectangle area(inner.GetPosition(), inner.GetGraphics().GetSize());
        if (!inner.IsShown() || !area.Contains(point) || point.x == area.position.x || point.y == area.position.y)
            continue;
        C2DPoint inside = point;
        if (ILightWidget* found = FindWidgetAt(inner, inside += C2DVector(area.position).Negate()))
            return found;
    }
    return widget.IsEnabled() && widget.IsHitTestEnabled() && widget.HitTest(point) ? &widget : nullptr;
}

CTranslatedMouseEvent Translate(const IMouseEvent& event, const ILightWidget& widget) {
    return CTranslatedMouseEvent(event, C2DVector(widget.GetHostPosition()).Negate());
}

bool IsOver(const IMouseEvent& event, const ILightWidget& widget) {
    const C2DPoint point = Translate(event, widget).GetPosition();
    return C2DRectangle({}, widget.GetSize()).Contains(point) && widget.HitTest(point);
}

}

/// Which light widgets the input goes to. Any handler may take some of them out of the tree, or destroy the adapter.
class CLightWidgetAdapter::CInputManager : public IInputManager {
public:
    explicit CInputManager(CLightWidgetAdapter& adapter) : m_adapter(&adapter) {}

    ILightWidget* SetFocus(ILightWidget* widget) override {
        ILightWidget* previous = std::exchange(m_focus, widget);
        if (previous && previous != widget)
            previous->GetKeyboardTarget().OnFocusOut(CDummyEvent());
        // That one may have moved the focus on.
        if (m_focus != widget || !m_adapter)
            return previous;
        // The platform's answer brings OnFocusIn.
        if (m_adapter->HasFocus() != (widget != nullptr))
            m_adapter->SetFocus(widget != nullptr);
        else if (widget)
            widget->GetKeyboardTarget().OnFocusIn(CDummyEvent());
        return previous;
    }
    ILightWidget* GetFocus() const override { return m_focus; }
    ILightWidget* SetCapture(ILightWidget* widget) override { return std::exchange(m_capture, widget); }
    ILightWidget* GetCapture() const override { return m_capture; }
    bool IsCapture(const ILightWidget* widget) const override { return widget == m_capture; }

    void ReleaseWidget(ILightWidget& widget) override {
        const auto isInside = [&widget](const ILightWidget* inner) {
            while (inner && inner != &widget)
                inner = inner->GetParent();
            return inner != nullptr;
        };
        if (isInside(m_capture))
            m_capture = nullptr;
        if (isInside(m_hovered))
            Leave(CDummyEvent());
        if (isInside(m_focus))
            SetFocus(nullptr);
    }

    /// The platform has given the keyboard to somebody else.
    void OnFocusLost() {
        m_capture = nullptr;
        if (ILightWidget* previous = std::exchange(m_focus, nullptr))
            previous->GetKeyboardTarget().OnFocusOut(CDummyEvent());
    }

    /// The adapter is going.
    void Close() {
        m_adapter = nullptr;
        m_focus = m_capture = m_hovered = nullptr;
    }

    ILightWidget* FindAt(const C2DPoint& point) const {
        ILightWidget* root = m_adapter ? m_adapter->GetRootLightWidget() : nullptr;
        return root && root->IsVisible() ? FindWidgetAt(*root, point) : nullptr;
    }
    /// The one that gets all of the mouse, or the one under the pointer.
    ILightWidget* GetTarget(const IMouseEvent& event) const { return m_capture ? m_capture : FindAt(event.GetPosition()); }

    ILightWidget* GetHovered() const { return m_hovered; }
    void Enter(ILightWidget& widget, const IMouseEvent& event) {
        m_hovered = &widget;
        widget.GetMouseTarget().OnMouseEnter(Translate(event, widget));
    }
    void Leave(const IEvent& event) {
        if (ILightWidget* left = std::exchange(m_hovered, nullptr))
            left->GetMouseTarget().OnMouseLeave(event);
    }

private:
    CLightWidgetAdapter* m_adapter;
    ILightWidget* m_focus = nullptr;
    ILightWidget* m_capture = nullptr;
    /// The last one that got OnMouseEnter, until it gets OnMouseLeave.
    ILightWidget* m_hovered = nullptr;
};

class CLightWidgetAdapter::CMouseTarget : public IMouseTarget {
public:
    explicit CMouseTarget(std::shared_ptr<CInputManager> manager) : m_manager(std::move(manager)) {}

    void OnLeftButtonDown(const IMouseEvent& event) override { Press(&IMouseTarget::OnLeftButtonDown, event); }
    void OnLeftButtonUp(const IMouseEvent& event) override {
        Release(&IMouseTarget::OnLeftButtonUp, &IMouseTarget::OnLeftClick, event);
    }
    /// Clicks are made from the releases.
    void OnLeftClick(const IMouseEvent&) override {}
    void OnLeftDoubleClick(const IMouseEvent& event) override {
        Tell(m_manager->FindAt(event.GetPosition()), &IMouseTarget::OnLeftDoubleClick, event);
    }
    void OnRightButtonDown(const IMouseEvent& event) override { Press(&IMouseTarget::OnRightButtonDown, event); }
    void OnRightButtonUp(const IMouseEvent& event) override {
        Release(&IMouseTarget::OnRightButtonUp, &IMouseTarget::OnRightClick, event);
    }
    void OnRightClick(const IMouseEvent&) override {}
    void OnRightDoubleClick(const IMouseEvent& event) override {
        Tell(m_manager->GetTarget(event), &IMouseTarget::OnRightDoubleClick, event);
    }

    void OnMouseEnter(const IMouseEvent& event) override {
        const std::shared_ptr<CInputManager> manager = m_manager;
        manager->Leave(CEvent(event.GetNativeEvent()));
        if (ILightWidget* widget = manager->FindAt(event.GetPosition()))
            manager->Enter(*widget, event);
    }

    void OnMouseMove(const IMouseEvent& event) override {
        const std::shared_ptr<CInputManager> manager = m_manager;
        const ILightWidget* capture = manager->GetCapture();
        const bool hasLeftCapture = capture && capture->IsMouseInside() && !IsOver(event, *capture);
        if (hasLeftCapture || manager->GetHovered() != manager->GetTarget(event)) {
            manager->Leave(CEvent(event.GetNativeEvent()));
        } else {
            Tell(manager->GetHovered(), &IMouseTarget::OnMouseMove, event);
            return;
        }
        ILightWidget* target = manager->GetTarget(event);
        if (target && manager->IsCapture(target) && !IsOver(event, *target))
            Tell(target, &IMouseTarget::OnMouseMove, event);
        else if (target)
            manager->Enter(*target, event);
    }

    void OnMouseHover(const IMouseEvent& event) override {
        Tell(m_manager->FindAt(event.GetPosition()), &IMouseTarget::OnMouseHover, event);
    }
    void OnMouseLeave(const IEvent& event) override { m_manager->Leave(event); }

    void OnMouseDrag(const IMouseEvent& event) override {
        const std::shared_ptr<CInputManager> manager = m_manager;
        ILightWidget* dragged = manager->GetCapture();
        if (!dragged)
            return;
        if (!manager->GetHovered() && IsOver(event, *dragged))
            manager->Enter(*dragged, event);
        if (manager->IsCapture(dragged))
            Tell(dragged, &IMouseTarget::OnMouseDrag, event);
        if (manager->IsCapture(dragged) && manager->GetHovered() == dragged && !IsOver(event, *dragged))
            manager->Leave(CEvent(event.GetNativeEvent()));
    }

    void OnMouseWheel(const IMouseWheelEvent& event) override {
        if (ILightWidget* focus = m_manager->GetFocus())
            focus->GetMouseTarget().OnMouseWheel(event);
    }

private:
    using MouseOperation = void (IMouseTarget::*)(const IMouseEvent&);

    static void Tell(ILightWidget* widget, MouseOperation operation, const IMouseEvent& event) {
        if (widget)
            (widget->GetMouseTarget().*operation)(Translate(event, *widget));
    }

    void Press(MouseOperation operation, const IMouseEvent& event) {
        ILightWidget* pressed = m_manager->FindAt(event.GetPosition());
        m_manager->SetCapture(pressed);
        Tell(pressed, operation, event);
    }

    void Release(MouseOperation up, MouseOperation click, const IMouseEvent& event) {
        const std::shared_ptr<CInputManager> manager = m_manager;
        ILightWidget* widget = manager->GetTarget(event);
        Tell(widget, up, event);
        if (widget && manager->IsCapture(widget))
            Tell(widget, click, event);
        if (!event.IsAnyButtonDown())
            manager->SetCapture(nullptr);
    }

    std::shared_ptr<CInputManager> m_manager;
};

class CLightWidgetAdapter::CKeyboardTarget : public IKeyboardTarget {
public:
    explicit CKeyboardTarget(CInputManager& manager) : m_manager(manager) {}

    void OnKeyDown(const IKeyEvent& event) override { Tell(&IKeyboardTarget::OnKeyDown, event); }
    void OnKeyUp(const IKeyEvent& event) override { Tell(&IKeyboardTarget::OnKeyUp, event); }
    void OnKeyNotification(const IKeyEvent& event) override { Tell(&IKeyboardTarget::OnKeyNotification, event); }
    bool AcceptsKey(const IKeyEvent& event) override {
        ILightWidget* focus = m_manager.GetFocus();
        return focus && focus->GetKeyboardTarget().AcceptsKey(event);
    }
    void OnFocusIn(const IEvent& event) override { Tell(&IKeyboardTarget::OnFocusIn, event); }
    void OnFocusOut(const IEvent&) override { m_manager.OnFocusLost(); }

private:
    template <class Event>
    void Tell(void (IKeyboardTarget::*operation)(const Event&), const Event& event) {
        if (ILightWidget* focus = m_manager.GetFocus())
            (focus->GetKeyboardTarget().*operation)(event);
    }

    CInputManager& m_manager;
};

CLightWidgetAdapter::CLightWidgetAdapter(ILightWidget* root, bool owned)
    : CWidgetEventsTarget(m_nativeEventsHandler),
      m_root(root, owned),
      m_inputManager(std::make_shared<CInputManager>(*this)),
      m_mouseTarget(std::make_unique<CMouseTarget>(m_inputManager)),
      m_keyboardTarget(std::make_unique<CKeyboardTarget>(*m_inputManager)) {
    SetBufferingMode(2);
    root->SetHost(this, m_inputManager.get());
    root->GetEnableChangeEvent().AddListener(m_onRootEnabled);
    root->GetGraphics().GetSizeEvent().AddListener(m_onRootSize);
    FollowRootSize();
    FollowRootEnabled();
}

CLightWidgetAdapter::~CLightWidgetAdapter() {
    m_inputManager->Close();
    ILightWidget& root = *m_root.GetObject();
    root.GetEnableChangeEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onRootEnabled));
    root.GetGraphics().GetSizeEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onRootSize));
    root.SetHost(nullptr, nullptr);
}

void CLightWidgetAdapter::FollowRootSize() {
    SetSize(m_root.GetObject()->GetGraphics().GetSize());
}

void CLightWidgetAdapter::FollowRootEnabled() {
    SetEnabled(m_root.GetObject()->IsEnabled());
}

void CLightWidgetAdapter::SetHitTestEnabled(bool enabled) {
    m_root.GetObject()->SetHitTestEnabled(enabled);
    CWidget::SetHitTestEnabled(enabled);
}

void CLightWidgetAdapter::SetCursor(const ICursor* cursor) {
    m_root.GetObject()->SetCursor(cursor);
}

const ICursor* CLightWidgetAdapter::GetCursor() const {
    const ILightWidget* hovered = m_inputManager->GetHovered();
    return hovered ? hovered->GetCursor() : nullptr;
}

bool CLightWidgetAdapter::HitTestPoint(const C2DPoint& point) const {
    return IsHitTestEnabled() && m_inputManager->FindAt(point);
}

Graphics::I2DGraphics* CLightWidgetAdapter::GetGraphics() const {
    return &m_root.GetObject()->GetRecursiveGraphics();
}

IMouseTarget* CLightWidgetAdapter::GetMouseTarget() {
    return m_mouseTarget.get();
}

IKeyboardTarget* CLightWidgetAdapter::GetKeyboardTarget() {
    return m_keyboardTarget.get();
}

void CLightWidgetAdapter::OnSize(const ISizeEvent& event) {
    m_root.GetObject()->GetGraphics().SetSize(event.GetSize());
    CWidgetEventsTarget::OnSize(event);
}

void CLightWidgetAdapter::OnEnable(const IEnableEvent& event) {
    m_root.GetObject()->SetEnabled(event.IsEnabled());
    CWidgetEventsTarget::OnEnable(event);
}

void CLightWidgetAdapter::OnDestroy(const IEvent& event) {
    m_inputManager->ReleaseWidget(*m_root.GetObject());
    CWidgetEventsTarget::OnDestroy(event);
}

void CLightWidgetAdapter::OnLostRelease(const IMouseEvent& event, EMouseButton) {
    // Light widgets act on a release, whether a click follows or not.
    if (ILightWidget* pressed = m_inputManager->SetCapture(nullptr))
        pressed->GetMouseTarget().OnMouseMove(Translate(event, *pressed));
}

void CLightWidgetAdapter::ReleaseLightWidgets() {
    m_inputManager->ReleaseWidget(*m_root.GetObject());
    m_root.GetObject()->RemoveAllChildren();
}

}
