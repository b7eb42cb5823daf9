#pragma once

#include <memory>
#include <vector>

#include "core/Command.h"
#include "core/Life.h"
#include "core/Value.h"
#include "gui/KeyboardTarget.h"
#include "gui/lightwidgets/ILightWidget.h"
#include "gui/MouseTarget.h"
#include "gui/ObjectState.h"

namespace Nexel::GUI {

/// The base of all light widgets. A derived class has a drawing object, which it hands out by `GetGraphics`, and targets for the
/// input that it reacts to:
///
///     CLamp() { ConnectGraphics(); }                    // last thing
///     ~CLamp() override { DisconnectGraphics(); }       // first thing
///     Graphics::I2DGraphics& GetGraphics() override { return m_graphics; }
///     IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }
///
/// A press gives the widget the keyboard focus. Its handlers may delete it.
class CLightWidget : public TWidgetState<ILightWidget> {
public:
    CLightWidget();
    ~CLightWidget() override;

    void SetEnabled(bool enabled) override;

    Core::C2DSize GetSize() const override;
    void SetSize(const Core::C2DSize& size) override;

    NativeObject* GetOwningWindow() const override;
    void Show(bool show) override;
    /// Whether the widget and its native one are shown; the light widgets in between don't count.
    bool IsVisible() const override;
    void SetPosition(const Core::C2DPoint& position) override;
    void Move(const Core::C2DVector& offset) override;
    Core::C2DPoint GetPosition() const override { return m_position; }
    void BringToFront() override;
    bool IsTransparent() const override;
    void SetFocus(bool focus) override;
    bool HasFocus() const override;
    void SetAlpha(float alpha) override;

    void SetMouseFlag(bool autoFocus) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    void InvalidateRect(const Core::C2DRectangle& rectangle) override;
    void Invalidate() override;
    Core::C2DPoint GetHostPosition() const override;

    void NotifyHostPositionChanged() override;
    IWidget* GetHostWidget() const override;
    IInputManager* GetInputManager() const override;
    void SetHost(IWidget* host, IInputManager* inputManager) override;
    ILightWidget* GetParent() const override { return m_parent; }
    void SetParent(ILightWidget* parent, bool owned) override;
    void AddChild(ILightWidget* child, bool owned) override;
    bool RemoveChild(ILightWidget* child) override;
    void RemoveAllChildren() override;
    void BringChildToFront(ILightWidget& child) override;
    Containers::I2WaysIterator<ILightWidget>* GetChildren() const override;
    using ILightWidget::GetGraphics;
    Graphics::I2DGraphics& GetRecursiveGraphics() override;
    IKeyboardTarget& GetKeyboardTarget() override;
    IMouseTarget& GetMouseTarget() override;
    Core::TIConstValue<EWidgetState>& GetState() override { return m_state; }
    void SetOffscreenBuffering(bool buffering) override;
    bool IsOffscreenBuffering() const override;

    virtual Core::C2DPoint GetScreenPosition() const;
    /// From the widget's coordinates to those of the screen.
    void ClientToScreen(Core::C2DPoint& point) const;
    /// Raised with each part, in the widget's coordinates, that must be painted again, and then without it.
    virtual Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawRectEventProvider() const { return m_redrawRectEvent; }
    virtual Core::IEventProvider& GetRedrawEventProvider() const { return m_redrawEvent; }

protected:
    /// Follows the drawing object. For the end of each constructor that brings one.
    void ConnectGraphics();
    /// Also takes the widget out of its parent. For the beginning of the destructor.
    void DisconnectGraphics();

    // What the widget does with its input. These two do nothing.

    virtual IKeyboardTarget* GetKeyboardDelegate() { return &m_keyboardDelegate; }
    virtual IMouseTarget* GetMouseDelegate() { return &m_mouseDelegate; }

private:
    class CRecursiveGraphics;
    class CLightMouseTarget;
    class CLightKeyboardTarget;

    struct SChild {
        ILightWidget* widget;
        bool owned;
    };
    struct SGetWidget {
        ILightWidget* operator()(const SChild& child) const { return child.widget; }
    };

    std::vector<SChild>::iterator FindChild(const ILightWidget* child);
    void SetPointerOver(bool over);
    void UpdateState();
    void OnGraphicsSize();

    std::vector<SChild> m_children; ///< the lowest first
    Core::C2DPoint m_position;
    Core::TValue<EWidgetState> m_state{EWidgetState::Normal};
    ILightWidget* m_parent = nullptr;
    // Only a root has these.
    IWidget* m_host = nullptr;
    IInputManager* m_inputManager = nullptr;

    mutable Core::CEventProvider m_redrawEvent;
    mutable Core::TArgEventProvider<const Core::C2DRectangle&> m_redrawRectEvent;

    CKeyboardTarget m_keyboardDelegate;
    CMouseTarget m_mouseDelegate;
    std::unique_ptr<CLightKeyboardTarget> m_keyboardTarget;
    std::unique_ptr<CLightMouseTarget> m_mouseTarget;
    std::unique_ptr<CRecursiveGraphics> m_recursiveGraphics;

    Core::TArgCommand<CLightWidget, const Core::C2DRectangle&> m_onGraphicsRedraw{this, &CLightWidget::InvalidateRect};
    Core::TCommand<CLightWidget> m_onGraphicsSize{this, &CLightWidget::OnGraphicsSize};
    Core::C2DSize m_lastSize;
    Core::CLife m_life;
};

/// Creates a native widget over a light one, in the same host, at the light widget's place. False without a host.
bool CreateWidgetInHost(ICreatableWidget& widget, const ILightWidget& place);
/// The part of a light widget that its ancestors leave visible, in the host's coordinates.
Core::C2DRectangle GetVisibleRectInHost(const ILightWidget& widget);

}
