#include "plugin/AudioPluginInternalsBase.h"

#include <algorithm>
#include <cmath>

#include "audio/AudioInitParams.h"
#include "audio/IProcessInfo.h"
#include "core/Thread.h"
#include "datamodel/ChangeCause.h"
#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/ConnectObjectToPlugin.h"
#include "plugin/ICustomPluginGUI.h"
#include "plugin/IODescription.h"
#include "plugin/IPluginConnect.h"

namespace Nexel::Audio::Plugin {

namespace {

constexpr int kReleaseMilliseconds = 100;
constexpr int kProgramChangeMilliseconds = 50;
constexpr double kBypassFadeMilliseconds = 10.0;

/// A side that lists no buses has one, if it has channels.
template <class Channel>
int CountBuses(const Containers::IVector<DSP::IBusInfo>& buses, const Containers::IVector<Channel>& channels) {
    return std::max(buses.GetCount(), std::min(channels.GetCount(), 1));
}

}

CAudioPluginInternalsBase::CAudioPluginInternalsBase(const CAudioPluginDescription& description, IStaticSettings& staticSettings)
    : m_staticSettings(staticSettings),
      m_settings(description.settings),
      m_processor(description.processor),
      m_editor(description.editor),
      m_productInfo(description.productInfo ? new DSP::CFilterProductInfo(*description.productInfo) : nullptr),
      m_processingLock(m_processor->GetInternalState() != nullptr),
      m_inputs(*m_processor),
      m_outputs(*m_processor, m_processingLock),
      m_midiController(GetInputParamsInfo().GetCount(), GetOutputParamsInfo().GetCount()),
      m_presets(*this),
      m_midi(*this, m_midiController, m_presets),
      m_history(*this, m_presets.GetLoadLock()) {
    if (description.packageInfo) {
        m_packageInfo = std::make_unique<CPackageInfo>();
        m_packageInfo->Assign(*description.packageInfo);
    }
    m_history.SetMaxStatesCount(m_settings.maxUndoStates);
    m_history.SetRestoreFlattenedStates(true);

    CAudioPluginDefaultSettings& defaults = m_staticSettings.GetDefaultSettings();
    defaults.SetDefaultOutputRefreshRate(description.outputRefreshRate);
    m_staticSettings.Initialize(GetInputParamsInfo(), GetOutputParamsInfo());
    defaults.GetInputCCSettings(m_midiController.GetInputSettings());
    defaults.GetOutputCCSettings(m_midiController.GetOutputSettings());
    defaults.GetInputCCSettingsChangeEvent().AddListener(m_defaultInputCCSettingsListener);
    defaults.GetOutputCCSettingsChangeEvent().AddListener(m_defaultOutputCCSettingsListener);

    const DSP::IProcessInfo& processInfo = m_processor->GetProcessInfo();
    m_inputChannels.SetValue(processInfo.GetInputs().GetCount());
    m_outputChannels.SetValue(processInfo.GetOutputs().GetCount());

    m_inputs.ForEachObject([this](auto& object) { object.GetValueChangedEvent().AddListener(m_stateListener); });
    if (m_editor)
        m_editor->GetStateChangeEvent().AddListener(m_stateListener);
    m_model.GetStateChangeEvent().AddListener(m_stateListener);

    if (m_settings.threadBoundCustomProperties)
        for (auto& property : m_inputs.GetCustomProperties().GetStorage())
            property.SetReleaseThread(System::CThread::GetCurrentThreadHandle());
    m_worker.Start();
    if (m_inputs.HasObjects())
        m_worker.StartTimer(kReleaseMilliseconds, &m_releaseTimer);
    m_worker.StartTimer(CRenderWatch::kTickMilliseconds, &m_outputRefreshTimer);
    if (!m_settings.idleDrivenProgramChange)
        m_worker.StartTimer(kProgramChangeMilliseconds, &m_programChangeTimer);
}

CAudioPluginInternalsBase::~CAudioPluginInternalsBase() {
    Shutdown();
    CAudioPluginDefaultSettings& defaults = m_staticSettings.GetDefaultSettings();
    defaults.GetInputCCSettingsChangeEvent().RemoveListener(&m_defaultInputCCSettingsListener);
    defaults.GetOutputCCSettingsChangeEvent().RemoveListener(&m_defaultOutputCCSettingsListener);
}

void CAudioPluginInternalsBase::Initialize(InputParams* inputParams, const OutputParams* outputParams,
                                           Core::ICommand* inputChangeListener, Core::ICommand* outputNotification) {
    m_inputs.SetParams(inputParams);
    const bool needsIdle = m_settings.threadBoundCustomProperties || m_settings.idleDrivenProgramChange;
    const CGUIConnections connections({.productInfo = &GetProductInfo(),
                                       .packageInfo = m_packageInfo.get(),
                                       .processInfo = &m_processor->GetProcessInfo(),
                                       .connectedInputsCount = &m_inputChannels,
                                       .connectedOutputsCount = &m_outputChannels,
                                       .inputBussesCount = &m_inputBuses,
                                       .outputBussesCount = &m_outputBuses,
                                       .inputParams = inputParams,
                                       .inputStrings = &m_inputs.GetStrings(),
                                       .inputCurves = &m_inputs.GetCurves(),
                                       .inputSurfaces = &m_inputs.GetSurfaces(),
                                       .inputCustomProperties = &m_inputs.GetCustomProperties(),
                                       .outputParams = outputParams,
                                       .privateOutputParams = &m_outputs.GetPrivateParams(),
                                       .outputStrings = &m_outputs.GetStrings(),
                                       .outputCurves = &m_outputs.GetCurves(),
                                       .outputSurfaces = &m_outputs.GetSurfaces(),
                                       .outputCustomProperties = &m_outputs.GetCustomProperties(),
                                       .audioPluginModel = &m_model,
                                       .state = this,
                                       .historyManager = &m_history,
                                       .midiController = &m_midiController,
                                       .defaultSettings = &m_staticSettings.GetDefaultSettings(),
                                       .midiInputDefault = &m_midiInputDefault,
                                       .midiOutputDefault = &m_midiOutputDefault,
                                       .presetsManager = &m_presets,
                                       .dataPath = &m_staticSettings.GetDataPath(),
                                       .sampleRate = &m_sampleRate,
                                       .maxBlockSize = &m_maxBlockSize,
                                       .pluginSettings = m_settings,
                                       .idleCommand = needsIdle ? &m_idleCommand : nullptr});
    m_connections.Assign(&connections);
    m_model.Connect(&m_connections);
    if (m_editor)
        m_editor->SetConnections(&m_connections);

    m_inputChangeListener = inputChangeListener;
    if (inputChangeListener)
        m_inputs.ForEachObject([=](auto& object) { object.GetValueChangedEvent().AddListener(inputChangeListener); });
    m_outputNotification = outputNotification;
}

void CAudioPluginInternalsBase::Shutdown() {
    if (m_shutDown)
        return;
    m_worker.StopTimer(&m_releaseTimer, false);
    m_worker.StopTimer(&m_outputRefreshTimer, false);
    m_worker.StopTimer(&m_programChangeTimer, false);
    m_worker.Stop();
    m_outputNotification = nullptr;

    m_inputs.ForEachObject([this](auto& object) {
        if (m_inputChangeListener)
            object.GetValueChangedEvent().RemoveListener(m_inputChangeListener);
        object.GetValueChangedEvent().RemoveListener(&m_stateListener);
    });
    DisconnectCustomProperties();

    // Editor and model read the processor's own curves, so they go first.
    if (m_editor) {
        m_editor->GetStateChangeEvent().RemoveListener(&m_stateListener);
        m_editor->SetConnections(nullptr);
    }
    m_model.GetStateChangeEvent().RemoveListener(&m_stateListener);
    m_model.Connect(nullptr);
    m_connections.Assign(nullptr);
    m_processor.reset();

    m_inputs.ReleaseValues();
    for (auto& property : m_inputs.GetCustomProperties().GetStorage())
        property.SetReleaseThread(0);
    m_inputs.PurgeReleaseLists(true);
    m_shutDown = true;
}

void CAudioPluginInternalsBase::DisconnectCustomProperties() {
    // Values are shared as constant, but no one uses them at this point. Those that were replaced may still be held by the
    // processor, and would outlive the model that their preferences come from.
    const auto disconnectPreferences = [](const DataModel::Objects::IDynamicPropertyValue& value) {
        auto& object = const_cast<DataModel::Objects::IDynamicPropertyValue&>(value);
        if (auto* preferences = Runtime::QueryObject<IPreferencesConnect>(object))
            preferences->DisconnectPreferences();
        return &object;
    };
    for (auto& property : m_inputs.GetCustomProperties().GetStorage()) {
        property.ForEachValue([&](const DataModel::Objects::IDynamicPropertyValue& value) {
            if (auto* metadata = Runtime::QueryObject<IMetadataConnect>(*disconnectPreferences(value)))
                metadata->DisconnectMetadata();
        });
    }
    const auto& outputs = m_processor->GetOutputCustomProperties();
    for (int i = 0; i < outputs.GetCount(); ++i)
        disconnectPreferences(outputs.Get(i));
}

const DSP::IConstFilterProductInfo& CAudioPluginInternalsBase::GetProductInfo() const {
    static const DSP::CFilterProductInfo none("", "", "", "", "", DSP::UnspecifiedProduct, "");
    if (m_productInfo)
        return *m_productInfo;
    return m_processor ? m_processor->GetProductInfo() : none;
}

DSP::AudioProcessingContext CAudioPluginInternalsBase::GetAudioContext() const {
    return {.sampleRate = m_sampleRate.GetValue(),
            .maxBlockSize = static_cast<int>(std::lround(m_maxBlockSize.GetValue())),
            .inputChannels = m_inputChannels.GetValue(),
            .outputChannels = m_outputChannels.GetValue(),
            .inputBuses = m_inputBuses.GetValue(),
            .outputBuses = m_outputBuses.GetValue()};
}

void CAudioPluginInternalsBase::GetDefaultChannelCounts(int& inputs, int& outputs) const {
    Plugin::GetDefaultChannelCounts(m_processor->GetProcessInfo(), inputs, outputs);
}

void CAudioPluginInternalsBase::ResetInputsToDefaults() {
    if (InputParams* params = m_inputs.GetParams())
        for (int i = 0; i < params->GetCount(); ++i)
            params->Get(i).SetValue(params->Get(i).GetInfo().GetDefaultValue());
    ResetInputObjectsToDefaults();
}

void CAudioPluginInternalsBase::ResetInputObjectsToDefaults() {
    m_inputs.ForEachObject([](auto& object) { object.SetToDefault(); });
}

void CAudioPluginInternalsBase::AudioInit(double sampleRate, const DSP::CAudioInitParams& params) {
    m_sampleRate.SetValue(sampleRate);
    m_maxBlockSize.SetValue(std::max(params.maxBlockSize, 0));
    // Loading takes the presets' lock, which comes before the one below.
    if (params.resetState)
        m_presets.LoadDefaultPreset();

    m_renderWatch.Begin();
    m_inputs.InitVariations(*m_processor, params.variationsCount);
    // In this order the first block finds the outputs due.
    m_outputDataSync.SetRefreshRate(m_staticSettings.GetDefaultSettings().GetOutputRefreshRate());
    m_outputDataSync.SetSampleRate(sampleRate);

    DSP::CAudioInitParams processorParams = params;
    processorParams.resetState = false;
    {
        Core::CAutoLock processing(m_processingLock);
        m_processor->AudioInit(sampleRate, processorParams);
    }
    const DSP::IIOConfiguration& configuration = m_processor->GetCurrentIOConfiguration();
    m_inputChannels.SetValue(params.inputChannels < 0 ? configuration.GetInputs().GetCount() : params.inputChannels);
    m_outputChannels.SetValue(params.outputChannels < 0 ? configuration.GetOutputs().GetCount() : params.outputChannels);
    m_inputBuses.SetValue(CountBuses(configuration.GetInputBuses(), configuration.GetInputs()));
    m_outputBuses.SetValue(CountBuses(configuration.GetOutputBuses(), configuration.GetOutputs()));

    m_bypassManager.Initialize(m_processor.get(), sampleRate, params.maxBlockSize);
    m_bypassManager.SetFadeTime(kBypassFadeMilliseconds);

    OfferContextToCustomProperties();
    m_inputs.SetAllChanged();
    ApplyInputChanges();
    // The first block brings everything once more.
    m_inputs.SetAllChanged();

    UpdateOutputParams();
    m_outputs.Update(true);
    m_midi.ForgetSentValues();
    m_audioInitialized = true;
    m_renderWatch.End();
}

void CAudioPluginInternalsBase::OfferContextToCustomProperties() {
    const DSP::AudioProcessingContext context = GetAudioContext();
    for (auto& property : m_inputs.GetCustomProperties().GetStorage()) {
        std::unique_ptr<DataModel::Objects::IDynamicPropertyValue> copy(property.GetValue());
        if (TellAudioContext(*copy, context))
            property.AdoptValue(copy.release());
    }
}

void CAudioPluginInternalsBase::ApplyInputChanges() {
    if (const DSP::IConstFilterProperties* changes = m_inputs.CollectChanges(true)) {
        Core::CAutoLock processing(m_processingLock);
        m_processor->UpdateInputs(*changes);
    }
    m_inputs.ApplyPendingChanges();
}

void CAudioPluginInternalsBase::ProcessBlock(const DSP::CProcessContext& context, bool isSilent) {
    const DSP::IConstFilterPropertiesVariations* changes = m_inputs.PrepareChanges(context.frameCount);
    DSP::CProcessContext completed = context;
    if (!completed.paramsChanges)
        completed.paramsChanges = changes;
    {
        Core::CAutoLock processing(m_processingLock);
        if (isSilent)
            m_bypassManager.ProcessSilentInput(completed);
        else
            m_bypassManager.Process(completed);
    }
    m_outputDataSync.AddSamples(context.frameCount);
    if (changes)
        m_inputs.ApplyPendingChanges();
}

bool CAudioPluginInternalsBase::IsOutputDue() {
    DSP::IOutputDataSync* ownSync = m_processor->GetOutputDataSync();
    DSP::IOutputDataSync& sync = ownSync ? *ownSync : m_outputDataSync;
    // The user may change the rate at any time, on another thread.
    const double rate = m_staticSettings.GetDefaultSettings().GetOutputRefreshRate();
    if (sync.GetRefreshRate() != rate)
        sync.SetRefreshRate(rate);
    if (!sync.IsDue())
        return false;
    sync.Reset();
    return true;
}

void CAudioPluginInternalsBase::UpdateOutputParams() {
    Core::CAutoLock processing(m_processingLock);
    m_processor->UpdateOutputParams();
}

bool CAudioPluginInternalsBase::TakeOutputsDue() {
    if (!IsOutputDue())
        return false;
    UpdateOutputParams();
    return true;
}

void CAudioPluginInternalsBase::OnOutputRefreshTimer() {
    Core::ICommand* notification = m_outputNotification;
    if (!notification || !m_audioInitialized || IsRestoringState() || !m_renderWatch.TryTakeOver())
        return;
    m_outputDataSync.AddSamples(static_cast<int>(m_sampleRate.GetValue() * CRenderWatch::kTickMilliseconds / 1000.0));
    if (IsOutputDue()) {
        ApplyInputChanges();
        UpdateOutputParams();
        notification->Execute();
        m_outputs.Update(false);
    } else {
        m_outputs.Retry();
    }
    m_renderWatch.Release();
}

void CAudioPluginInternalsBase::Flush() {
    m_renderWatch.Begin();
    {
        Core::CAutoLock processing(m_processingLock);
        m_processor->AudioRelease();
    }
    m_renderWatch.End();
}

void CAudioPluginInternalsBase::OnIdle() {
    if (m_settings.threadBoundCustomProperties)
        for (auto& property : m_inputs.GetCustomProperties().GetStorage()) {
            property.SetReleaseThread(System::CThread::GetCurrentThreadHandle());
            property.PurgeReleaseList();
        }
    if (m_settings.idleDrivenProgramChange)
        m_midi.ApplyPendingProgram();
}

void CAudioPluginInternalsBase::OnDefaultInputCCSettingsChanged() {
    const DataModel::CChangeCause foreign(DataModel::ECause::Foreign);
    if (m_midiInputDefault.GetValue())
        m_staticSettings.GetDefaultSettings().GetInputCCSettings(m_midiController.GetInputSettings());
}

void CAudioPluginInternalsBase::OnDefaultOutputCCSettingsChanged() {
    const DataModel::CChangeCause foreign(DataModel::ECause::Foreign);
    if (m_midiOutputDefault.GetValue())
        m_staticSettings.GetDefaultSettings().GetOutputCCSettings(m_midiController.GetOutputSettings());
}

}
