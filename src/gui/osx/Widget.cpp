#include "gui/osx/Widget.h"

#include <algorithm>
#include <vector>

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "graphics/Simple2DRegion.h"
#include "gui/Cursor.h"
#include "gui/IWindow.h"
#include "gui/lightwidgets/LightWidget.h"
#include "gui/osx/NativeGeometry.h"
#include "gui/osx/NativeView.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/View.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;
using OSXGUIUtils::CReference;
using Private::CEvent;
using Private::COSXKeyEvent;
using Private::COSXMouseEvent;
using Private::COSXNativeBoolReturnEvent;
using Private::COSXNativeDrawEvent;
using Private::COSXNativeNSEvent;

struct CWidget::SMethods {
    static CWidget* GetWidget(NativeObject* view) { return static_cast<CWidget*>(OSX::GetWidgetBaseOfView(view)); }

    static void Draw(NativeObject* self, Selector selector, Foundation::Rect rectangle) {
        COSXNativeDrawEvent event(self, selector, rectangle);
        if (CWidget* widget = GetWidget(self))
            widget->OnDraw(event);
    }
    static bool IsOpaque(NativeObject* self, Selector selector) {
        if (const CWidget* widget = GetWidget(self))
            return !widget->IsTransparent();
        COSXNativeBoolReturnEvent event(self, selector);
        event.CallDefault(OSX::GetPlatformClass(self, "CWidgetBase_OnFrameChanged:"_sel));
        return event.result;
    }
    static bool AcceptsFirstMouse(NativeObject* self, Selector, NativeObject*) { return GetWidget(self) != nullptr; }
};

CWidget::CWidget() {
    SetCursor(std::unique_ptr<ICursor>(CCursor::CreateSystemCursor(ESystemCursor::Normal)).get());
}

CWidget::~CWidget() = default;

Class* CWidget::CreateNativeClass(Class* baseClass, const char* role) {
    Class* created = CWidgetBase::CreateNativeClass(baseClass, role);
    if (!created)
        return nullptr;
    created->AddMethod("drawRect:"_sel, &SMethods::Draw);
    created->AddMethod("isOpaque"_sel, &SMethods::IsOpaque);
    created->AddMethod("acceptsFirstMouse:"_sel, &SMethods::AcceptsFirstMouse);
    OSX::AddPointerVariable(created, OSX::kWidgetVariable);
    return created;
}

bool CWidget::Create(ILightWidget& parent) {
    return CreateWidgetInHost(*this, parent);
}

bool CWidget::Create(IWindow& parent) {
    IWidget* content = parent.GetContentWidget();
    const bool created = content && Create(*content);
    parent.SetContentWidget(this, false);
    return created;
}

bool CWidget::CreateNativeView(NativeObject* parent) {
    return CreateNativeViewOfClass(parent, Class::Find(AppKit::View::kClassName), "CWidget");
}

bool CWidget::CreateNativeViewOfClass(NativeObject* parentHandle, Class* baseClass, const char* role) {
    DestroySystemObject();
    AppKit::View* parent = Foundation::Cast<AppKit::View>(parentHandle);
    if (!parent)
        return false;
    const C2DRectangle rectangle(GetNativePosition(), GetSize());
    const Ref<> view = Ref<>::Adopt(GetOrCreateNativeClass(baseClass, role)->CreateInstance());
    Send<NativeObject*>(view.Get(), "initWithFrame:"_sel, CReference::OfView(parent).ToNative(rectangle));
    OSX::SetWidgetBaseOfView(view, this);
    m_native = view;
    OSX::ShowView(view, IsShown());
    OSX::EnableView(view, IsEnabled());
    Send(parent, "addSubview:"_sel, view);
    OSX::SetViewAlpha(view, GetAlpha());
    BindToCurrentThread();
    // Whoever fills the view in OnCreate may also resize it, and what is in it by then has to stay at the top.
    m_lastSize = GetSize();
    AttachNotifications();

    if (!GetEventsTarget()->OnCreate(Private::COSXOpenEvent(rectangle))) {
        DestroySystemObject();
        return false;
    }
    CheckFrame();
    m_sizeEvent.Notify();
    if (GetOwningWindow())
        NotifyOpen(Private::CDummyEvent());
    return m_native != nullptr;
}

