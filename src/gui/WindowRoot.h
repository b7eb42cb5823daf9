#pragma once

#include "core/ArgEventProvider.h"
#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/Ownership.h"
#include "gui/DefaultButtonManager.h"
#include "gui/INativeEvent.h"
#include "gui/IWindow.h"

namespace Nexel::GUI {

/// What a window object knows about itself, whether its native window exists or not. While it does, that is the truth, and what is
/// remembered here is what it last said.
class CWindowRoot : public virtual IWindow, public virtual IWindowProc {
public:
    ~CWindowRoot() override;
    CWindowRoot(const CWindowRoot&) = delete;
    CWindowRoot& operator=(const CWindowRoot&) = delete;

    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableEvent; }
    /// Changes nothing on the screen.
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
    /// False does nothing: the user chooses which window has the keyboard instead.
    void SetFocus(bool focus) override;
    bool HasFocus() const override;
    Core::IEventProvider& GetFocusEventProvider() const override { return m_focusEvent; }
    void SetAlpha(float alpha) override;
    float GetAlpha() const override { return m_alpha; }
    Core::IEventProvider& GetAlphaEventProvider() const override { return m_alphaEvent; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventProvider() const override { return m_nativeEvent; }

    void DestroySystemObject() override;
    Core::IEventProvider& GetDestroyEventProvider() const override { return m_destroyEvent; }
    Core::IEventProvider& GetDeleteEventProvider() const override { return m_deleteEvent; }
    bool IsSystemObjectCreated() const override { return m_window != nullptr; }
    Core::C2DSize GetClientSize() const override;
    /// On the screen.
    Core::C2DRectangle GetClientRect() const override;

    NativeObject* GetNativeHandle() const override { return m_window; }
    void ShowTopmost() override;
    Core::IEventProvider& GetCloseEventProvider() const override { return m_closeEvent; }
    Core::IEventProvider& GetFrameChangeEventProvider() const override { return m_frameChangeEvent; }
    void SetTitle(const char* title) override;
    const char* GetTitle() const override;
    CDefaultButtonManager* GetDefaultButtonManager() override { return &m_defaultButtonManager; }
    void SetCloseOnEscape(bool close) override { m_closeOnEscape = close; }

protected:
    CWindowRoot() = default;

    /// Gives the window the size that its content has now, with its upper edge where it was.
    void FitToContent();

    /// The window object's, as long as it lives; not retained.
    NativeObject* m_window = nullptr;
    Core::TOwnership<IWidget> m_contentWidget;
    Core::TCommand<CWindowRoot> m_onContentSize{this, &CWindowRoot::FitToContent};
    CDefaultButtonManager m_defaultButtonManager;
    bool m_closeOnEscape = false;
    /// The user wants the window to close.
    bool m_closeRequested = false;

    mutable Core::CEventProvider m_deleteEvent;
    mutable Core::CEventProvider m_destroyEvent;
    mutable Core::CEventProvider m_sizeEvent;
    mutable Core::CEventProvider m_focusEvent;
    mutable Core::CEventProvider m_closeEvent;
    mutable Core::CEventProvider m_frameChangeEvent;
    mutable Core::TArgEventProvider<const IEvent&> m_nativeEvent;

private:
    mutable Core::CCharString m_title;
    bool m_enabled = true;
    bool m_shown = true;
    mutable Core::C2DSize m_size;
    mutable Core::C2DPoint m_position;
    float m_alpha = 1.0f;
    mutable Core::CEventProvider m_alphaEvent;
    mutable Core::CEventProvider m_enableEvent;
    mutable Core::CEventProvider m_showEvent;
};

}
