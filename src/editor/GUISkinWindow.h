#pragma once

#include <atomic>
#include <memory>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/MemMessageLog.h"
#include "core/ThreadedTimer.h"
#include "core/ThreadInvokerSerializer.h"
#include "core/TimerSerializer.h"
#include "editor/SkinEdits.h"
#include "editor/SkinState.h"
#include "gui/CustomWidget.h"
#include "gui/MouseTarget.h"
#include "gui/WidgetEventsTarget.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/elements/ISkinWindow.h"
#include "SkinEngine/elements/SkinUIFactory.h"

namespace Nexel::AppEngine {

/// A widget that shows a skin:
///
///     const ISkinModelExposure* usedNames = window.PreParseModel(path);
///     ... add what the skin uses to window.GetSkinUI().GetSkinModel() ...
///     const bool loaded = window.Open(parent, path, true);
///
/// The skin is read when the view is created, and stays until `Close`, whatever becomes of the parent. `PreParseModel` may be left out
/// when the skin needs nothing from outside.
///
/// Opening, closing and deleting take the present skin down, so no command of it may be running then (see `AppKit::Teardown`).
///
/// Everything belongs to the thread that creates the view.
class CGUISkinWindow : public GUI::CCustomWidget,
                       public virtual ISkinWindow,
                       private GUI::CWidgetEventsTarget,
                       private GUI::CMouseTarget {
public:
    CGUISkinWindow();
    ~CGUISkinWindow() override;

    /// False when there are errors in the skin: then there is no view either.
    bool Open(GUI::IWidget& parent, const char* path, bool visible);
    /// Takes the skin off the screen, and everything that was added to its model with it.
    void Close();
    /// The names that the skin uses; none when there are errors in it.
    const ISkinModelExposure* PreParseModel(const char* path);
    /// Variables for the skins that are read from now on.
    Containers::CNamedAttributes& GetPresetVariables() { return GetModelFactory().GetPresetVariables(); }
    CSkinModelFactory& GetModelFactory() { return m_factory.GetModelFactory(); }
    CSkinUIFactory& GetUIFactory() { return m_factory; }

    /// Whether the user is told about errors in a skin, as at first.
    void SetReportErrors(bool report) { m_reportErrors = report; }

    /// What is saved of the skin, and outlives it.
    CSkinState& GetState() { return m_state; }
    const CSkinState& GetState() const { return m_state; }
    /// What the user does in it.
    CSkinEdits& GetEdits() { return m_edits; }

    /// For skins without one. Not owned.
    void SetDefaultRightClickAction(DataModel::Objects::IConstAction* action) { m_defaultRightClickAction = action; }

    /// Fires after a value that is saved has changed.
    Core::IEventProvider& GetModelChangedEvent() const { return m_modelChangedEvent; }
    /// For objects outside the skin that are saved with it; may run on any thread.
    Core::ICommand& GetModelChangeListener() { return m_onModelChange; }

    /// For another thread that is about to change what the skin shows, so that the skin answers to all of it and not to parts: its
    /// timers rest. A new skin ends it, too.
    void SuspendTimers(bool suspend) { m_timers.suspended = suspend; }

    // The texts are never null.
    const char* GetAuthor() const { return m_author.GetString(); }
    const char* GetComment() const { return m_comment.GetString(); }
    const char* GetName() const { return m_name.GetString(); }
    const char* GetLanguageVersion() const { return m_languageVersion.GetString(); }
    const char* GetEngineLanguageVersion() const { return m_engineLanguageVersion.GetString(); }
    void SetAuthor(const char* author) override { m_author = author; }
    void SetComment(const char* comment) override { m_comment = comment; }
    void SetName(const char* name) override { m_name = name; }
    void SetLanguageVersion(const char* version) override { m_languageVersion = version; }
    void SetEngineLanguageVersion(const char* version) override { m_engineLanguageVersion = version; }
    void SetShowInfo(bool show) override { m_showInfo = show; }
    void SetShowWarnings(bool show) override { m_showWarnings = show; }

    const CGUISkinData& GetSkinUI() const override { return m_skinData; }
    CGUISkinData& GetSkinUI() override { return m_skinData; }
    void SetRefreshPriority(int priority) override;
    bool IsLoaded() const override { return m_loaded; }
    Core::IEventProvider& GetLoadedChangeEvent() const override { return m_loadedChangeEvent; }
    void SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) override;

    /// That of the whole native window, which even at 0 stays faintly visible.
    void SetOpacity(double opacity) override;
    /// 1 while nothing shines through the native window.
    double GetOpacity() const override;
    /// After the view has come into another window.
    void ReapplyOpacity() { SetOpacity(m_opacity); }
    Core::IEventProvider& GetOpacityChangeEvent() const { return m_opacityChangeEvent; }

    void SetRightClickAction(DataModel::Objects::IConstAction* action) override { m_rightClickAction = action; }

    Graphics::I2DGraphics* GetGraphics() const override { return m_background.get(); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    GUI::IMouseTarget* GetMouseTarget() override { return this; }

private:
    void OnSize(const GUI::ISizeEvent& event) override;
    bool OnCreate(const GUI::IEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnOpen(const GUI::IEvent& event) override;
    void OnLeftClick(const GUI::IMouseEvent& event) override;
    void OnRightClick(const GUI::IMouseEvent& event) override;
    void RunRightClickAction();

    bool Load();
    void Unload();
    void SetLoaded(bool loaded);
    void ExposeWindow();
    bool HasErrors() const { return m_log.GetCount(Core::IMessageLog::Error) > 0; }
    /// Shows the messages of the last parse if there are errors, and forgets them.
    void ReportErrors();

    void OnModelChange();
    void NotifyModelChange();

    /// Otherwise the skin would go with a window that is closed in the middle of one of its commands.
    Foundation::Ref<> m_keptView;
    CoreUtilities::CMemMessageLog m_log;
    std::unique_ptr<Graphics::I2DGraphics> m_background;
    Core::TCommand<CGUISkinWindow> m_onModelChange{this, &CGUISkinWindow::OnModelChange};

    Core::CCharString m_author;
    Core::CCharString m_name;
    Core::CCharString m_comment;
    Core::CCharString m_languageVersion;
    Core::CCharString m_engineLanguageVersion;
    Core::CCharString m_path;
    bool m_showWarnings = true;
    bool m_showInfo = false;
    bool m_reportErrors = true;
    bool m_loaded = false;

    mutable Core::CEventProvider m_loadedChangeEvent;
    mutable Core::CEventProvider m_modelChangedEvent;
    mutable Core::CEventProvider m_opacityChangeEvent;
    /// Whether the event below is on its way to the window's thread.
    std::atomic<bool> m_modelChangePosted{false};

    System::CThreadedTimer m_timerThread;
    /// All timers of the skin.
    struct CSkinTimers : System::CTimerSerializer {
        using CTimerSerializer::CTimerSerializer;
        void Execute() override {
            if (!suspended)
                CTimerSerializer::Execute();
        }
        std::atomic<bool> suspended{false};
    } m_timers;
    /// The thread of the skin's model, which is the window's own: what is posted runs in batches.
    System::CThreadInvokerSerializer m_modelInvoker;
    CGUISkinData m_skinData;
    CSkinParser m_parser;
    CSkinUIFactory m_factory;
    CSkinState m_state{*this, m_skinData.GetModel(), m_modelInvoker};
    CSkinEdits m_edits;

    double m_opacity = 1.0;
    DataModel::Objects::IConstAction* m_rightClickAction = nullptr;
    DataModel::Objects::IConstAction* m_defaultRightClickAction = nullptr;
};

}
