// The loader's menu, and what the user can do with the plug-in from there. Whatever waits for the user may find the skin gone
// afterwards.

#include <string>

#include "audio/IAudioInit.h"
#include "audio/IProcessInfo.h"
#include "core/FilePath.h"
#include "core/MemDataObject.h"
#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureString.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "datamodel/IParamInfo.h"
#include "gui/DropDownDialog.h"
#include "gui/ObjectClipboard.h"
#include "gui/OS.h"
#include "gui/osx/FileDialog.h"
#include "gui/osx/Menu.h"
#include "hosting/AudioPluginIOWindow.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/LoaderLearning.h"
#include "hosting/MIDIRoutingTable.h"
#include "hosting/ParamsMappingTable.h"
#include "hosting/PluginEditorWindow.h"
#include "hosting/PluginFormat.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "hosting/WriteWithGesture.h"
#include "plugin/ConnectObjectToPlugin.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "plugin/IPreset.h"
#include "SkinEngine/widgets/StringFineEditDialog.h"

namespace Nexel::Audio::PluginHost {

using Core::CCharString;
using DataModel::Objects::CAction;
using DataModel::Objects::IDynamicPropertyValue;
using GUI::CMenu;
using Serialization::CObjectClipboard;

namespace {

constexpr const char* kNameFormat = "PluginName";
constexpr const char* kParamsMapFormat = "PluginParamsMap";

void AddMenu(GUI::IMenu& menu, std::unique_ptr<CMenu> inner, bool checked = false, bool enabled = true) {
    const int index = menu.AddSubMenu(inner.release(), true);
    menu.SetItemChecked(index, checked);
    menu.SetItemEnabled(index, enabled);
}

CCharString Quote(const char* before, const CCharString& name, const char* after) {
    CCharString text(before);
    text.Append("\"");
    text.Append(name);
    text.Append("\"");
    text.Append(after);
    return text;
}

/// The indices of hosted parameters, as the clipboard has them.
struct CParamsMap : Serialization::ISerializable {
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return Serialization::TStdContainerSerializer(indices, "item").Serialize(stream);
    }
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        return Serialization::TStdContainerDeSerializer(indices, "item").DeSerialize(stream);
    }

    std::vector<int> indices;
};

}

void CLoadAudioPluginAction::AddEntry(GUI::IMenu& menu, const char* title, std::function<void()> run, bool checked,
                                      bool enabled) const {
    // While the menu is open, the host may close the skin or load a preset. What it offers is for the plug-in that was there.
    const auto runIfUnchanged = [this, connection = Core::CLifeWatch(m_connection), plugin = m_plugin, run = std::move(run)] {
        if (!connection.IsOver() && plugin.GetItem() == m_plugin.GetItem())
            run();
    };
    auto* action = new CAction(new Core::CFunctionCommand(runIfUnchanged), true);
    action->GetWritableInfo().SetName(title);
    const int index = menu.AddItem(action, true);
    menu.SetItemChecked(index, checked);
    menu.SetItemEnabled(index, enabled);
}

void CLoadAudioPluginAction::Execute() {
    if (!m_pluginProperty || !m_sampleRate || !m_widget)
        return;
    GUI::CPopupMenu menu;
    FillPluginMenu(menu);
    m_menuPosition = GUI::OS::GetCursorPosition();
    menu.Show(*m_widget, m_menuPosition);
}

