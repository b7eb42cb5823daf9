// How the loader follows its plug-in: the skin's objects that tell of it, its editor's window, and the user's edits in there.

#include <optional>

#include "audio/IFilterProductInfo.h"
#include "datamodel/ChangeCause.h"
#include "gui/OS.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/LoaderLearning.h"
#include "hosting/PluginEditorWindow.h"
#include "hosting/PluginFormat.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "hosting/WriteWithGesture.h"
#include "platform/appkit/Teardown.h"
#include "plugin/GUIConnections.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "plugin/PluginEditor.h"

namespace Nexel::Audio::PluginHost {

using Core::CCharString;

namespace {

/// In the parameters for the window's place: none, so that it comes to the middle of the screen.
constexpr int kNoPosition = 9999999;

template <class Link>
void Write(const Link& link, bool value) {
    if (link)
        link->SetValue(value ? 1.0 : 0.0);
}

}

const IAudioPluginPropertyValue* CLoadAudioPluginAction::GetPluginValue() const {
    return m_pluginProperty ? Runtime::QueryObject<IAudioPluginPropertyValue>(m_pluginProperty->GetValue()) : nullptr;
}

void CLoadAudioPluginAction::OnPluginChanged() {
    const bool showEditor = IsEditorShown();
    const IAudioPluginPropertyValue* value = GetPluginValue();
    Core::IRefCountItem<Plugin::IAudioPlugin*>* item = value ? value->GetPluginItem() : nullptr;
    if (item && item == m_plugin.GetItem()) {
        // Undo or a preset has given the same plug-in another state.
        Write(m_bypass, GetPlugin()->GetAudioProcessor().IsBypassed());
        return;
    }

    if (m_plugin.GetItem()) {
        if (m_editorWindow && !item)
            CloseEditorForGood();
        else if (m_editorWindow)
            m_editorWindow->SetEditor(nullptr, nullptr, nullptr);
        ReleasePlugin();
    }
    m_plugin.Set(item);
    if (IsPluginLoaded()) {
        ListenToParams(true);
        Write(m_bypass, GetPlugin()->GetAudioProcessor().IsBypassed());
        if (m_learnMode)
            StartLearning();
        RefreshMappedParameters();
    } else {
        Write(m_bypass, false);
    }
    Write(m_error, value && !IsPluginLoaded());
    UpdatePluginName();
    Write(m_loaded, IsPluginLoaded());
    if (!IsPluginLoaded())
        return;
    if (showEditor)
        OpenEditorWindow();
    else
        CloseEditorWindow();
}

void CLoadAudioPluginAction::ListenToParams(bool listen) {
    Containers::IVector<DataModel::ICaptureParam>& params = GetPluginParams();
    const auto follow = [listen](Core::IEventProvider& event, Core::ICommand& command) {
        if (listen)
            event.AddListener(command);
        else
            event.RemoveListener(static_cast<const Core::ICommand*>(&command));
    };
    for (int i = 0; i < params.GetCount(); ++i) {
        follow(params.Get(i).GetBeginCaptureEvent(), m_onParamBegin);
        follow(params.Get(i).GetValueChangedEvent(), m_onParamValue);
        follow(params.Get(i).GetEndCaptureEvent(), m_onParamEnd);
    }
}

void CLoadAudioPluginAction::ReleasePlugin() {
    m_learnMode = false;
    StopLearning();
    RemoveMappedParameters();
    if (m_genericGUI) {
        m_genericGUI->Close();
        // A command of its skin may be running, and needs the plug-in's parameters.
        AppKit::Teardown::Request([plugin = m_plugin, gui = std::shared_ptr(std::move(m_genericGUI)),
                                   editor = std::shared_ptr(std::move(m_genericEditor))] { gui->SetConnections(nullptr); });
    }
    if (IsPluginLoaded())
        ListenToParams(false);
    EndParamGestures();
    m_plugin.Set(nullptr);

    const Core::CAutoLock lock(m_lock);
    m_gestureDepth = 0;
    m_changePending = m_changeTold = false;
}

void CLoadAudioPluginAction::EndParamGestures() {
    if (!IsPluginLoaded())
        return;
    Containers::IVector<DataModel::ICaptureParam>& params = GetPluginParams();
    for (int i = 0; i < params.GetCount(); ++i)
        params.Get(i).EndCapture();
}

void CLoadAudioPluginAction::CloseEditorForGood() {
    if (m_editorWindow) {
        m_editorWindow->SetEditor(nullptr, nullptr, nullptr);
        // It may be in the middle of opening a skin that has a question for the user.
        AppKit::Teardown::Request([window = std::shared_ptr(std::move(m_editorWindow))] {});
    }
    for (const CParamLink& position : {m_horizontalPosition, m_verticalPosition})
        if (position)
            WriteWithGesture(*position.object, kNoPosition);
    OnEditorWindowClosed();
}

CCharString CLoadAudioPluginAction::GetTitlePrefix() const {
    CCharString prefix(m_displayPrefix);
    if (m_customName && *m_customName->GetValue()) {
        prefix.Append(m_customName->GetValue());
        prefix.Append(" / ");
    }
    return prefix;
}

void CLoadAudioPluginAction::UpdatePluginName() {
    if (!m_name)
        return;
    if (IsPluginLoaded()) {
        const bool hasCustomName = m_customName && *m_customName->GetValue();
        const CCharString name(hasCustomName ? m_customName->GetValue() : GetPlugin()->GetProductInfo().GetName());
        m_name->SetValue(name.GetString());
        if (m_editorWindow)
            m_editorWindow->SetTitlePrefix(GetTitlePrefix().GetString());
    } else if (m_pluginProperty) {
        m_name->SetValue(GetPluginValue() ? "Plug-In Missing!" : "No Plug-in");
    }
}

void CLoadAudioPluginAction::OnTrackUndoChanged() {
    m_trackUndo = m_trackUndoParam->GetValue() != 0.0;
}

void CLoadAudioPluginAction::OnBypassChanged() {
    const bool bypassed = m_bypass->GetValue() != 0.0;
    if (!IsPluginLoaded() || GetPlugin()->GetAudioProcessor().IsBypassed() == bypassed)
        return;
    GetPlugin()->GetAudioProcessor().SetBypass(bypassed);
    // The plug-in saves it, but the skin may not.
    NotifyStateChanged();
}

void CLoadAudioPluginAction::OnShowEditorChanged() {
    if (!m_reactsToShowEditor || !IsPluginLoaded())
        return;
    if (m_showEditor->GetValue() == 0.0 || !m_widget)
        CloseEditorWindow();
    else if (DataModel::CChangeCause::Get() == DataModel::ECause::State)
        // Another plug-in may come next, and not every editor survives being closed as soon as it is open.
        PostToModelThread(&CLoadAudioPluginAction::OpenRestoredEditor);
    else
        OpenEditorWindow();
}

void CLoadAudioPluginAction::OpenRestoredEditor() {
    if (IsEditorShown() && !IsEditorWindowOpen())
        OpenEditorWindow();
}

void CLoadAudioPluginAction::OnAliveChanged() {
    if (!m_editorWindow || !IsAlive())
        return;
    PlaceEditorWindow();
    m_editorWindow->Show(true);
}

void CLoadAudioPluginAction::OnWidgetWindowChanged() {
    if (!IsEditorWindowOpen() || !m_widget->GetOwningWindow())
        return;
    m_editorWindow->SetOwnerWindow(m_widget->GetOwningWindow());
    m_editorWindow->BringToFront();
}

bool CLoadAudioPluginAction::IsEditorWindowOpen() const {
    return m_editorWindow && m_editorWindow->IsSystemObjectCreated();
}

bool CLoadAudioPluginAction::IsEditorShown() const {
    return m_showEditor ? m_showEditor->GetValue() != 0.0 : IsEditorWindowOpen();
}

void CLoadAudioPluginAction::WriteShowEditor(bool show) {
    if (!m_showEditor)
        return;
    m_reactsToShowEditor = false;
    WriteWithGesture(*m_showEditor.object, show ? 1.0 : 0.0);
    m_reactsToShowEditor = true;
}

void CLoadAudioPluginAction::OnEditorWindowClosed() {
    EndParamGestures();
    if (!m_showEditor)
        return;
    const CUndoStep step(m_environment.changeBracket);
    WriteShowEditor(false);
}

void CLoadAudioPluginAction::ShowEditorWindow(bool show) {
    if (IsPluginLoaded() && show && m_widget)
        OpenEditorWindow();
    else
        CloseEditorWindow();
    WriteShowEditor(show && IsPluginLoaded());
}

void CLoadAudioPluginAction::SetEditorVisible(bool show) {
    ShowEditorWindow(show);
    if (!IsPluginLoaded())
        ReportMissingPlugin();
}

void CLoadAudioPluginAction::ReportMissingPlugin() const {
    const auto* value = m_pluginProperty ? Runtime::QueryObject<CAudioPluginPropertyValue>(m_pluginProperty->GetValue()) : nullptr;
    if (!value || !m_widget)
        return;
    const bool isVST = Runtime::QueryObject<VSTHost::CVSTPluginPropertyValue>(m_pluginProperty->GetValue());
    CCharString title("Error Loading ");
    title.Append(value->GetPluginName());
    CCharString text("Could not load the following plug-in:\n");
    text.Append(isVST ? value->GetPluginLocation() : value->GetPluginName());
    text.Append("\n\nPlease check that your ");
    text.Append(isVST ? "VST plug-in" : "plug-in");
    text.Append(" is properly installed and ");
    text.Append(kArchitecture);
    text.Append(" compatible.\n");
    if (isVST)
        text.Append("\nYou may also want to verify your vst plug-ins directory in the preferences.");
    GUI::OS::ShowInformationMessage(m_widget->GetNativeHandle(), text.GetString(), title.GetString());
}

void CLoadAudioPluginAction::OpenEditorWindow() {
    if (!IsPluginLoaded() || !m_widget)
        return;
    const bool isNew = !m_editorWindow;
    if (isNew) {
        m_editorWindow = std::make_unique<CPluginEditorWindow>();
        m_editorWindow->GetCloseEventProvider().AddListener(m_onWindowClosed);
        m_editorWindow->GetFrameChangeEventProvider().AddListener(m_onWindowMoved);
    }
    m_editorWindow->SetTitlePrefix(GetTitlePrefix().GetString());
    m_editorWindow->Show(false);
    m_movesWindow = true;
    m_editorWindow->SetEditor(GetPluginEditor(), &GetPlugin()->GetProductInfo(), m_widget->GetOwningWindow());
    // For skins that keep no place. It starts in the corner, with its title bar beyond the screen.
    if (isNew && m_editorWindow)
        GUI::CenterWindow(*m_editorWindow);
    PlaceEditorWindow();
    if (m_editorWindow)
        m_editorWindow->Show(IsAlive());
    m_movesWindow = false;
}

void CLoadAudioPluginAction::CloseEditorWindow() {
    if (!m_editorWindow)
        return;
    m_editorWindow->DestroySystemObject();
    EndParamGestures();
}

void CLoadAudioPluginAction::PlaceEditorWindow() {
    if (!m_editorWindow || !IsAlive() || m_writesPosition)
        return;
    m_windowPosition = m_editorWindow->GetPosition();
    const Core::C2DPoint wanted(GetInteger(m_horizontalPosition, m_windowPosition.x),
                                GetInteger(m_verticalPosition, m_windowPosition.y));
    if (wanted == m_windowPosition)
        return;

    const bool movesWindow = std::exchange(m_movesWindow, true);
    if (wanted.x == kNoPosition || wanted.y == kNoPosition)
        GUI::CenterWindow(*m_editorWindow);
    else
        m_editorWindow->SetPosition(wanted);
    m_windowPosition = m_editorWindow->GetPosition();
    m_movesWindow = movesWindow;
}

void CLoadAudioPluginAction::OnEditorWindowMoved() {
    // The event also comes with a new size.
    if (m_movesWindow || !IsEditorWindowOpen() || m_editorWindow->GetPosition() == m_windowPosition)
        return;
    m_windowPosition = m_editorWindow->GetPosition();
    m_writesPosition = true;
    if (m_horizontalPosition)
        WriteWithGesture(*m_horizontalPosition.object, m_windowPosition.x);
    if (m_verticalPosition)
        WriteWithGesture(*m_verticalPosition.object, m_windowPosition.y);
    m_writesPosition = false;
}

Plugin::IPluginEditor* CLoadAudioPluginAction::GetPluginEditor() {
    if (Plugin::IPluginEditor* editor = GetPlugin()->GetEditor())
        return editor;
    if (m_genericEditor || m_genericSkin.IsEmpty() || !m_environment.createGenericEditor)
        return m_genericEditor.get();

    m_genericGUI = m_environment.createGenericEditor(m_genericSkin.GetString());
    if (!m_genericGUI)
        return nullptr;
    Plugin::IAudioProcessor& processor = GetPlugin()->GetAudioProcessor();
    Plugin::CGUIConnections::SValues connections;
    connections.productInfo = &GetPlugin()->GetProductInfo();
    connections.processInfo = &processor.GetProcessInfo();
    connections.inputParams = &processor.GetParameters();
    const Plugin::CGUIConnections record(connections);
    m_genericGUI->SetConnections(&record);
    m_genericEditor = std::make_unique<Plugin::CPluginEditor>(*m_genericGUI);
    return m_genericEditor.get();
}

void CLoadAudioPluginAction::OnParamBeginCapture() {
    {
        const Core::CAutoLock lock(m_lock);
        if (m_gestureDepth++ > 0)
            return;
    }
    if (!m_trackUndo || m_savesElsewhere || !m_invoker || !m_invoker->IsInvokerThread())
        return;
    // To undo the edit leads back to what there is now: an empty step brings the history up to date.
    const CUndoStep step(m_environment.changeBracket);
    const Core::CAutoLock lock(m_lock);
    m_changePending = false;
}

void CLoadAudioPluginAction::OnParamValueChanged() {
    {
        const Core::CAutoLock lock(m_lock);
        m_changePending = true;
        if (std::exchange(m_changeTold, true))
            return;
    }
    RunOnModelThread(&CLoadAudioPluginAction::NotifyStateChanged);
}

void CLoadAudioPluginAction::OnParamEndCapture() {
    {
        const Core::CAutoLock lock(m_lock);
        m_gestureDepth = std::max(m_gestureDepth - 1, 0);
        if (m_gestureDepth > 0)
            return;
        m_changeTold = false;
    }
    if (!m_trackUndo)
        return;
    // Another thread may need what the plug-in holds during this call, to save its state.
    if (m_savesElsewhere)
        PostToModelThread(&CLoadAudioPluginAction::CommitUndoStep);
    else
        RunOnModelThread(&CLoadAudioPluginAction::CommitUndoStep);
}

void CLoadAudioPluginAction::RunOnModelThread(void (CLoadAudioPluginAction::*work)()) {
    if (m_invoker && m_invoker->IsInvokerThread())
        (this->*work)();
    else
        PostToModelThread(work);
}

void CLoadAudioPluginAction::PostToModelThread(void (CLoadAudioPluginAction::*work)()) {
    if (!m_invoker)
        return;
    m_invoker->InvokeAsync(new Core::CFunctionCommand([this, work, life = Core::CLifeWatch(m_life)] {
                               if (!life.IsOver())
                                   (this->*work)();
                           }),
                           true);
}

void CLoadAudioPluginAction::NotifyStateChanged() {
    {
        const Core::CAutoLock lock(m_lock);
        // A gesture is told of once.
        if (m_gestureDepth == 0)
            m_changeTold = false;
    }
    if (m_environment.stateChangedCommand)
        m_environment.stateChangedCommand->Execute();
}

void CLoadAudioPluginAction::CommitUndoStep() {
    {
        const Core::CAutoLock lock(m_lock);
        const bool changed = std::exchange(m_changePending, false);
        if (!changed || m_gestureDepth > 0)
            return;
    }
    // The controls that follow the plug-in belong to the step.
    for (std::size_t i = 0; i < m_mappedParameters.size(); ++i)
        m_mappedParameters[i]->CatchUp();
    // The edit is over, and not a part of the state that undo goes back to.
    std::optional<DataModel::CChangeCause> over(std::in_place, DataModel::ECause::Foreign);
    const CUndoStep step(m_environment.changeBracket);
    over.reset();
    if (m_environment.stateChangedCommand)
        m_environment.stateChangedCommand->Execute();
}

}
