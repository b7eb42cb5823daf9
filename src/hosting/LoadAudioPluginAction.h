#pragma once

#include <atomic>
#include <cmath>
#include <functional>
#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/Geometry.h"
#include "core/Life.h"
#include "core/RefCountItem.h"
#include "datamodel/ICaptureObject.h"
#include "gui/Forward.h"
#include "hosting/Forward.h"
#include "SkinEngine/model/BaseCustomAction.h"

namespace Nexel::GUI {
class IMenu;
}

namespace Nexel::Runtime {
class INamedObjectsFactory;
}

namespace Nexel::Audio::DSP {
struct AudioProcessingContext;
}

namespace Nexel::Audio::PluginHost {

/// What the editor gives to the loaders of its skin. Nothing is owned; all of it must outlive them.
struct SLoaderEnvironment {
    /// What happens between its beginning and its end is one step for undo.
    Core::ICapture* changeBracket = nullptr;
    /// Tells editor and host that the plug-in's state has changed.
    Core::ICommand* stateChangedCommand = nullptr;
    /// Where plug-ins find what the user prefers; may be null.
    Runtime::INamedObjectsFactory* preferences = nullptr;
    /// Makes an editor of a skin file, for plug-ins without one; may be empty.
    std::function<std::unique_ptr<Plugin::ICustomPluginGUI>(const char* skinFile)> createGenericEditor;
};

/// The skin action "load_plugin_action": loads a plug-in of another format into a custom property, shows its editor, and connects its
/// parameters and its MIDI with ours. Running it opens the menu with all that.
///
/// The property's value owns the plug-in. The loader follows the property, whoever changes it, and keeps the skin's objects and the
/// editor's window in step. Its skin element says which objects those are; the plug-in can do without all but three of them.
///
/// Belongs to the editor's thread, which is also that of the skin's model. Events of the hosted plug-in's parameters may come on any.
class CLoadAudioPluginAction : public AppEngine::CBaseCustomAction {
public:
    CLoadAudioPluginAction(const Containers::IConstNamedAttributes& attributes, const SLoaderEnvironment& environment);
    ~CLoadAudioPluginAction() override;
    CLoadAudioPluginAction(const CLoadAudioPluginAction&) = delete;
    CLoadAudioPluginAction& operator=(const CLoadAudioPluginAction&) = delete;

    bool Connect(AppEngine::IAppModelConnect& model) override;
    void Disconnect() override;
    void Execute() override;

    /// Gives the first free control to a parameter of the plug-in, or takes the parameter's control away from it again. -1 takes all
    /// controls away. False when no control is free.
    bool AssignParameter(int parameter);

    /// Of the property in which the plug-in is; -1 when its name has no number. Then its parameters can't be mapped.
    int GetPluginIndex() const { return m_pluginIndex; }
    bool IsPluginLoaded() const { return GetPlugin(); }

private:
    class CParamLearner;

    /// A model object with its name, which is empty when the skin doesn't want it.
    template <class T>
    struct TLink {
        explicit TLink(const char* name = "") : name(name) {}
        explicit operator bool() const { return object; }
        T* operator->() const { return object; }

        Core::CCharString name;
        T* object = nullptr;
    };
    using CParamLink = TLink<DataModel::ICaptureParam>;
    using CConstParamLink = TLink<DataModel::IConstCaptureParam>;
    using CStringLink = TLink<DataModel::ICaptureString>;
    using CPropertyLink = TLink<DataModel::ICaptureCustomProperty>;

    template <class F>
    void ForEachLink(F&& f);
    /// `missing` without the parameter. Skins can give it any range.
    template <class Link>
    static int GetInteger(const Link& link, int missing) {
        return link && std::abs(link->GetValue()) < 2e9 ? static_cast<int>(link->GetValue()) : missing;
    }

    void ListenToModel(bool listen);
    DSP::AudioProcessingContext MakeAudioInitData() const;

    // The plug-in and its window.

    /// Null when the property holds none, not even a missing one.
    const IAudioPluginPropertyValue* GetPluginValue() const;
    Plugin::IAudioPlugin* GetPlugin() const { return m_plugin.GetItem() ? m_plugin.GetItem()->Get() : nullptr; }
    Containers::IVector<DataModel::ICaptureParam>& GetPluginParams() const;
    void OnPluginChanged();
    void ListenToParams(bool listen);
    /// A plug-in whose editor closes doesn't always tell that its user has let go.
    void EndParamGestures();
    void ReleasePlugin();
    void CloseEditorForGood();
    void UpdatePluginName();
    Core::CCharString GetTitlePrefix() const;

