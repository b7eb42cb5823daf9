#pragma once

#include "core/Command.h"
#include "core/Ownership.h"
#include "gui/lightwidgets/IInputManager.h"
#include "gui/osx/Widget.h"
#include "gui/WidgetEventsTarget.h"

namespace Nexel::GUI {

/// A native widget around a tree of light widgets: draws them, gives them its input and has the size of the root.
///
/// - The mouse goes to the topmost light widget under the pointer that is enabled; while a button is down, to the one that was
/// pressed.
///   Over no light widget, it goes through the adapter.
/// - Keys and the wheel go to the light widget with the keyboard focus.
/// - When a menu or a modal window has taken the release, the pressed one gets a move without any button in its place.
/// - The first move over a light widget comes as `OnMouseEnter`.
class CLightWidgetAdapter : public CWidget, public CWidgetEventsTarget {
public:
    /// A root that isn't owned must outlive the adapter.
    CLightWidgetAdapter(ILightWidget* root, bool owned);
    ~CLightWidgetAdapter() override;

    void SetHitTestEnabled(bool enabled) override;
    /// The root's.
    void SetCursor(const ICursor* cursor) override;
    /// That of the light widget under the pointer.
    const ICursor* GetCursor() const override;
    bool HitTestPoint(const Core::C2DPoint& point) const override;

    using CWidget::Create;
    bool Create(IWidget& parent) override { return CreateNativeView(parent); }

    Graphics::I2DGraphics* GetGraphics() const override;
    IWidgetEventsTarget* GetEventsTarget() override { return this; }
    IMouseTarget* GetMouseTarget() override;
    IKeyboardTarget* GetKeyboardTarget() override;
    virtual ILightWidget* GetRootLightWidget() const { return m_root.GetObject(); }

    void OnSize(const ISizeEvent& event) override;
    void OnEnable(const IEnableEvent& event) override;
    void OnDestroy(const IEvent& event) override;

    /// Empties the tree. For windows and panes that go.
    void ReleaseLightWidgets();

protected:
    void OnLostRelease(const IMouseEvent& event, EMouseButton button) override;

private:
    class CInputManager;
    class CMouseTarget;
    class CKeyboardTarget;

    void FollowRootSize();
    void FollowRootEnabled();

    Core::TOwnership<ILightWidget> m_root;
    /// Outlives the adapter when a light widget's handler destroys it.
    std::shared_ptr<CInputManager> m_inputManager;
    std::unique_ptr<CMouseTarget> m_mouseTarget;
    std::unique_ptr<CKeyboardTarget> m_keyboardTarget;
    Core::TCommand<CLightWidgetAdapter> m_onRootSize{this, &CLightWidgetAdapter::FollowRootSize};
    Core::TCommand<CLightWidgetAdapter> m_onRootEnabled{this, &CLightWidgetAdapter::FollowRootEnabled};
};

}
