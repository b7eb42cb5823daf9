#include "hosting/LoadAudioPluginAction.h"

#include <utility>

#include "audio/IAudioInit.h"
#include "core/CharStringTokenizer.h"
#include "core/INamedAttributes.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "gui/IWidget.h"
#include "hosting/LoaderLearning.h"
#include "hosting/PluginEditorWindow.h"
#include "plugin/ICustomPluginGUI.h"

// How a loader reads its skin element, and finds and leaves the objects that it names.

namespace Nexel::Audio::PluginHost {

using Core::CCharString;
using CAttributes = Containers::IConstNamedAttributes;

namespace {

constexpr const char* kPluginPropertyPrefix = "dsp.input_property";
constexpr const char* kWidgetName = "nexelUI.widget";

const char* GetText(const CAttributes& attributes, const char* name, const char* defaultText = "") {
    const char* text = attributes.GetAttribute(name);
    return text && *text ? text : defaultText;
}

/// Items are separated by ";", and may be empty.
template <class Item>
std::vector<Item> GetList(const CAttributes& attributes, const char* name) {
    std::vector<Item> items;
    const CCharString text(attributes.GetAttribute(name));
    Core::CCharStringTokenizer tokens(text, ';');
    for (tokens.First(); !tokens.IsDone(); tokens.Next())
        items.emplace_back(tokens.GetToken().GetString());
    return items;
}

int FindPluginIndex(CCharString propertyName) {
    propertyName.Replace(kPluginPropertyPrefix, "");
    int index = -1;
    return propertyName.ToInt(&index) && index >= 0 ? index : -1;
}

}

CLoadAudioPluginAction::CLoadAudioPluginAction(const CAttributes& attributes, const SLoaderEnvironment& environment)
    : m_environment(environment),
      m_pluginProperty(GetText(attributes, "plugin_property_id")),
      m_sampleRate(GetText(attributes, "sample_rate_param_id", "dsp.sample_rate")),
      m_maxBlockSize(GetText(attributes, "max_block_size_param_id", "dsp.max_block_size")),
      m_name(GetText(attributes, "plugin_name_string_id")),
      m_customName(GetText(attributes, "plugin_custom_name_string_id")),
      m_error(GetText(attributes, "plugin_error_param_id")),
      m_bypass(GetText(attributes, "plugin_bypass_param_id")),
      m_showEditor(GetText(attributes, "plugin_show_editor_param_id")),
      m_horizontalPosition(GetText(attributes, "plugin_editor_h_position_param_id")),
      m_verticalPosition(GetText(attributes, "plugin_editor_v_position_param_id")),
      m_loaded(GetText(attributes, "plugin_loaded_param_id")),
      m_trackUndoParam(GetText(attributes, "track_plugin_undo_param_id")),
      m_vstPath(GetText(attributes, "vst_path_string_id")),
      m_message(GetText(attributes, "message_string_id")),
      m_mapping(GetText(attributes, "param_mapping_property_id")),
      m_routing(GetText(attributes, "midi_routing_property_id")),
      m_displayPrefix(GetText(attributes, "display_prefix")),
      m_genericSkin(GetText(attributes, "generic_editor_skin_path")),
      m_controls(GetList<CParamLink>(attributes, "mapping_parameters_ids")),
      m_controlNames(GetList<CStringLink>(attributes, "mapping_parameters_names_strings_ids")),
      m_controlsEnabled(GetList<CParamLink>(attributes, "mapping_enabled_param_ids")),
      m_inputPorts(GetList<CCharString>(attributes, "midi_input_ports")),
      m_outputPorts(GetList<CCharString>(attributes, "midi_output_ports")) {}

CLoadAudioPluginAction::~CLoadAudioPluginAction() {
    Disconnect();
}

template <class F>
void CLoadAudioPluginAction::ForEachLink(F&& f) {
    const auto all = [&](auto&... links) { (f(links), ...); };
    all(m_pluginProperty, m_sampleRate, m_maxBlockSize, m_inputChannels, m_outputChannels, m_inputBuses, m_outputBuses, m_alive,
        m_name, m_customName, m_error, m_bypass, m_showEditor, m_horizontalPosition, m_verticalPosition, m_loaded, m_trackUndoParam,
        m_vstPath, m_message, m_mapping, m_routing);
}

bool CLoadAudioPluginAction::Connect(AppEngine::IAppModelConnect& model) {
    Disconnect();
    m_invoker = &model.GetThreadInvoker();
    m_pluginIndex = FindPluginIndex(m_pluginProperty.name);

    const auto connect = [&](auto& link) { ConnectObject(model, link.name.GetString(), "object", link.object); };
    ForEachLink(connect);
    const auto connectList = [&](auto& links) {
        // An empty name stands for a control that is missing, too.
        for (auto& link : links)
            link.object = FindObjectAs<std::remove_pointer_t<decltype(link.object)>>(model, link.name.GetString(), "object");
    };
    connectList(m_controls);
    connectList(m_controlNames);
    connectList(m_controlsEnabled);
    if (Runtime::IDynamicObject* object = FindObject(model, kWidgetName)) {
        m_widget = Runtime::QueryObject<GUI::IWidget>(*object);
        if (!m_widget)
            Report({kWidgetName, ": Unknown object identifier (wrong object type)."});
    }

    m_savesElsewhere = dynamic_cast<DataModel::TObjectMTProxy<DataModel::ICaptureCustomProperty>*>(m_pluginProperty.object);
    ListenToModel(true);
    OnPluginChanged();
    RefreshMappedParameters();
    UpdatePluginName();
    return m_pluginProperty && m_sampleRate && m_alive;
}

void CLoadAudioPluginAction::ListenToModel(bool listen) {
    const auto follow = [listen](auto& link, Core::ICommand& command) {
        if (!link)
            return;
        Core::IEventProvider& event = link->GetValueChangedEvent();
        if (listen)
            event.AddListener(command);
        else
            event.RemoveListener(static_cast<const Core::ICommand*>(&command));
    };
    follow(m_pluginProperty, m_onPlugin);
    follow(m_mapping, m_onMapping);
    follow(m_customName, m_onCustomName);
    follow(m_alive, m_onAlive);
    follow(m_trackUndoParam, m_onTrackUndo);
    follow(m_bypass, m_onBypass);
    follow(m_showEditor, m_onShowEditor);
    follow(m_horizontalPosition, m_onPosition);
    follow(m_verticalPosition, m_onPosition);
    if (!m_widget)
        return;
    if (listen)
        m_widget->GetWindowChangeEventProvider().AddListener(m_onWidgetWindow);
    else
        m_widget->GetWindowChangeEventProvider().RemoveListener(&m_onWidgetWindow);
}

void CLoadAudioPluginAction::Disconnect() {
    ListenToModel(false);
    m_connection.Renew();
    m_editorWindow.reset();
    // The controls keep what they show.
    m_mapping.object = nullptr;
    ReleasePlugin();
    m_widget = nullptr;
    m_invoker = nullptr;
    const auto forget = [](auto& link) { link.object = nullptr; };
    ForEachLink(forget);
    for (auto& link : m_controls)
        forget(link);
    for (auto& link : m_controlNames)
        forget(link);
    for (auto& link : m_controlsEnabled)
        forget(link);
}

DSP::AudioProcessingContext CLoadAudioPluginAction::MakeAudioInitData() const {
    DSP::AudioProcessingContext audio;
    if (m_sampleRate)
        audio.sampleRate = m_sampleRate->GetValue();
    audio.maxBlockSize = GetInteger(m_maxBlockSize, 0);
    audio.inputChannels = GetInteger(m_inputChannels, -1);
    audio.outputChannels = GetInteger(m_outputChannels, -1);
    audio.inputBuses = GetInteger(m_inputBuses, 0);
    audio.outputBuses = GetInteger(m_outputBuses, 0);
    return audio;
}

}