    void OnTrackUndoChanged();
    void OnBypassChanged();
    void OnShowEditorChanged();
    void OnAliveChanged();
    void OnWidgetWindowChanged();
    void OnEditorWindowClosed();
    void OnEditorWindowMoved();

    bool IsAlive() const { return !m_alive || m_alive->GetValue() != 0.0; }
    bool IsEditorWindowOpen() const;
    bool IsEditorShown() const;
    /// Without telling the loader itself.
    void WriteShowEditor(bool show);
    void ShowEditorWindow(bool show);
    /// The same, and tells the user why there is nothing to show.
    void SetEditorVisible(bool show);
    void OpenEditorWindow();
    void OpenRestoredEditor();
    void CloseEditorWindow();
    void PlaceEditorWindow();
    Plugin::IPluginEditor* GetPluginEditor();
    void ReportMissingPlugin() const;

    // Edits in the hosted plug-in, on any thread.

    void OnParamBeginCapture();
    void OnParamValueChanged();
    void OnParamEndCapture();
    void RunOnModelThread(void (CLoadAudioPluginAction::*work)());
    void PostToModelThread(void (CLoadAudioPluginAction::*work)());
    void NotifyStateChanged();
    void CommitUndoStep();

    // Controls and MIDI.

    /// Has a copy of the table edited, which then takes its place. Answers what the edit does; false without a table.
    bool EditMapping(const std::function<bool(CParamsMappingTable&)>& edit);
    /// Gives controls to these parameters, in their order, and to no others. False when there are not enough.
    bool AssignOnly(const std::vector<int>& parameters);
    bool AssignParameterInTable(CParamsMappingTable& table, int parameter);
    void MoveControlTo(int control, int parameter);
    CParamsMappingTable GetMappingTable() const;
    void ToggleParamAssignment(int parameter);
    void MapAllParams();
    void ToggleLearnMode();
    void StartLearning();
    void StopLearning();
    void RefreshMappedParameters();
    void RemoveMappedParameters();
    void ShowMessage(const char* text);
    void ConnectMIDI(bool input, int port, int channel, bool connect);

    // The menu.

    void AddEntry(GUI::IMenu& menu, const char* title, std::function<void()> run, bool checked = false, bool enabled = true) const;
    void FillPluginMenu(GUI::IMenu& menu);
    void FillPresetsMenu(GUI::IMenu& menu);
    void FillParamsMenu(GUI::IMenu& menu);
    void FillMIDIMenu(GUI::IMenu& menu, bool input);
    void ToggleEditor() { SetEditorVisible(!IsEditorShown()); }
    void CenterEditor();
    void ToggleBypass();
    void LoadPlugin(const SPluginFormat& format);
    /// Null when the user has chosen none.
    Core::CCharString ChooseFile(const SPluginFormat& format, const char* title) const;
    int ChoosePlugin(const SPluginFormat& format, const std::vector<Core::CCharString>& names) const;
    void RelocatePlugin();
    bool CopyPlugin();
    bool CanPastePlugin(bool withMap) const;
    /// `parameters`: those that get controls.
    void PastePlugin(const std::vector<int>& parameters);
    void PastePluginWithMap();
    void UnloadPlugin();
    void RenamePlugin();
    void ToggleTrackUndo();
    void ShowAudioIOWindow();
    void ConnectToPlugin(Runtime::IDynamicObject& value) const;
    void SetPluginValue(const DataModel::Objects::IDynamicPropertyValue& value);
    /// The plug-in that comes is a new one, without controls.
    void ReplacePlugin(const DataModel::Objects::IDynamicPropertyValue& value, const char* customName = "");
    /// For what the menu does to the plug-in itself: as one edit in its editor.
    void EditPlugin(const std::function<void()>& edit);

    const SLoaderEnvironment m_environment;
    System::IThreadInvoker* m_invoker = nullptr;
    Core::CLife m_life;
    /// Ends with the connection to the model. Whatever waits for the user looks at it afterwards, before it touches the loader.
    Core::CLife m_connection;

