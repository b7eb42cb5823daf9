#pragma once

#include "core/CharString.h"
#include "core/Command.h"
#include "gui/osx/Window.h"
#include "gui/WidgetEventsTarget.h"
#include "plugin/IPluginEditor.h"

namespace Nexel::DataModel::Objects {
class IConstProductInfo;
}

namespace Nexel::Audio::PluginHost {

/// The window around a hosted plug-in's editor, which it follows in size. The editor belongs to the plug-in and is open as long as the
/// native window exists.
class CPluginEditorWindow : public GUI::CFrameWindow {
public:
    CPluginEditorWindow() = default;
    ~CPluginEditorWindow() override;

    /// Shows another editor in a new native window over the owner's; none only takes the present one away. False when nothing is
    /// shown. Without `info` the plug-in has no name.
    bool SetEditor(Plugin::IPluginEditor* editor, const DataModel::Objects::IConstProductInfo* info, GUI::NativeObject* owner);
    /// What stands before the plug-in's name in the title. False when that was there already.
    bool SetTitlePrefix(const char* prefix);

    void DestroySystemObject() override;
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return &m_events; }

private:
    class CWindowEvents : public GUI::CWidgetEventsTarget {
    public:
        CWindowEvents(CPluginEditorWindow& window, GUI::IWidgetEventsTarget& delegate)
            : CWidgetEventsTarget(delegate), m_window(window) {}
        bool OnCreate(const GUI::IEvent&) override { return m_window.OpenEditor(); }
        void OnDestroy(const GUI::IEvent&) override { m_window.CloseEditor(); }

    private:
        CPluginEditorWindow& m_window;
    };

    bool OpenEditor();
    void CloseEditor();
    void ForgetEditor();
    void FollowEditorSize();
    void RunEditorIdle();
    void ShowTitle();

    Plugin::IPluginEditor* m_editor = nullptr;
    bool m_timerRuns = false;
    Core::TCommand<CPluginEditorWindow> m_onEditorSize{this, &CPluginEditorWindow::FollowEditorSize};
    Core::TCommand<CPluginEditorWindow> m_onIdle{this, &CPluginEditorWindow::RunEditorIdle};
    CWindowEvents m_events{*this, m_nativeEventsHandler};
    Core::CCharString m_titlePrefix;
    Core::CCharString m_pluginName;
};

}