void CWidget::SetSize(const C2DSize& size) {
    Graphics::I2DGraphics* graphics = m_native ? nullptr : GetGraphics();
    if (graphics)
        graphics->SetSize(size);
    CWidgetBase::SetSize(size);
}

bool CWidget::IsTransparent() const {
    if (GetAlpha() < 1.0f)
        return true;
    if (const Graphics::I2DGraphics* graphics = GetGraphics())
        return graphics->IsTransparent();
    COSXNativeBoolReturnEvent event(m_native, "isOpaque"_sel);
    event.CallDefault(m_nativeBaseClass);
    return !event.result;
}

void CWidget::SetBufferingMode(int mode) {
    m_bufferingMode = mode;
    if (mode != 2)
        m_buffer.reset();
}

bool CWidget::HitTestPoint(const C2DPoint& point) const {
    if (!IsHitTestEnabled())
        return false;
    const Graphics::I2DGraphics* graphics = GetGraphics();
    return !IsTransparent() || !graphics || graphics->HitTest(point);
}

// Input.

void CWidget::OnNSEvent(COSXNativeNSEvent& event) {
    const int type = Send<int>(event.GetNSEvent(), "type"_sel);
    const int clickCount = Send<int>(event.GetNSEvent(), "clickCount"_sel);
    const bool isFirstPress = clickCount % 2 != 0;
    switch (type) {
    case AppKit::kLeftMouseDown:
        m_leftDown = true;
        if (isFirstPress)
            GetMouseTarget()->OnLeftButtonDown(COSXMouseEvent(event, true, false, m_rightDown));
        else if (GetMouseTarget() == &m_nativeMouseTarget)
            DefaultProc(event); // the platform's own controls count every press
        break;
    case AppKit::kLeftMouseUp: {
        const bool pressedHere = std::exchange(m_leftDown, false);
        OnRelease(COSXMouseEvent(event, false, false, m_rightDown), pressedHere, clickCount, true);
        break;
    }
    case AppKit::kRightMouseDown: {
        const COSXMouseEvent press(event, m_leftDown, false, m_rightDown);
        m_rightDown = true;
        if (isFirstPress)
            GetMouseTarget()->OnRightButtonDown(press);
        break;
    }
    case AppKit::kRightMouseUp: {
        const bool pressedHere = std::exchange(m_rightDown, false);
        OnRelease(COSXMouseEvent(event, m_leftDown, false, false), pressedHere, clickCount, false);
        break;
    }
    case AppKit::kLeftMouseDragged:
    case AppKit::kRightMouseDragged:
    case AppKit::kOtherMouseDragged: GetMouseTarget()->OnMouseDrag(COSXMouseEvent(event, m_leftDown, false, m_rightDown)); break;
    case AppKit::kMouseCancelled: OnCancel(event); break;
    case AppKit::kScrollWheel: GetMouseTarget()->OnMouseWheel(Private::COSXMouseWheelEvent(event)); break;
    case AppKit::kKeyDown: OnKey(event, true); break;
    case AppKit::kKeyUp: OnKey(event, false); break;
    case AppKit::kFlagsChanged: OnModifiers(event); break;
    default: DefaultProc(event);
    }
}

void CWidget::OnRelease(const COSXMouseEvent& event, bool pressedHere, int clickCount, bool left) {
    const Core::CLifeWatch life(m_linkLife);
    IMouseTarget* target = GetMouseTarget();
    left ? target->OnLeftButtonUp(event) : target->OnRightButtonUp(event);
    if (!pressedHere || clickCount == 0 || life.IsOver())
        return;
    if (clickCount % 2 != 0)
        left ? target->OnLeftClick(event) : target->OnRightClick(event);
    else if (left)
        target->OnLeftDoubleClick(event);
    else if (clickCount == 2)
        target->OnRightDoubleClick(event);
}