    CPropertyLink m_pluginProperty;
    CConstParamLink m_sampleRate;
    CConstParamLink m_maxBlockSize;
    CConstParamLink m_inputChannels{"dsp.connected_inputs_count"};
    CConstParamLink m_outputChannels{"dsp.connected_outputs_count"};
    CConstParamLink m_inputBuses{"dsp.input_busses_count"};
    CConstParamLink m_outputBuses{"dsp.output_busses_count"};
    CConstParamLink m_alive{"alive"};
    CStringLink m_name;
    CStringLink m_customName;
    CParamLink m_error;
    CParamLink m_bypass;
    CParamLink m_showEditor;
    CParamLink m_horizontalPosition;
    CParamLink m_verticalPosition;
    CParamLink m_loaded;
    CParamLink m_trackUndoParam;
    CStringLink m_vstPath;
    CStringLink m_message;
    CPropertyLink m_mapping;
    CPropertyLink m_routing;
    Core::CCharString m_displayPrefix;
    Core::CCharString m_genericSkin;
    /// Control i has place i in all three, as far as they go.
    std::vector<CParamLink> m_controls;
    std::vector<CStringLink> m_controlNames;
    std::vector<CParamLink> m_controlsEnabled;
    std::vector<Core::CCharString> m_inputPorts;
    std::vector<Core::CCharString> m_outputPorts;
    GUI::IWidget* m_widget = nullptr;

    int m_pluginIndex = -1;
    Core::RefCountItemPtr<Plugin::IAudioPlugin*> m_plugin;
    std::unique_ptr<Plugin::ICustomPluginGUI> m_genericGUI;
    std::unique_ptr<Plugin::IPluginEditor> m_genericEditor;
    std::unique_ptr<CPluginEditorWindow> m_editorWindow;
    std::vector<std::unique_ptr<CParamLearner>> m_learners;
    std::vector<std::unique_ptr<CParameterListener>> m_mappedParameters;

    /// Guards the three below.
    System::CCriticalSection m_lock;
    int m_gestureDepth = 0;
    /// For the next undo step.
    bool m_changePending = false;
    bool m_changeTold = false;

    std::atomic<bool> m_trackUndo{true};
    /// The property belongs to the model of another thread.
    std::atomic<bool> m_savesElsewhere{false};
    bool m_learnMode = false;
    bool m_reactsToShowEditor = true;
    /// The editor's window is being moved by the loader, or its position written, and not by the user.
    bool m_movesWindow = false;
    bool m_writesPosition = false;
    Core::C2DPoint m_windowPosition;
    Core::C2DPoint m_menuPosition;

    using COwnCommand = Core::TCommand<CLoadAudioPluginAction>;
    COwnCommand m_onPlugin{this, &CLoadAudioPluginAction::OnPluginChanged};
    COwnCommand m_onMapping{this, &CLoadAudioPluginAction::RefreshMappedParameters};
    COwnCommand m_onCustomName{this, &CLoadAudioPluginAction::UpdatePluginName};
    COwnCommand m_onTrackUndo{this, &CLoadAudioPluginAction::OnTrackUndoChanged};
    COwnCommand m_onAlive{this, &CLoadAudioPluginAction::OnAliveChanged};
    COwnCommand m_onBypass{this, &CLoadAudioPluginAction::OnBypassChanged};
    COwnCommand m_onShowEditor{this, &CLoadAudioPluginAction::OnShowEditorChanged};
    COwnCommand m_onPosition{this, &CLoadAudioPluginAction::PlaceEditorWindow};
    COwnCommand m_onWidgetWindow{this, &CLoadAudioPluginAction::OnWidgetWindowChanged};
    COwnCommand m_onWindowClosed{this, &CLoadAudioPluginAction::OnEditorWindowClosed};
    COwnCommand m_onWindowMoved{this, &CLoadAudioPluginAction::OnEditorWindowMoved};
    COwnCommand m_onParamBegin{this, &CLoadAudioPluginAction::OnParamBeginCapture};
    COwnCommand m_onParamValue{this, &CLoadAudioPluginAction::OnParamValueChanged};
    COwnCommand m_onParamEnd{this, &CLoadAudioPluginAction::OnParamEndCapture};
};

/// The editor registers one for each skin that it opens.
class CLoadAudioPluginActionFactory : public AppEngine::CBaseCustomActionFactory {
public:
    explicit CLoadAudioPluginActionFactory(const SLoaderEnvironment& environment) : m_environment(environment) {}

    AppEngine::ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        return new CLoadAudioPluginAction(attributes, m_environment);
    }

private:
    SLoaderEnvironment m_environment;
};

}
