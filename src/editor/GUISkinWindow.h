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
#include "gui/CustomWidget.h"
#include "gui/MouseTarget.h"
#include "gui/WidgetEventsTarget.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/elements/ISkinWindow.h"
#include "SkinEngine/elements/SkinUIFactory.h"
#include "SkinEngine/model/ModelState.h"

namespace Nexel::Serialization {
class IHistoryManager;
}

namespace Nexel::AppEngine {

/// A widget that shows a skin:
///
///     const ISkinModelExposure* usedNames = window.PreParseModel(path);
///     ... add what the skin uses to window.GetSkinUI().GetSkinModel() ...
///     const bool loaded = window.Open(parent, path, true);
///
/// The skin is read when the view is created, and stays until `Close`, whatever becomes of the parent. The values of its state's
/// objects stay: the next skin gets them, and they are what is saved. `PreParseModel` may be left out when the skin needs nothing from
/// outside.
///
/// Opening, closing and deleting take the present skin down, so no command of it may be running then (see `AppKit::Teardown`).
///
/// Everything belongs to the thread that creates the view, except that other threads may save: they get what the skin's values were
/// after the last change.
class CGUISkinWindow : public GUI::CCustomWidget,
                       public virtual ISkinWindow,
                       public virtual Serialization::ISerializable,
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

    /// Each gesture in which the user changed something becomes a step of it. Not owned; may be null.
    void SetHistoryManager(Serialization::IHistoryManager* manager) { m_historyManager = manager; }
    /// For skins without one. Not owned.
    void SetDefaultRightClickAction(DataModel::Objects::IConstAction* action) { m_defaultRightClickAction = action; }

    /// Fires after a value that is saved has changed.
    Core::IEventProvider& GetModelChangedEvent() const { return m_modelChangedEvent; }
    /// Fires when a gesture has ended that changed something.
    Core::IEventProvider& GetGestureCommittedEvent() const { return m_gestureCommittedEvent; }

    // For objects outside the skin that belong to its state, too; both may run on any thread.
    Core::ICommand& GetModelChangeListener() { return m_onModelChange; }
    /// Makes the gesture that is going on one that changes something, unless the change is a foreign one.
    Core::ICommand& GetTrackedChangeListener() { return m_onTrackedChange; }

    /// Whether the user has changed something in the gesture that is going on.
    bool IsBeingEdited() const { return m_skinData.IsCaptured() && m_changedDuringGesture; }
    /// For whoever has made a step of it already.
    void ForgetEdit() { m_changedDuringGesture = false; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;
    // The same in two steps, of which only the second needs the window's thread. What was read last is what counts: whoever saves gets
    // it, and so does the next skin, also when the second step never comes.
    void ReadState(const Serialization::IReadDataStream& stream);
    void ApplyState();
    /// Switches the model on after it has been restored: it may follow the state, but not change it.
    void WakeModel();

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
    struct SSavedState {
        CModelState values;
        /// They come from a document, and the skin has yet to get them.
        bool waiting = false;
        bool incremental = false;
    };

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
    /// Brings the saved state up to date, when there is a skin and the caller may look at it.
    void CaptureState() const;
    CModelState GetSavedState() const;
    /// For the skin: nothing waits afterwards.
    SSavedState TakeSavedState();

    void OnModelChange();
    void NotifyModelChange();
    void OnTrackedChange();
    void OnGestureBegin();
    void OnGestureEnd();
    void OnLateChange();

    /// Otherwise the skin would go with a window that is closed in the middle of one of its commands.
    Foundation::Ref<> m_keptView;
    CoreUtilities::CMemMessageLog m_log;
    std::unique_ptr<Graphics::I2DGraphics> m_background;
    Core::TCommand<CGUISkinWindow> m_onModelChange{this, &CGUISkinWindow::OnModelChange};
    Core::TCommand<CGUISkinWindow> m_onTrackedChange{this, &CGUISkinWindow::OnTrackedChange};
    Core::TCommand<CGUISkinWindow> m_onGestureBegin{this, &CGUISkinWindow::OnGestureBegin};
    Core::TCommand<CGUISkinWindow> m_onGestureEnd{this, &CGUISkinWindow::OnGestureEnd};
    std::atomic<bool> m_changedDuringGesture{false};
    /// The last gesture has changed nothing yet.
    std::atomic<bool> m_changesLater{false};

    Core::CCharString m_author;
    Core::CCharString m_name;
    Core::CCharString m_comment;
    Core::CCharString m_languageVersion;
    Core::CCharString m_engineLanguageVersion;
    Core::CCharString m_path;
    /// The last skin that had the saved state.
    Core::CCharString m_statePath;
    bool m_showWarnings = true;
    bool m_showInfo = false;
    bool m_reportErrors = true;
    bool m_loaded = false;

    mutable Core::CEventProvider m_loadedChangeEvent;
    mutable Core::CEventProvider m_modelChangedEvent;
    mutable Core::CEventProvider m_opacityChangeEvent;
    mutable Core::CEventProvider m_gestureCommittedEvent;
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

    double m_opacity = 1.0;
    Serialization::IHistoryManager* m_historyManager = nullptr;
    DataModel::Objects::IConstAction* m_rightClickAction = nullptr;
    DataModel::Objects::IConstAction* m_defaultRightClickAction = nullptr;
    mutable System::CCriticalSection m_stateLock;
    mutable SSavedState m_state;
};

}
