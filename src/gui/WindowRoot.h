#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "core/Ownership.h"
#include "gui/DefaultButtonManager.h"
#include "gui/IWindow.h"
#include "gui/ObjectRoot.h"
#include "gui/osx/NativeWindow.h"

namespace Nexel::GUI {

namespace OSX {

struct SWindowFunctions {
    /// The platform has nothing like it.
    static constexpr auto Enable = [](NativeObject*, bool) {};
    static constexpr auto Show = &ShowWindow;
    static constexpr auto IsVisible = &IsWindowVisible;
    static constexpr auto IsOpaque = &IsWindowOpaque;
    static constexpr auto HasFocus = &IsKeyWindow;
    static constexpr auto GetOwningWindow = &OSX::GetOwningWindow;
    static constexpr auto BringToFront = &BringWindowToFront;
    static constexpr auto GetSize = &GetWindowSize;
    static constexpr auto SetSize = &SetWindowSize;
    static constexpr auto GetPosition = &GetWindowScreenPosition;
    static constexpr auto SetPosition = &SetWindowPosition;
    static constexpr auto Move = &MoveWindow;
};

}

/// What a window object knows about itself, whether its native window exists or not.
class CWindowRoot : public TObjectRoot<TObjectState<IWindow>, OSX::SWindowFunctions> {
public:
    /// False does nothing: the user chooses which window has the keyboard instead.
    void SetFocus(bool focus) override;
    void SetAlpha(float alpha) override;

    void DestroySystemObject() override;
    Core::C2DSize GetClientSize() const override;
    /// On the screen.
    Core::C2DRectangle GetClientRect() const override;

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

    Core::TOwnership<IWidget> m_contentWidget;
    Core::TCommand<CWindowRoot> m_onContentSize{this, &CWindowRoot::FitToContent};
    CDefaultButtonManager m_defaultButtonManager;
    bool m_closeOnEscape = false;
    /// The user wants the window to close.
    bool m_closeRequested = false;
    mutable Core::CEventProvider m_closeEvent;
    mutable Core::CEventProvider m_frameChangeEvent;

private:
    mutable Core::CCharString m_title;
};

}
