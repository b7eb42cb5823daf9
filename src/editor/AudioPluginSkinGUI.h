#pragma once

#include "core/Command.h"
#include "core/EventProvider.h"
#include "editor/EditorFrame.h"
#include "editor/EditorMenus.h"
#include "editor/EditorWindows.h"
#include "editor/PresetCommands.h"
#include "editor/SkinBuilder.h"
#include "editor/SkinChoice.h"
#include "editor/SkinLoader.h"
#include "gui/osx/TimerProvider.h"
#include "plugin/ICustomPluginGUI.h"

namespace Nexel::Audio::Plugin {

/// The editor of a plug-in instance: a skin in the host's view, which gets to see the instance, its model and the editor's own
/// commands.
///
/// A skin refers to what it wants by name. Besides what `ExposePluginObjects` and the plug-in's model give, there are the actions
/// "OpenMenu", "OpenPresetsMenu", "DisplayAbout", "OpenManual", "OpenWebsite", "Undo", "Redo", "LoadPreset", "SavePreset",
/// "SaveCurrentPreset", "SaveAsDefaultPreset", "NextPreset", "PreviousPreset" and "ResetPresetMIDISettings",
/// "Show_dsp.input0_ControlSetup" and its likes for every parameter, and the values "current_preset.name" and
/// "current_preset.modified".
///
/// See IPluginGUI for the threads, and for what the host may do while a menu, a message or a dialog waits for the user.
class CAudioPluginSkinGUI : public virtual ICustomPluginGUI {
public:
    /// The popup menu that binds one parameter to MIDI.
    class CMIDIAutomSetupCommand;

    CAudioPluginSkinGUI();
    ~CAudioPluginSkinGUI() override;
    CAudioPluginSkinGUI(const CAudioPluginSkinGUI&) = delete;
    CAudioPluginSkinGUI& operator=(const CAudioPluginSkinGUI&) = delete;

    void SetConnections(const IPluginGUIConnections* connections) override;
    bool Open(void* parentView) override;
    void Close() override;
    void Show(bool visible) override;
    void SetBounds(const Core::C2DRectangle& bounds) override;
    void Redraw() override;
    Core::C2DSize GetSize() const override;
    const char* GetInfoText() const override { return ""; }
    void* GetNativeView() const override;
    Core::IEventProvider& GetSizeChangeEvent() const override { return m_sizeChangeEvent; }
    Core::IEventProvider& GetStateChangeEvent() const override { return m_stateChangeEvent; }
    double GetOpacity() const override { return m_frame.window.GetOpacity(); }
    Core::IEventProvider& GetOpacityChangeEvent() const override { return m_frame.window.GetOpacityChangeEvent(); }
    void BeginModelUpdate() override;
    void EndModelUpdate() override;
    void EndGlides() override;
    bool AddActionFactory(const char* name, AppEngine::ICustomActionFactory* factory, bool owned) override;
    bool AddCustomWidgetFactory(const char* name, AppEngine::ICustomWidgetFactory* factory, bool owned) override;
    void SetSkinConstant(const char* name, const char* value) override;

    /// The skin's choice and its values.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// What concerns the screen follows on the editor's thread; another skin comes only after this has returned.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    // For a plug-in within a plug-in, before the editor opens.

    void SetSkinFile(const char* path) { m_loader.SetSkinFile(path); }
    /// The skin looks at the parameters all the time: they change without telling.
    void SetHostedMode(bool hosted) { m_builder.SetHostedMode(hosted); }

private:
    void OnSkinResized();
    void ApplySkinSize();
    void OnSkinModelChanged();
    void OnGestureModified() { m_presets.SetModified(true); }
    /// Gives the skin, or the one that has been chosen in its place, the values that were read last.
    void ApplyRestoredState();

    bool m_resizePending = false;
    mutable Core::CEventProvider m_sizeChangeEvent;
    mutable System::CMTEventProvider m_stateChangeEvent;
    Core::TCommand<CAudioPluginSkinGUI> m_onSkinResized{this, &CAudioPluginSkinGUI::OnSkinResized};
    Core::TCommand<CAudioPluginSkinGUI> m_onApplySize{this, &CAudioPluginSkinGUI::ApplySkinSize};
    Core::TCommand<CAudioPluginSkinGUI> m_onSkinModelChanged{this, &CAudioPluginSkinGUI::OnSkinModelChanged};
    Core::TCommand<CAudioPluginSkinGUI> m_onGestureModified{this, &CAudioPluginSkinGUI::OnGestureModified};

    SEditorFrame m_frame;
    /// Also goes while the editor is closed.
    GUI::COSXTimerProvider m_idleTimer;
    CPresetCommands m_presets{m_frame};
    CSkinChoice m_choice{m_frame.connections};
    CSkinBuilder m_builder;
    CSkinLoader m_loader{m_frame, m_choice, m_builder, m_presets, m_stateChangeEvent};
    CEditorWindows m_windows{m_frame, m_choice, m_builder, m_loader};
    CEditorMenus m_menus{m_frame, m_presets, m_choice, m_loader, m_windows};
};

/// A new editor, for the caller to delete.
ICustomPluginGUI* CreatePluginSkinGUI();

}