void CLoadAudioPluginAction::FillPluginMenu(GUI::IMenu& menu) {
    const bool hasValue = GetPluginValue(), loaded = IsPluginLoaded();
    const bool hasIndex = m_pluginIndex >= 0;
    if (hasValue) {
        AddEntry(menu, !loaded ? "More Info" : IsEditorShown() ? "Hide Editor" : "Show Editor", [this] { ToggleEditor(); });
        if (!loaded && Runtime::QueryObject<VSTHost::CVSTPluginPropertyValue>(m_pluginProperty->GetValue()))
            AddEntry(menu, "Relocate...", [this] { RelocatePlugin(); });
        AddEntry(
            menu, "Bypass", [this] { ToggleBypass(); }, loaded && GetPlugin()->GetAudioProcessor().IsBypassed(), loaded);
    }
    if (loaded) {
        FillPresetsMenu(menu);
        AddEntry(menu, "Cut", [this] {
            if (CopyPlugin())
                UnloadPlugin();
        });
        AddEntry(menu, "Copy", [this] { CopyPlugin(); });
        AddEntry(menu, "Center Editor", [this] { CenterEditor(); });
    }
    if (hasValue)
        menu.AddSeparator();

    for (const SPluginFormat* format : GetPluginFormats())
        AddEntry(menu, format->commandName, [this, format] { LoadPlugin(*format); });
    AddEntry(
        menu, "Paste", [this] { PastePlugin({}); }, false, CanPastePlugin(false));
    if (m_mapping)
        AddEntry(
            menu, "Paste with Map", [this] { PastePluginWithMap(); }, false, CanPastePlugin(true));
    if (hasValue)
        AddEntry(menu, "No Plug-in", [this] { UnloadPlugin(); });
    menu.AddSeparator();

    if (loaded) {
        if (m_mapping && hasIndex)
            FillParamsMenu(menu);
        if (m_routing && hasIndex) {
            FillMIDIMenu(menu, true);
            FillMIDIMenu(menu, false);
        }
        AddEntry(menu, "Audio I/O...", [this] { ShowAudioIOWindow(); });
        menu.AddSeparator();
        if (m_customName && m_name)
            AddEntry(menu, "Rename...", [this] { RenamePlugin(); });
    }
    AddEntry(
        menu, "Track Undo", [this] { ToggleTrackUndo(); }, m_trackUndo);
}

void CLoadAudioPluginAction::FillPresetsMenu(GUI::IMenu& menu) {
    auto presets = std::make_unique<CMenu>("Presets");
    Containers::IVector<Plugin::IPreset>& list = GetPlugin()->GetPresets();
    for (int i = 0; i < list.GetCount(); ++i)
        AddEntry(*presets, list.Get(i).GetName(), [this, preset = &list.Get(i)] { EditPlugin([preset] { preset->Apply(); }); });
    AddMenu(menu, std::move(presets), false, list.GetCount() > 0);
}

void CLoadAudioPluginAction::FillParamsMenu(GUI::IMenu& menu) {
    Containers::IVector<DataModel::ICaptureParam>& params = GetPluginParams();
    std::vector<int> controls(params.GetCount(), -1);
    const CParamsMappingTable table = GetMappingTable();
    for (int i = 0; i < table.GetEntries().GetCount(); ++i) {
        const CParamsMappingTable::PluginParamIndex& entry = table.GetEntries()[i];
        if (entry.pluginPropIndex == m_pluginIndex && entry.paramIndex >= 0 && entry.paramIndex < params.GetCount())
            controls[entry.paramIndex] = i;
    }

    auto inner = std::make_unique<CMenu>("Params Map");
    AddEntry(*inner, "Map All Params", [this] { MapAllParams(); });
    AddEntry(
        *inner, m_learnMode ? "Learn Mode (On)" : "Learn Mode (Off)", [this] { ToggleLearnMode(); }, m_learnMode);
    AddEntry(*inner, "Reset All Assignments", [this] { ToggleParamAssignment(-1); });
    inner->AddSeparator();
    bool assigned = false;
    for (int i = 0; i < params.GetCount(); ++i) {
        const int control = controls[i];
        CCharString title(params.Get(i).GetInfo().GetName());
        if (control >= 0) {
            const bool known = control < static_cast<int>(m_controls.size()) && m_controls[control];
            title.Append(known ? " (" : " (Assign # ");
            title.Append(known ? m_controls[control]->GetInfo().GetName() : std::to_string(control).c_str());
            title.Append(")");
        }
        AddEntry(
            *inner, title.GetString(), [this, i] { ToggleParamAssignment(i); }, control >= 0);
        assigned = assigned || control >= 0;
    }
    AddMenu(menu, std::move(inner), assigned, params.GetCount() > 0);
}

