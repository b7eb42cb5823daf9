#include "editor/AudioPluginSkinGUI.h"

#include <utility>

#include "core/IDataStream.h"
#include "core/MemDataObject.h"
#include "gui/OS.h"
#include "platform/foundation/Thread.h"
#include "plugin/IAudioPluginModel.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::Audio::Plugin {

namespace {

constexpr int kIdleMilliseconds = 100;
constexpr int kVersion = 1;

/// Reads the skin's own part of the document.
class CSkinStateReader : public Serialization::IDeSerialize {
public:
    explicit CSkinStateReader(AppEngine::CSkinState& state) : m_state(state) {}
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        m_state.ReadState(stream);
        return true;
    }

private:
    AppEngine::CSkinState& m_state;
};

}

ICustomPluginGUI* CreatePluginSkinGUI() {
    return new CAudioPluginSkinGUI;
}

CAudioPluginSkinGUI::CAudioPluginSkinGUI()
    : m_builder(m_frame, [this](AppEngine::ISkinModel& model, const AppEngine::ISkinModelExposure& usedNames) {
          m_menus.ExposeActions(model, usedNames);
          m_presets.ExposeValues(model, usedNames);
      }) {
    m_frame.window.GetModelChangedEvent().AddListener(m_onSkinModelChanged);
    m_frame.window.GetEdits().GetGestureCommittedEvent().AddListener(m_onGestureModified);
}

CAudioPluginSkinGUI::~CAudioPluginSkinGUI() {
    m_frame.window.GetModelChangedEvent().RemoveListener(&m_onSkinModelChanged);
    m_frame.window.GetEdits().GetGestureCommittedEvent().RemoveListener(&m_onGestureModified);
    SetConnections(nullptr);
}

// The plug-in instance.

void CAudioPluginSkinGUI::SetConnections(const IPluginGUIConnections* connections) {
    m_presets.Disconnect();
    if (IAudioPluginModel* model = m_frame.connections.GetAudioPluginModel()) {
        model->GetStateChangeEvent().RemoveListener(&m_frame.window.GetModelChangeListener());
        model->GetModificationEvent().RemoveListener(&m_frame.window.GetEdits().GetChangeListener());
    }
    Close();
    m_loader.Unload();
    m_menus.Disconnect();
    m_builder.Disconnect();
    if (Core::ICommand* idle = m_frame.connections.GetIdleCommand())
        m_idleTimer.StopTimer(idle, false);

    m_frame.connections.Assign(connections);
    m_frame.window.GetEdits().SetHistoryManager(m_frame.connections.GetHistoryManager());
    m_frame.window.GetState().SetInputs(m_frame.connections.GetInputParams());
    if (!connections)
        return;

    if (IAudioPluginModel* model = m_frame.connections.GetAudioPluginModel()) {
        model->GetStateChangeEvent().AddListener(m_frame.window.GetModelChangeListener());
        model->GetModificationEvent().AddListener(m_frame.window.GetEdits().GetChangeListener());
    }
    m_builder.Connect();
    m_menus.Connect();
    m_presets.Connect();
    if (Core::ICommand* idle = m_frame.connections.GetIdleCommand()) {
        m_idleTimer.SetRunLoop(&Foundation::Thread::GetCurrent()->GetLoop());
        m_idleTimer.StartTimer(kIdleMilliseconds, idle);
    }
    m_choice.FollowGlobalSkin();
}

// The host's window.

bool CAudioPluginSkinGUI::Open(void* parentView) {
    auto* const parent = static_cast<GUI::NativeObject*>(parentView);
    if (!parent)
        return false;
    if (m_frame.IsOpen() && m_frame.window.IsSystemObjectCreated()) {
        GUI::OS::SetViewParent(m_frame.GetView(), parent);
        m_frame.host.SetSize(m_frame.window.GetSize());
        m_frame.window.ReapplyOpacity();
        return true;
    }

    Close();
    m_presets.RefreshPresetInfo();
    m_frame.host.SetPosition({});
    m_frame.host.Show(false);
    if (!m_frame.host.CreateNativeView(parent))
        return false;
    m_frame.window.GetSizeEvent().AddListener(m_onSkinResized);
    m_loader.OnOpened();
    if (!m_frame.IsOpen())
        return false;
    m_frame.host.SetSize(m_frame.window.GetSize());
    m_frame.host.BringToFront();
    // What undo goes back to includes the editor's state.
    if (Serialization::IHistoryManager* history = m_frame.connections.GetHistoryManager())
        history->UpdateState();
    return true;
}

void CAudioPluginSkinGUI::Close() {
    m_windows.Close();
    m_frame.window.GetSizeEvent().RemoveListener(&m_onSkinResized);
    m_frame.host.DestroySystemObject();
    // What was posted to end these has gone with the view.
    m_resizePending = false;
    m_loader.OnClosed();
}

void CAudioPluginSkinGUI::Show(bool visible) {
    m_frame.host.Show(visible);
}

void CAudioPluginSkinGUI::SetBounds(const Core::C2DRectangle& bounds) {
    m_frame.host.SetPosition(bounds.position);
    m_frame.host.SetSize(bounds.size);
    m_frame.window.SetSize(bounds.size);
}

