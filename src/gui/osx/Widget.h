#pragma once

#include <memory>

#include "gui/KeyboardTarget.h"
#include "gui/MouseTarget.h"
#include "gui/osx/WidgetBase.h"
#include "gui/WidgetEventsTarget.h"

namespace Nexel::GUI {

/// A widget that makes its own view. Derived classes say in `Create` what kind of view, and may have:
/// - something to draw, by `GetGraphics`; without it the platform draws the view,
/// - targets for mouse, keyboard and events of their own; without those the view behaves as any other.
class CWidget : public CWidgetBase, public virtual ICreatableWidget {
public:
    ~CWidget() override;

    void SetSize(const Core::C2DSize& size) override;
    bool IsTransparent() const override;
    void SetBufferingMode(int mode) override;

    bool Create(ILightWidget& parent) override;
    bool Create(IWidget& parent) override = 0;
    bool Create(IWindow& parent) override;

    virtual Graphics::I2DGraphics* GetGraphics() const { return nullptr; }
    virtual IWidgetEventsTarget* GetEventsTarget() { return &m_nativeEventsHandler; }
    virtual IMouseTarget* GetMouseTarget() { return &m_nativeMouseTarget; }
    virtual IKeyboardTarget* GetKeyboardTarget() { return &m_nativeKeyboardTarget; }
    /// Whether a point belongs to the widget for the mouse; else what lies below gets it.
    virtual bool HitTestPoint(const Core::C2DPoint& point) const;

protected:
    CWidget();

    /// Makes a view of a class derived from `baseClass`, where the widget is to be. `role` names that class.
    bool CreateNativeViewOfClass(NativeObject* parent, Foundation::Class* baseClass, const char* role);
    /// A plain view.
    bool CreateNativeView(NativeObject* parent);
    bool CreateNativeView(IWidget& parent) { return CreateNativeView(parent.GetNativeHandle()); }

    virtual void OnDraw(Private::COSXNativeDrawEvent& event);
    /// A menu or a modal window has taken the release of a button that was pressed here. It is up now, and that is no click.
    virtual void OnLostRelease(const IMouseEvent& event, EMouseButton button);

    Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) override;
    void OnNSEvent(Private::COSXNativeNSEvent& event) override;
    void OnTrackingEvent(const Private::COSXNativeNSEvent& event, bool over) override;
    void OnFrameChanged() override;
    void NotifyOpen(const IEvent& event) override;
    void OnHitTest(Private::COSXNativeHitTestEvent& event) override;
    void OnAcceptsFirstResponder(Private::COSXNativeBoolReturnEvent& event) override;
    void OnBecomeFirstResponder(Private::COSXNativeBoolReturnEvent& event) override;
    void OnResignFirstResponder(Private::COSXNativeBoolReturnEvent& event) override;
    void OnSetEnabled(Private::COSXNativeBoolEvent& event) override;
    void OnSystemObjectDestroyed(INativeEvent& event) override;

    CNativeWidgetEventsHandler m_nativeEventsHandler{*this};
    CNativeMouseTarget m_nativeMouseTarget{*this};
    CNativeKeyboardTarget m_nativeKeyboardTarget{*this};

private:
    struct SMethods;

    bool HasOwnTargets();
    void OnRelease(const Private::COSXMouseEvent& event, bool pressedHere, int clickCount, bool left);
    void OnCancel(Private::COSXNativeNSEvent& event);
    void OnKey(Private::COSXNativeNSEvent& event, bool down);
    void OnModifiers(Private::COSXNativeNSEvent& event);
    /// Our picture of the widget, with that part drawn anew; none for an empty widget.
    const Graphics::IBitmap* UpdateBuffer(const Graphics::ISimple2DRegion& region);

    bool m_leftDown = false;
    bool m_rightDown = false;
    /// As the last event had them.
    unsigned m_modifiers = 0;
    int m_bufferingMode = 1;
    std::unique_ptr<Graphics::IBitmap> m_buffer;
};

}