void CLoadAudioPluginAction::FillMIDIMenu(GUI::IMenu& menu, bool input) {
    const std::vector<CCharString>& ports = input ? m_inputPorts : m_outputPorts;
    if (ports.empty())
        return;
    const auto* present = Runtime::QueryObject<CMIDIRoutingTable>(m_routing->GetValue());
    const auto isConnected = [&](int port, int channel) {
        if (!present)
            return false;
        for (const CMIDIRoutingTable::MIDIConnection& connection : present->GetConnections()) {
            const bool own = input ? connection.sourceType == CMIDIRoutingTable::Port &&
                                         connection.destinationType == CMIDIRoutingTable::Plugin &&
                                         connection.destinationIndex == m_pluginIndex
                                   : connection.destinationType == CMIDIRoutingTable::Port &&
                                         connection.sourceType == CMIDIRoutingTable::Plugin && connection.sourceIndex == m_pluginIndex;
            const int connectedPort = input ? connection.sourceIndex : connection.destinationIndex;
            if (own && connectedPort == port && (channel < 0 || connection.channel == channel))
                return true;
        }
        return false;
    };
    int connectedPorts = 0;
    for (int port = 0; port < static_cast<int>(ports.size()); ++port)
        connectedPorts += isConnected(port, -1);

    auto inner = std::make_unique<CMenu>(input ? "MIDI Input" : "MIDI Output");
    AddEntry(
        *inner, "None", [=, this] { ConnectMIDI(input, -1, 0, false); }, connectedPorts == 0);
    AddEntry(
        *inner, input ? "All Inputs" : "All Outputs", [=, this] { ConnectMIDI(input, -1, 0, true); },
        connectedPorts == static_cast<int>(ports.size()));
    inner->AddSeparator();
    for (int port = 0; port < static_cast<int>(ports.size()); ++port) {
        const bool connected = isConnected(port, -1);
        if (!input) {
            AddEntry(
                *inner, ports[port].GetString(), [=, this] { ConnectMIDI(false, port, 0, !connected); }, connected);
            continue;
        }
        auto channels = std::make_unique<CMenu>(ports[port].GetString());
        AddEntry(
            *channels, "None", [=, this] { ConnectMIDI(true, port, 0, false); }, !connected);
        AddEntry(
            *channels, "All Channels", [=, this] { ConnectMIDI(true, port, 0, true); }, isConnected(port, 0));
        channels->AddSeparator();
        for (int channel = 1; channel <= 16; ++channel) {
            const bool on = isConnected(port, channel);
            AddEntry(
                *channels, ("Channel " + std::to_string(channel)).c_str(), [=, this] { ConnectMIDI(true, port, channel, !on); }, on);
        }
        AddMenu(*inner, std::move(channels), connected);
    }
    AddMenu(menu, std::move(inner), connectedPorts > 0);
}

void CLoadAudioPluginAction::CenterEditor() {
    if (!IsEditorWindowOpen())
        ShowEditorWindow(true);
    if (!m_editorWindow)
        return;
    GUI::CenterWindow(*m_editorWindow);
    m_editorWindow->BringToFront();
}

void CLoadAudioPluginAction::ToggleBypass() {
    if (!IsPluginLoaded())
        return;
    Plugin::IAudioProcessor& processor = GetPlugin()->GetAudioProcessor();
    const bool bypassed = !processor.IsBypassed();
    EditPlugin([&] {
        processor.SetBypass(bypassed);
        if (m_bypass)
            m_bypass->SetValue(bypassed ? 1.0 : 0.0);
    });
}

void CLoadAudioPluginAction::ConnectToPlugin(Runtime::IDynamicObject& value) const {
    const DSP::AudioProcessingContext audio = MakeAudioInitData();
    Plugin::ConnectObjectToPlugin(value, m_pluginProperty->GetInfo(), m_environment.preferences, &audio);
}