void CAudioPluginSkinGUI::Redraw() {
    m_frame.host.Invalidate();
}

Core::C2DSize CAudioPluginSkinGUI::GetSize() const {
    return m_frame.window.GetSize();
}

void* CAudioPluginSkinGUI::GetNativeView() const {
    return m_frame.GetView();
}

void CAudioPluginSkinGUI::OnSkinResized() {
    // One that is still loading may yet be refused.
    if (!m_frame.window.IsLoaded() || std::exchange(m_resizePending, true))
        return;
    // A skin that is being laid out may take several sizes one after the other.
    m_frame.host.GetThreadInvoker()->InvokeAsync(&m_onApplySize, false);
}

void CAudioPluginSkinGUI::ApplySkinSize() {
    m_resizePending = false;
    m_frame.host.SetSize(m_frame.window.GetSize());
    m_sizeChangeEvent.Notify();
}

// The saved state.

void CAudioPluginSkinGUI::OnSkinModelChanged() {
    if (m_frame.window.GetEdits().IsGoingOn())
        m_presets.SetModified(true);
    m_stateChangeEvent.Notify();
}

bool CAudioPluginSkinGUI::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("version", kVersion);
    ok = m_choice.WriteSkinSettings(stream) && ok;
    ok = stream.WriteBool("changedSincePresetLoaded", m_presets.IsCurrentPresetModified()) && ok;
    return stream.WriteObject("skin", m_frame.window.GetState()) && ok;
}

bool CAudioPluginSkinGUI::DeSerialize(Serialization::IReadDataStream& stream) {
    // The skin first, so that the editor's thread doesn't give its values to the old one.
    if (m_choice.ReadSkinSettings(stream))
        m_loader.SetOutdated();
    std::int32_t version = 0;
    stream.ReadInt("version", version);
    // A whole state that says nothing of it is a preset that has just been loaded.
    bool modified = stream.IsIncremental() && m_presets.IsCurrentPresetModified();
    if (version > 0 || stream.IsIncremental())
        stream.ReadBool("changedSincePresetLoaded", modified);
    m_presets.SetModified(modified);
    CSkinStateReader reader(m_frame.window.GetState());
    if (!stream.ReadObject("skin", reader) && !stream.IsIncremental())
        m_frame.window.GetState().ReadState(Serialization::CMemDataObject());
    // Another skin may have questions for the user, and these must not hold up an instance that is half restored.
    if (m_loader.IsOutdated())
        m_frame.host.GetThreadInvoker()->InvokeAsync(new Core::TCommand(this, &CAudioPluginSkinGUI::ApplyRestoredState), true);
    else
        m_frame.RunOnEditorThread([this] { ApplyRestoredState(); });
    return true;
}

void CAudioPluginSkinGUI::ApplyRestoredState() {
    const auto applyValues = [this] {
        // The update that this belongs to may not be over.
        if (m_frame.window.GetState().IsUpdating())
            m_frame.window.GetSkinUI().GetSkinModel().SetEnabled(false);
        m_frame.window.GetState().ApplyState();
    };
    if (m_loader.IsOutdated())
        m_loader.Update(applyValues);
    else
        applyValues();
}

// While another thread changes the whole state, the skin must not answer to the first half of it.

void CAudioPluginSkinGUI::BeginModelUpdate() {
    m_frame.window.GetState().BeginUpdate();
    m_frame.window.SuspendTimers(true);
    m_frame.RunOnEditorThread([this] {
        m_frame.window.GetSkinUI().GetSkinModel().SetEnabled(false);
        m_frame.window.SuspendTimers(false);
    });
}

void CAudioPluginSkinGUI::EndModelUpdate() {
    m_frame.window.GetState().EndUpdate();
    m_frame.RunOnEditorThread([this] {
        if (m_frame.window.GetState().IsUpdating())
            return;
        m_frame.window.GetEdits().BeginAnew();
        // The new state is not for a skin that is waiting to be replaced.
        if (m_frame.window.IsLoaded() && !m_loader.IsOutdated()) {
            m_frame.window.GetState().ApplyState();
            m_frame.window.GetState().Wake();
            // Texts get their room as if the skin had opened with the new state.
            m_frame.window.GetSkinUI().UpdateLayout();
        }
    });
}

void CAudioPluginSkinGUI::EndGlides() {
    if (m_frame.host.GetThreadInvoker()->IsInvokerThread())
        m_frame.window.GetEdits().EndGlides();
}

// Extensions.

bool CAudioPluginSkinGUI::AddActionFactory(const char* name, AppEngine::ICustomActionFactory* factory, bool owned) {
    return m_frame.window.GetModelFactory().AddActionFactory(name, factory, owned);
}

bool CAudioPluginSkinGUI::AddCustomWidgetFactory(const char* name, AppEngine::ICustomWidgetFactory* factory, bool owned) {
    return m_frame.window.GetUIFactory().AddCustomWidgetFactory(name, factory, owned);
}

void CAudioPluginSkinGUI::SetSkinConstant(const char* name, const char* value) {
    m_builder.SetSkinConstant(name, value);
}

}
