#pragma once

#include <memory>

#include "core/ArgEventProvider.h"
#include "core/EventProvider.h"
#include "gui/ICursor.h"
#include "gui/INativeEvent.h"
#include "gui/IWidget.h"

namespace Nexel::GUI {

/// What a widget knows about itself, whether its view exists or not. While it does, the view is the truth, and what is remembered here
/// is what it last said.
class CWidgetRoot : public virtual IWidget, public virtual IWindowProc {
public:
    ~CWidgetRoot() override;
    CWidgetRoot(const CWidgetRoot&) = delete;
    CWidgetRoot& operator=(const CWidgetRoot&) = delete;

    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableEvent; }
    void SetEnabled(bool enabled) override;

    Core::C2DSize GetSize() const override;
    void SetSize(const Core::C2DSize& size) override;
    Core::IEventProvider& GetSizeEvent() const override { return m_sizeEvent; }

    NativeObject* GetOwningWindow() const override;
    void Show(bool show) override;
    bool IsShown() const override { return m_shown; }
    bool IsVisible() const override;
    Core::IEventProvider& GetShowEventProvider() const override { return m_showEvent; }
    void SetPosition(const Core::C2DPoint& position) override;
    void Move(const Core::C2DVector& offset) override;
    Core::C2DPoint GetPosition() const override;
    void BringToFront() override;
    bool IsTransparent() const override;
    void SetFocus(bool focus) override;
    bool HasFocus() const override;
    Core::IEventProvider& GetFocusEventProvider() const override { return m_focusEvent; }
    void SetAlpha(float alpha) override;
    float GetAlpha() const override { return m_alpha; }
    Core::IEventProvider& GetAlphaEventProvider() const override { return m_alphaEvent; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventProvider() const override { return m_nativeEvent; }

    void SetMouseFlag(bool autoFocus) override { m_autoFocus = autoFocus; }
    bool GetMouseFlag() const override { return m_autoFocus; }
    bool IsMouseInside() const override { return m_mouseInside; }
    Core::IEventProvider& GetMouseInsideEventProvider() const override { return m_mouseInsideEvent; }
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetPointEventProvider() const override { return m_pointEvent; }
    bool HitTest(const Core::C2DPoint& point) const override;
    void SetHitTestEnabled(bool enabled) override { m_hitTestEnabled = enabled; }
    bool IsHitTestEnabled() const override { return m_hitTestEnabled; }
    void Invalidate() override;
    void SetCursor(const ICursor* cursor) override;
    const ICursor* GetCursor() const override { return m_cursor.get(); }
    Core::C2DPoint GetHostPosition() const override { return GetNativePosition(); }
    Core::IEventProvider& GetMoveEventProvider() const override { return m_moveEvent; }

    void DestroySystemObject() override;
    Core::IEventProvider& GetDestroyEventProvider() const override { return m_destroyEvent; }
    Core::IEventProvider& GetDeleteEventProvider() const override { return m_deleteEvent; }
    bool IsSystemObjectCreated() const override { return m_view != nullptr; }
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientRect() const override;

    NativeObject* GetNativeHandle() const override { return m_view; }
    IWidget* GetParent() const override;
    void SetParent(IWidget& parent) override;
    Containers::IIterator<IWidget>* GetChildren() override;
    void PlaceAbove(IWidget& sibling) override;
    Core::C2DPoint GetNativePosition() const override;
    Core::C2DPoint GetScreenPosition() const override;
    Core::IEventProvider& GetWindowChangeEventProvider() const override { return m_windowChangeEvent; }

protected:
    CWidgetRoot() = default;

    /// The widget's, as long as it lives; not retained.
    NativeObject* m_view = nullptr;
    bool m_enabled = true;
    bool m_shown = true;
    bool m_mouseInside = false;

    mutable Core::CEventProvider m_deleteEvent;
    mutable Core::CEventProvider m_destroyEvent;
    mutable Core::CEventProvider m_sizeEvent;
    mutable Core::CEventProvider m_focusEvent;
    mutable Core::CEventProvider m_mouseInsideEvent;
    mutable Core::CEventProvider m_enableEvent;
    mutable Core::CEventProvider m_showEvent;
    mutable Core::CEventProvider m_moveEvent;
    mutable Core::CEventProvider m_windowChangeEvent;
    mutable Core::TArgEventProvider<const IEvent&> m_nativeEvent;

private:
    std::unique_ptr<ICursor> m_cursor;
    mutable Core::C2DSize m_size;
    mutable Core::C2DPoint m_position;
    float m_alpha = 1.0f;
    bool m_hitTestEnabled = true;
    bool m_autoFocus = false;
    mutable Core::CEventProvider m_alphaEvent;
    mutable Core::TArgEventProvider<const Core::C2DPoint&> m_pointEvent;
};

}