void CLoadAudioPluginAction::SetPluginValue(const IDynamicPropertyValue& value) {
    const CUndoStep step(m_environment.changeBracket);
    WriteWithGesture(*m_pluginProperty.object, value);
    // A property of another thread's model tells of its new value later.
    if (const IAudioPluginPropertyValue* present = GetPluginValue();
        (present ? present->GetPluginItem() : nullptr) != m_plugin.GetItem())
        OnPluginChanged();
}

void CLoadAudioPluginAction::ReplacePlugin(const IDynamicPropertyValue& value, const char* customName) {
    const CUndoStep step(m_environment.changeBracket);
    AssignParameter(-1);
    if (m_customName)
        m_customName->SetValue(customName);
    SetPluginValue(value);
}

void CLoadAudioPluginAction::EditPlugin(const std::function<void()>& edit) {
    DataModel::CChangeCause::BeginWrite();
    OnParamBeginCapture();
    edit();
    OnParamValueChanged();
    OnParamEndCapture();
}

CCharString CLoadAudioPluginAction::ChooseFile(const SPluginFormat& format, const char* title) const {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle(title);
    dialog.SetTreatPackagesAsFolders(false);
    const bool isVST = &format == &VSTHost::GetPluginFormat();
    dialog.SetInitialFolder(isVST && m_vstPath ? m_vstPath->GetValue() : format.defaultFolder);
    CCharString description(format.kindName), pattern("*.");
    description.Append(" (");
    description.Append(kArchitecture);
    description.Append(")");
    pattern.Append(format.extension);
    if (format.libraryExtension) {
        pattern.Append(";*.");
        pattern.Append(format.libraryExtension);
    }
    dialog.SetFilter(description.GetString(), pattern.GetString());
    char* path = nullptr;
    return dialog.Show(m_widget, path) ? CCharString(path, true) : CCharString();
}

int CLoadAudioPluginAction::ChoosePlugin(const SPluginFormat& format, const std::vector<CCharString>& names) const {
    if (names.size() < 2 || !m_widget)
        return 0;
    GUI::Dialogs::CDropDownDialog dialog;
    dialog.SetTitle(format.selectionTitle);
    dialog.SetMessage("Please select the plug-in to insert:");
    for (const CCharString& name : names)
        dialog.AddItem(name.GetString());
    int index = -1;
    return dialog.Create(*m_widget) && dialog.DoModal(index) ? index : -1;
}

void CLoadAudioPluginAction::LoadPlugin(const SPluginFormat& format) {
    CCharString title("Open ");
    title.Append(format.kindName);
    title.Append(" (");
    title.Append(kArchitecture);
    title.Append(")");
    const Core::CLifeWatch connection(m_connection);
    const CCharString path = ChooseFile(format, title.GetString());
    if (path.IsEmpty() || connection.IsOver())
        return;

    const std::vector<SPluginChoice> choices = format.listPlugins(path.GetString());
    std::vector<CCharString> names;
    for (const SPluginChoice& choice : choices)
        names.push_back(choice.name);
    const int chosen = ChoosePlugin(format, names);
    if (chosen < 0 || chosen >= static_cast<int>(choices.size()) || connection.IsOver())
        return;

    const std::unique_ptr<CAudioPluginPropertyValue> value = format.createValue();
    ConnectToPlugin(*value);
    if (!choices[chosen].load(*value)) {
        CCharString ending("\n\nPlease check that this is a compatible ");
        ending.Append(kArchitecture);
        ending.Append(" ");
        ending.Append(format.failureEnding);
        if (m_widget)
            GUI::OS::ShowErrorMessage(m_widget->GetNativeHandle(),
                                      Quote("Could not load ", value->GetPluginName(), ending.GetString()).GetString(),
                                      "Error Loading the Plug-In");
        return;
    }
    // The one that is there has the user's settings.
    const auto* present = Runtime::QueryObject<CAudioPluginPropertyValue>(m_pluginProperty->GetValue());
    if (IsPluginLoaded() && present && present->IsSamePlugin(*value))
        return;
    ReplacePlugin(*value);
    if (!IsEditorWindowOpen())
        SetEditorVisible(true);
}