void CWidget::OnCancel(COSXNativeNSEvent& event) {
    const Core::CLifeWatch life(m_linkLife);
    const COSXMouseEvent release(event, false, false, false);
    if (std::exchange(m_leftDown, false))
        OnLostRelease(release, EMouseButton::Left);
    if (!life.IsOver() && std::exchange(m_rightDown, false))
        OnLostRelease(release, EMouseButton::Right);
}

void CWidget::OnLostRelease(const IMouseEvent& event, EMouseButton button) {
    button == EMouseButton::Left ? GetMouseTarget()->OnLeftButtonUp(event) : GetMouseTarget()->OnRightButtonUp(event);
}

void CWidget::OnKey(COSXNativeNSEvent& event, bool down) {
    const COSXKeyEvent key(event);
    IKeyboardTarget* target = GetKeyboardTarget();
    if (!target->AcceptsKey(key))
        DefaultProc(event);
    else
        down ? target->OnKeyDown(key) : target->OnKeyUp(key);
}

void CWidget::OnModifiers(COSXNativeNSEvent& event) {
    const Core::CLifeWatch life(m_linkLife);
    const unsigned flags = Send<unsigned>(event.GetNSEvent(), "modifierFlags"_sel);
    const unsigned changed = flags ^ std::exchange(m_modifiers, flags);
    struct SKey {
        unsigned flag;
        EKey key;
    };
    for (const SKey& each : {SKey{AppKit::kOptionKey, EKey::Alt}, SKey{AppKit::kShiftKey, EKey::Shift}}) {
        if (!(changed & each.flag))
            continue;
        const Private::COSXModifierKeyEvent key(event, each.key);
        IKeyboardTarget* target = GetKeyboardTarget();
        if (target->AcceptsKey(key))
            flags& each.flag ? target->OnKeyDown(key) : target->OnKeyUp(key);
        if (life.IsOver())
            return;
    }
    DefaultProc(event);
}

void CWidget::OnTrackingEvent(const COSXNativeNSEvent& event, bool over) {
    const int type = Send<int>(event.GetNSEvent(), "type"_sel);
    if (over && type != AppKit::kMouseMoved)
        return;
    const Core::CLifeWatch life(m_linkLife);
    const COSXMouseEvent move(event, m_leftDown, false, m_rightDown);
    IMouseTarget* target = GetMouseTarget();
    if (over && HitTestPoint(move.GetPosition())) {
        if (!m_mouseInside) {
            m_mouseInside = true;
            target->OnMouseEnter(move);
            if (!life.IsOver())
                m_mouseInsideEvent.Notify();
        }
        if (!life.IsOver())
            target->OnMouseMove(move);
    } else if (m_mouseInside) {
        m_mouseInside = false;
        target->OnMouseLeave(event);
        if (!life.IsOver())
            m_mouseInsideEvent.Notify();
    }
}

void CWidget::OnHitTest(Private::COSXNativeHitTestEvent& event) {
    DefaultProc(event);
    if (event.result != m_native || !m_native)
        return;
    const Foundation::Point point = *static_cast<const Foundation::Point*>(event.GetData());
    const Foundation::Point inside = Send<Foundation::Point>(m_native, "convertPoint:fromView:"_sel, point,
                                                             Send<NativeObject*>(m_native, "superview"_sel));
    if (!HitTestPoint(CReference::OfView(m_native).FromNative(inside)))
        event.result = nullptr;
}

// The keyboard focus.

bool CWidget::HasOwnTargets() {
    return GetMouseTarget() != &m_nativeMouseTarget || GetKeyboardTarget() != &m_nativeKeyboardTarget;
}

