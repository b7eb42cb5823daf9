#include "editor/GUISkinWindow.h"

#include <utility>

#include "core/DynamicObject.h"
#include "core/Ownership.h"
#include "datamodel/ChangeCause.h"
#include "datamodel/IAction.h"
#include "graphics/GraphicResourcesManager.h"
#include "gui/IEvent.h"
#include "gui/OS.h"
#include "gui/ResourcesManager.h"
#include "SkinEngine/SkinErrorReport.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::AppEngine {

namespace {

constexpr int kModelRefreshTime = 50;
constexpr Core::C2DSize kSmallestSize{20, 20};

/// Makes one interface of an object known to the skin's model. The object must outlive it.
template <class I>
void Expose(ISkinModel& model, const char* name, I& object) {
    auto* const entry = new Runtime::CDynamicObject;
    entry->AddObject(new Core::TOwnership<I>(&object, false), Runtime::TypeIdOf<I>());
    model.GetObjects().AddObject(name, entry, true);
}

}

CGUISkinWindow::CGUISkinWindow()
    : CWidgetEventsTarget(m_nativeEventsHandler),
      CMouseTarget(&m_nativeMouseTarget),
      m_timerThread(GetThreadInvoker(), false),
      m_timers(GetTimerProvider()),
      m_modelInvoker(GetThreadInvoker(), &m_timers, kModelRefreshTime),
      m_skinData(m_timers, m_modelInvoker, &m_log),
      m_parser(m_log),
      m_factory(m_log, m_parser, *this, GUI::CResourcesManager::GetInstance().GetGraphicResources()),
      m_edits(m_skinData, m_state, m_modelInvoker, *GetThreadInvoker()) {}

CGUISkinWindow::~CGUISkinWindow() {
    Close();
    m_background.reset();
    GUI::CResourcesManager::GetInstance().Purge(false);
    m_timers.SetEnabled(false);
}

// Loading.

bool CGUISkinWindow::Open(GUI::IWidget& parent, const char* path, bool visible) {
    m_path = path;
    Show(visible);
    if (Create(parent))
        return true;
    ReportErrors();
    return false;
}

void CGUISkinWindow::Close() {
    // What is half typed must not change the state that waits for the next skin.
    const DataModel::CChangeCause cause(m_state.IsWaiting() ? DataModel::ECause::State : DataModel::CChangeCause::Get());
    DestroySystemObject();
    m_keptView = nullptr;
    // A skin that never opened has nothing else to end it.
    Unload();
    // What the skin has logged while it ran is no fault of the next one.
    m_log.Clear();
}

const ISkinModelExposure* CGUISkinWindow::PreParseModel(const char* path) {
    if (!m_factory.PreParseModel(path) || HasErrors()) {
        ReportErrors();
        return nullptr;
    }
    m_log.Clear();
    return &m_skinData.GetSkinModel().GetUsedNames();
}

void CGUISkinWindow::ReportErrors() {
    const bool report = m_reportErrors && HasErrors();
    CoreUtilities::CMemMessageLog log = std::exchange(m_log, {});
    if (report)
        ReportSkinMessages(log, this, m_showWarnings, m_showInfo);
}

bool CGUISkinWindow::OnCreate(const GUI::IEvent& event) {
    m_keptView = GetNativeHandle();
    m_opacity = 1.0;
    const bool created = CWidgetEventsTarget::OnCreate(event);
    SetMouseFlag(false);
    return created && Load();
}

bool CGUISkinWindow::Load() {
    CSkinModel& model = m_skinData.GetModel();
    m_timers.suspended = false;
    m_modelChangePosted = false;
    ExposeWindow();

    // Whatever is connected to the plug-in must not send it the skin's first values, but those that were saved.
    GetModelFactory().SetEnablesModel(false);
    const bool ok = m_factory.ParseSkinFile(m_path.GetString()) && !HasErrors();

    if (ok) {
        GUI::CResourcesManager::GetInstance().Purge(false);
        m_modelInvoker.Activate();
        m_state.Start(m_path);
        // Texts have changed since they got their room.
        m_skinData.UpdateLayout();
    }
    const Core::C2DSize size = GetSize();
    if (size.width == 0 || size.height == 0)
        SetSize(kSmallestSize);

    if (ok) {
        model.GetStateChangeEvent().AddListener(m_onModelChange);
        model.GetTrackedStateChangeEvent().AddListener(m_edits.GetChangeListener());
        m_log.Clear();
        m_timerThread.SetEnabled(m_skinData.GetRefreshPriority() != 0);
        SetLoaded(true);
    }

    m_parser.ResetElementHandlers();
    m_parser.ClearFileExistsCache();
    m_factory.ResetStyle();
    return ok;
}

