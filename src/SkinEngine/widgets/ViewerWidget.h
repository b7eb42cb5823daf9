#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/Life.h"
#include "graphics/PushableWidgetState.h"
#include "gui/lightwidgets/LightWidget.h"

namespace Nexel::DataModel::GUIWidgets {

// The parts of all widgets here: what ties the widget to the model (a viewer or a control of datamodel/), then what it does, then what
// it looks like.
//
//     using CGUIImageParamKnob = TDrawnWidget<CParamKnob, CParamKnobGraphics>;

/// A light widget with its tie to the model.
template <class TViewer>
class TViewerWidget : public GUI::CLightWidget {
public:
    using Viewer = TViewer;

    /// Connect it to choose what is shown, and configure the axis through it.
    TViewer& GetViewer() { return m_viewer; }
    const TViewer& GetViewer() const { return m_viewer; }

protected:
    template <class... Sources>
    explicit TViewerWidget(Sources&... sources) : m_viewer(sources...) {}

    /// Every call that changes the model may delete the widget.
    Core::CLifeWatch GetLifeWatch() const { return Core::CLifeWatch(m_life); }

private:
    TViewer m_viewer;
    Core::CLife m_life;
};

/// One that has a look for each of its states. It is disabled with the control that it has, too.
template <class TViewer>
class TStateWidget : public TViewerWidget<TViewer> {
public:
    CPushableWidgetState& GetPushedState() { return m_pushedState; }

protected:
    template <class... Sources>
    explicit TStateWidget(Sources&... sources)
        : TViewerWidget<TViewer>(sources...), m_stateListener(this->GetState().GetValueChangedEvent(), &m_onStateChanged) {
        if constexpr (kCanBeDisabled)
            m_enableListener = std::make_unique<CoreUtilities::CCallbackHelper>(this->GetViewer().GetEnableChangeEvent(),
                                                                                &m_onStateChanged);
        OnStateChanged();
    }

private:
    static constexpr bool kCanBeDisabled = std::is_base_of_v<Core::IConstEnable, TViewer>;

    void OnStateChanged() {
        // Both number them alike.
        auto state = static_cast<PushableWidget::EStateValue>(this->GetState().GetValue());
        if constexpr (kCanBeDisabled)
            if (!this->GetViewer().IsEnabled())
                state = PushableWidget::Disabled;
        m_pushedState.SetReleasedState(state);
    }

    CPushableWidgetState m_pushedState;
    Core::TCommand<TStateWidget> m_onStateChanged{this, &TStateWidget::OnStateChanged};
    CoreUtilities::CCallbackHelper m_stateListener;
    std::unique_ptr<CoreUtilities::CCallbackHelper> m_enableListener;
};

/// Completes a widget with its drawing object, which gets the viewer and the pushed state, as far as it asks for them.
template <class TWidget, class TGraphics>
class TDrawnWidget : public TWidget {
public:
    template <class... Arguments>
    explicit TDrawnWidget(Arguments&&... arguments) : TWidget(std::forward<Arguments>(arguments)...), m_graphics(MakeGraphics()) {
        this->ConnectGraphics();
    }
    ~TDrawnWidget() override { this->DisconnectGraphics(); }

    TGraphics& GetGraphics() override { return m_graphics; }

private:
    TGraphics MakeGraphics() {
        using Viewer = typename TWidget::Viewer;
        if constexpr (std::is_constructible_v<TGraphics, const Viewer&, const CPushableWidgetState&>)
            return TGraphics(this->GetViewer(), this->GetPushedState());
        else if constexpr (std::is_constructible_v<TGraphics, const CPushableWidgetState&>)
            return TGraphics(this->GetPushedState());
        else if constexpr (std::is_constructible_v<TGraphics, const Viewer&>)
            return TGraphics(this->GetViewer());
        else
            return TGraphics(true); // invisible, but there for the mouse
    }

    TGraphics m_graphics;
};

}
