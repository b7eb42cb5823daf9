#pragma once

#include "datamodel/ActionControl.h"
#include "datamodel/ParamViewer.h"
#include "graphics/2DEmptyGraphics.h"
#include "graphics/PushableImageWidgetGraphics.h"
#include "SkinEngine/widgets/ClickMouseControl.h"
#include "SkinEngine/widgets/ParamKnobGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// Takes its parameter one position further with each click; a continuous one from end to end.
class CParamButton : public TStateWidget<Controls::CParamControl> {
public:
    /// True at first: after the last position comes the first one.
    void SetLoop(bool loop) { m_loop = loop; }
    bool IsLoop() const { return m_loop; }
    /// See EResetModifierKey.
    void SetResetModifierKey(int key) { m_resetModifierKey = key; }

protected:
    explicit CParamButton(ICaptureParam& param) : TStateWidget(param) {}

    GUI::IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }

private:
    void OnClick(const GUI::IMouseEvent& event);

    bool m_loop = true;
    int m_resetModifierKey = 0;
    CClickMouseControl m_mouseControl{*this, GetPushedState(), [this](const GUI::IMouseEvent& event) { OnClick(event); }};
};

/// Switches its parameter on and off, and stays pushed while it is on.
class CParamToggleSwitch : public TStateWidget<Controls::CParamControl> {
protected:
    explicit CParamToggleSwitch(ICaptureParam& param);

    GUI::IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }

private:
    bool IsOn() const { return GetViewer().GetPosition() > 0.5; }
    void ShowPosition() { m_mouseControl.SetStaysPushed(IsOn()); }
    void OnClick();

    CClickMouseControl m_mouseControl{*this, GetPushedState(), [this](const GUI::IMouseEvent&) { OnClick(); }};
    Core::TCommand<CParamToggleSwitch> m_onPosition{this, &CParamToggleSwitch::ShowPosition};
    CoreUtilities::CCallbackHelper m_positionListener{GetViewer().GetPositionChangeEvent(), &m_onPosition};
};

/// Runs its action, which is the gesture of its control. The press is none: what changes while the button is held is not its doing.
class CActionButton : public TStateWidget<Controls::CActionControl> {
public:
    /// True: runs it as soon as the mouse goes down.
    void SetExecuteOnMouseDown(bool onMouseDown) { m_mouseControl.SetExecuteOnMouseDown(onMouseDown); }

protected:
    explicit CActionButton(Objects::IConstAction& action) : TStateWidget(action) {}

    GUI::IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }

private:
    void OnClick();

    CClickMouseControl m_mouseControl{*this, GetPushedState(), [this](const GUI::IMouseEvent&) { OnClick(); }};
};

using CGUIImageParamButton = TDrawnWidget<CParamButton, CParamKnobGraphics>;
using CGUIImageParamToggleSwitch = TDrawnWidget<CParamToggleSwitch, CPushableImageWidgetGraphics>;
using CGUIImageActionButton = TDrawnWidget<CActionButton, CPushableImageWidgetGraphics>;

// Without a picture: areas over what the skin shows otherwise.

using CGUIInvisibleParamButton = TDrawnWidget<CParamButton, Graphics::C2DEmptyGraphics>;
using CGUIInvisibleParamToggleSwitch = TDrawnWidget<CParamToggleSwitch, Graphics::C2DEmptyGraphics>;
using CGUIInvisibleActionButton = TDrawnWidget<CActionButton, Graphics::C2DEmptyGraphics>;

}