void CLoadAudioPluginAction::RelocatePlugin() {
    const auto* present = Runtime::QueryObject<VSTHost::CVSTPluginPropertyValue>(m_pluginProperty->GetValue());
    if (!present)
        return;
    VSTHost::CVSTPluginPropertyValue value(*present);
    CCharString name = value.GetPluginName();
    name.Append(" (");
    name.Append(kArchitecture);
    name.Append(")");
    CCharString title("Locate ");
    title.Append(name);
    const Core::CLifeWatch connection(m_connection);
    while (!connection.IsOver()) {
        const CCharString path = ChooseFile(VSTHost::GetPluginFormat(), title.GetString());
        if (path.IsEmpty() || connection.IsOver())
            return;
        if (value.ReloadPlugin(path.GetString())) {
            SetPluginValue(value);
            return;
        }
        if (!m_widget)
            return;
        GUI::OS::ShowErrorMessage(
            m_widget->GetNativeHandle(),
            Quote("Could not reload ", name, " from this file.\n\nPlease select a compatible plug-in.").GetString(),
            "Error Relocating the Plug-In");
    }
}

bool CLoadAudioPluginAction::CopyPlugin() {
    const IAudioPluginPropertyValue* value = GetPluginValue();
    if (!value)
        return false;
    System::IClipboard& clipboard = System::GetClipboard();
    CObjectClipboard objects(clipboard);
    objects.Clear();
    if (!objects.Copy(*value, IAudioPluginPropertyValue::kTypeId, nullptr))
        return false;
    if (m_customName) {
        const CCharString name(m_customName->GetValue());
        clipboard.SetData(name.GetString(), name.GetLength() + 1, CObjectClipboard::MakeFormatName(kNameFormat, nullptr).GetString());
    }
    CParamsMap map;
    const CParamsMappingTable table = GetMappingTable();
    for (const CParamsMappingTable::PluginParamIndex& entry : table.GetEntries())
        if (entry.pluginPropIndex == m_pluginIndex && !entry.IsUnassigned())
            map.indices.push_back(entry.paramIndex);
    if (!map.indices.empty())
        objects.Copy(static_cast<const Serialization::ISerialize&>(map), kParamsMapFormat, nullptr);
    return true;
}

bool CLoadAudioPluginAction::CanPastePlugin(bool withMap) const {
    const CObjectClipboard objects(System::GetClipboard());
    return objects.CanCreateObject(IAudioPluginPropertyValue::kTypeId, nullptr) &&
           (!withMap || objects.CanPaste(kParamsMapFormat, nullptr));
}

void CLoadAudioPluginAction::PastePlugin(const std::vector<int>& parameters) {
    System::IClipboard& clipboard = System::GetClipboard();
    const CObjectClipboard objects(clipboard);
    const std::unique_ptr<IAudioPluginPropertyValue> value(
        static_cast<IAudioPluginPropertyValue*>(objects.CreateObject(IAudioPluginPropertyValue::kTypeId, nullptr)));
    if (!value)
        return;
    ConnectToPlugin(*value);
    if (!objects.Paste(*value, IAudioPluginPropertyValue::kTypeId, nullptr))
        return;

    const std::unique_ptr<Core::IConstBuffer> data(
        clipboard.GetData(CObjectClipboard::MakeFormatName(kNameFormat, nullptr).GetString()));
    const std::string name = data && data->GetSize() > 0 ? std::string(static_cast<const char*>(data->GetData()), data->GetSize())
                                                         : "";
    bool complete = true;
    {
        const CUndoStep step(m_environment.changeBracket);
        ReplacePlugin(*value, name.c_str());
        if (!parameters.empty() && m_pluginIndex >= 0)
            complete = AssignOnly(parameters);
    }
    const Core::CLifeWatch connection(m_connection);
    if (!IsEditorWindowOpen())
        SetEditorVisible(true);
    if (!complete && !connection.IsOver())
        GUI::OS::ShowErrorMessage(m_widget->GetNativeHandle(), "Could not map all parameters: all controls are already assigned.",
                                  "Incomplete Parameter Mapping");
}

