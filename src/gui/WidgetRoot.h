#pragma once

#include "gui/IWidget.h"
#include "gui/ObjectRoot.h"
#include "gui/osx/NativeView.h"

namespace Nexel::GUI {

namespace OSX {

struct SViewFunctions {
    static constexpr auto Enable = &EnableView;
    static constexpr auto Show = &ShowView;
    static constexpr auto IsVisible = &IsViewVisible;
    static constexpr auto IsOpaque = &IsViewOpaque;
    static constexpr auto HasFocus = &HasKeyboardFocus;
    static constexpr auto GetOwningWindow = &GetViewWindow;
    static constexpr auto BringToFront = &BringViewToFront;
    static constexpr auto GetSize = &GetViewSize;
    static constexpr auto SetSize = &SetViewSize;
    static constexpr auto GetPosition = &GetViewPosition;
    static constexpr auto SetPosition = &SetViewPosition;
    static constexpr auto Move = &MoveView;
};

}

/// What a widget knows about itself, whether its view exists or not.
class CWidgetRoot : public TObjectRoot<TWidgetState<IWidget>, OSX::SViewFunctions> {
public:
    void SetFocus(bool focus) override;
    void SetAlpha(float alpha) override;
    /// Only light widgets act on it.
    void SetMouseFlag(bool autoFocus) override { m_autoFocus = autoFocus; }
    bool HitTest(const Core::C2DPoint& point) const override;
    void Invalidate() override;
    Core::C2DPoint GetHostPosition() const override { return GetNativePosition(); }

    void DestroySystemObject() override;
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientRect() const override;

    IWidget* GetParent() const override;
    void SetParent(IWidget& parent) override;
    Containers::IIterator<IWidget>* GetChildren() override;
    void PlaceAbove(IWidget& sibling) override;
    Core::C2DPoint GetNativePosition() const override { return GetPosition(); }
    Core::C2DPoint GetScreenPosition() const override;
    Core::IEventProvider& GetWindowChangeEventProvider() const override { return m_windowChangeEvent; }

protected:
    CWidgetRoot() = default;

    mutable Core::CEventProvider m_windowChangeEvent;
};

}