void CGUISkinWindow::ExposeWindow() {
    ISkinModel& model = m_skinData.GetSkinModel();
    Expose<Core::IRefreshTime>(model, "nexelUI.model_thread", m_modelInvoker);
    Expose<GUI::IWidget>(model, "nexelUI.widget", *this);
}

void CGUISkinWindow::Unload() {
    m_timerThread.SetEnabled(false);
    m_modelInvoker.Deactivate();
    m_modelInvoker.Clear();
    m_skinData.GetModel().GetStateChangeEvent().RemoveListener(&m_onModelChange);
    m_skinData.GetModel().GetTrackedStateChangeEvent().RemoveListener(&m_edits.GetChangeListener());
    m_factory.ResetStyle();
    m_skinData.Clear();
    m_modelInvoker.Clear();
    SetRefreshPriority(0);
    m_modelChangePosted = false;
    SetLoaded(false);
}

void CGUISkinWindow::SetLoaded(bool loaded) {
    if (std::exchange(m_loaded, loaded) != loaded)
        m_loadedChangeEvent.Notify();
}

void CGUISkinWindow::OnDestroy(const GUI::IEvent& event) {
    // What a skin with errors has built has no values worth keeping.
    if (m_loaded) {
        m_edits.EndGlides();
        m_state.Stop();
    }
    CWidgetEventsTarget::OnDestroy(event);
    Unload();
}

void CGUISkinWindow::SetRefreshPriority(int priority) {
    if (priority == m_skinData.GetRefreshPriority())
        return;
    m_skinData.SetRefreshPriority(priority);
    const bool hasThread = priority == 1 || priority == 2;
    m_timers.SetTimerProvider(hasThread ? static_cast<System::ITimerProvider*>(&m_timerThread) : GetTimerProvider());
    if (m_loaded)
        m_timerThread.SetEnabled(hasThread);
}

// The native window.

void CGUISkinWindow::OnOpen(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnOpen(event);
    ReapplyOpacity();
}

void CGUISkinWindow::OnSize(const GUI::ISizeEvent& event) {
    if (m_background)
        m_background->SetSize(event.GetSize());
    CWidgetEventsTarget::OnSize(event);
}

void CGUISkinWindow::SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) {
    m_background = std::move(background);
    if (m_background)
        m_background->SetSize(GetSize());
    Invalidate();
}

void CGUISkinWindow::SetOpacity(double opacity) {
    const double previous = std::exchange(m_opacity, opacity);
    GUI::NativeObject* window = GetOwningWindow();
    if (!window)
        return;
    GUI::OS::SetWindowAlpha(window, static_cast<float>(opacity * 220.0 + 35.5) / 255.0f);
    if (opacity != previous)
        m_opacityChangeEvent.Notify();
}

double CGUISkinWindow::GetOpacity() const {
    GUI::NativeObject* window = GetOwningWindow();
    return window && GUI::OS::IsWindowOpaque(window) ? 1.0 : m_opacity;
}

void CGUISkinWindow::OnLeftClick(const GUI::IMouseEvent& event) {
    if (event.IsModifierKeyDown(GUI::EModifierKey::Control))
        RunRightClickAction();
    else
        CMouseTarget::OnLeftClick(event);
}

void CGUISkinWindow::OnRightClick(const GUI::IMouseEvent&) {
    RunRightClickAction();
}

void CGUISkinWindow::RunRightClickAction() {
    DataModel::Objects::IConstAction* action = m_rightClickAction ? m_rightClickAction : m_defaultRightClickAction;
    if (!action)
        return;
    m_skinData.BeginCapture();
    action->Execute();
    m_skinData.EndCapture();
}

// What changes.

void CGUISkinWindow::OnModelChange() {
    if (m_modelChangePosted.exchange(true))
        return;
    // Without a view, the command is only deleted.
    GetThreadInvoker()->InvokeAsync(new Core::TCommand(this, &CGUISkinWindow::NotifyModelChange), true);
}

void CGUISkinWindow::NotifyModelChange() {
    m_modelChangePosted = false;
    m_state.Capture();
    m_modelChangedEvent.Notify();
}

}