void CLoadAudioPluginAction::PastePluginWithMap() {
    CParamsMap map;
    if (!CObjectClipboard(System::GetClipboard()).Paste(map, kParamsMapFormat, nullptr))
        map.indices.clear();
    PastePlugin(map.indices);
}

void CLoadAudioPluginAction::UnloadPlugin() {
    ReplacePlugin(DataModel::Objects::CEmptyDynamicPropertyValue());
}

void CLoadAudioPluginAction::RenamePlugin() {
    constexpr int kTextWidth = 120;
    if (!m_customName || !m_widget)
        return;
    // A text of its own, since the model's may go while the dialog is open.
    DataModel::Objects::CCaptureString name;
    name.SetValue(m_customName->GetValue());
    Core::CFunctionCommand rename([&, connection = Core::CLifeWatch(m_connection)] {
        if (connection.IsOver())
            return;
        const CUndoStep step(m_environment.changeBracket);
        WriteWithGesture(*m_customName.object, name.GetValue());
    });
    name.GetValueChangedEvent().AddListener(rename);

    DataModel::GUIWidgets::CGUISysStringFineEditDialog dialog(name);
    dialog.SetTextWidth(kTextWidth);
    dialog.Show(false);
    if (!dialog.Create(*m_widget))
        return;
    dialog.SetPosition(m_menuPosition);
    dialog.BringToFront();
    dialog.Show(true);
    dialog.RunModal();
}

void CLoadAudioPluginAction::ToggleTrackUndo() {
    m_trackUndo = !m_trackUndo;
    if (m_trackUndoParam)
        WriteWithGesture(*m_trackUndoParam.object, m_trackUndo ? 1.0 : 0.0);
}

void CLoadAudioPluginAction::ShowAudioIOWindow() {
    const IAudioPluginPropertyValue* value = GetPluginValue();
    if (!value || !IsPluginLoaded())
        return;
    DSP::CProcessorIOMap map = value->GetIOMap();
    const DSP::AudioProcessingContext audio = MakeAudioInitData();
    const int channels = std::max({audio.inputChannels, audio.outputChannels, 0});
    const bool hasCustomName = m_customName && *m_customName->GetValue();
    CCharString title = hasCustomName ? CCharString(m_customName->GetValue()) : value->GetPluginName();
    title.Append(" Audio I/O");

    // The plug-in must stay as long as the window looks at it.
    const Core::RefCountItemPtr<Plugin::IAudioPlugin*> plugin = m_plugin;
    CAudioPluginIOWindow window(map, GetPlugin()->GetAudioProcessor(), channels, channels);
    window.SetTitle(title.GetString());
    const Core::CLifeWatch connection(m_connection);
    if (!window.ShowModal(m_widget) || connection.IsOver() || plugin.GetItem() != m_plugin.GetItem())
        return;
    value = GetPluginValue();
    if (!value || !map.Differs(value->GetIOMap()))
        return;

    // A new instance with the present one's state takes its place.
    Serialization::CMemDataObject state;
    value->Serialize(state);
    const auto created = Runtime::CreateObjectAs<IAudioPluginPropertyValue>(value->GetTypeId());
    if (!created)
        return;
    ConnectToPlugin(*created);
    created->DeSerialize(state);
    // Its file has gone since it was loaded.
    if (!created->GetPluginItem()) {
        ReportMissingPlugin();
        return;
    }
    created->SetIOMap(map);
    SetPluginValue(*created);
}

}