void CWidget::OnAcceptsFirstResponder(COSXNativeBoolReturnEvent& event) {
    DefaultProc(event);
    event.result = event.result || HasOwnTargets();
}

void CWidget::OnBecomeFirstResponder(COSXNativeBoolReturnEvent& event) {
    const bool always = HasOwnTargets();
    GetKeyboardTarget()->OnFocusIn(event);
    event.result = event.result || always;
}

void CWidget::OnResignFirstResponder(COSXNativeBoolReturnEvent& event) {
    const bool always = HasOwnTargets();
    GetKeyboardTarget()->OnFocusOut(event);
    event.result = event.result || always;
}

// What else happens to the view.

void CWidget::OnSetEnabled(Private::COSXNativeBoolEvent& event) {
    GetEventsTarget()->OnEnable(Private::COSXEnableEvent(event));
}

void CWidget::OnFrameChanged() {
    const Core::CLifeWatch life(m_linkLife);
    GetEventsTarget()->OnSize(Private::COSXSizeEvent(GetSize()));
    if (!life.IsOver())
        GetEventsTarget()->OnMove(Private::COSXPositionEvent(GetPosition()));
}

void CWidget::NotifyOpen(const IEvent& event) {
    GetEventsTarget()->OnOpen(event);
}

void CWidget::OnSystemObjectDestroyed(INativeEvent& event) {
    const Core::CLifeWatch life(m_life);
    GetEventsTarget()->OnDestroy(CEvent(event));
    if (!life.IsOver())
        CWidgetBase::OnSystemObjectDestroyed(event);
}

// Drawing.

void CWidget::OnDraw(COSXNativeDrawEvent& event) {
    Graphics::I2DGraphics* graphics = GetGraphics();
    if (!graphics) {
        DefaultProc(event);
        return;
    }
    const Quartz::Ref<Quartz::Context> context(AppKit::GetDrawingContext());
    if (!context)
        return;
    context->SaveState();
    const CReference reference = CReference::OfView(m_native);
    if (!Send<bool>(m_native, "isFlipped"_sel)) {
        context->SetTextMatrix({1, 0, 0, -1, 0, 0});
        context->Translate(0, Send<Foundation::Rect>(m_native, "bounds"_sel).size.height);
        context->Scale(1, -1);
    }

    const Foundation::Rect* rectangles = nullptr;
    int count = 0;
    Send(m_native, "getRectsBeingDrawn:count:"_sel, &rectangles, &count);
    std::vector<C2DRectangle> dirty;
    Graphics::CSimple2DRegion region{C2DRectangle()};
    for (int i = 0; i < count; ++i) {
        dirty.push_back(reference.FromNative(rectangles[i]));
        region.Union(dirty.back());
    }

    if (const std::unique_ptr<Graphics::IAdaptedDrawSurface> surface{Graphics::CreateDrawSurface(context)}) {
        if (m_bufferingMode != 2) {
            graphics->Draw(*surface, &region);
        } else if (const Graphics::IBitmap* buffer = UpdateBuffer(region)) {
            for (const C2DRectangle& part : dirty)
                surface->DrawBitmapAlpha(*buffer, part.position, part.position, part.size, 255);
        }
        surface->DetachContext();
    }
    context->RestoreState();
}

const Graphics::IBitmap* CWidget::UpdateBuffer(const Graphics::ISimple2DRegion& region) {
    const C2DSize size = GetSize();
    if (size.width <= 0 || size.height <= 0)
        return nullptr;
    if (!m_buffer || m_buffer->GetSize() != size)
        m_buffer = std::make_unique<Graphics::CDIBBitmap>(size, 32);
    else if (IsTransparent())
        m_buffer->Clear();
    const std::unique_ptr<Graphics::IDrawSurface> surface(m_buffer->CreateDrawSurface());
    if (!surface)
        return nullptr;
    GetGraphics()->Draw(*surface, &region);
    return m_buffer.get();
}

}
