#pragma once

#include <atomic>
#include <memory>

#include "audio/FilterBypassManager.h"
#include "audio/FilterProductInfo.h"
#include "audio/IAudioInit.h"
#include "audio/OutputDataSync.h"
#include "core/Command.h"
#include "core/MessageLoop.h"
#include "core/Value.h"
#include "plugin/AudioPluginDescription.h"
#include "plugin/AudioPluginModel.h"
#include "plugin/GUIConnections.h"
#include "plugin/IPluginInstance.h"
#include "plugin/IStaticSettings.h"
#include "plugin/MIDIControl.h"
#include "plugin/MIDIController.h"
#include "plugin/PackageInfo.h"
#include "plugin/PluginHistory.h"
#include "plugin/PluginInputs.h"
#include "plugin/PluginOutputs.h"
#include "plugin/PresetsManager.h"
#include "plugin/ProcessingLock.h"
#include "plugin/RenderWatch.h"

namespace Nexel::Audio::Plugin {

/// One instance of the plug-in, without any host: the processor with its parameters, presets, MIDI control, undo history,
/// saved state, model and editor. A host adapter drives it:
///
///     CAudioPluginInternals instance(description);
///     instance.Initialize(&inputParams, &outputParams);
///     instance.AudioInit(sampleRate, params);
///     // and for every block, on the audio thread:
///     instance.HandleMIDIEvent(event, lastMessage);
///     instance.ProcessBlock(context, isSilent);
///     if (instance.TakeOutputsDue()) {
///         // pass on the processor's output parameters, and GetMIDICCOutputEvent for each of them
///         instance.UpdateOutputs(false);
///     }
///     instance.RetryOutputs();
///
/// Construction, `Initialize`, `AudioInit`, `Shutdown` and destruction belong to the host's main thread, and no block runs
/// meanwhile. The state may be saved and restored on any thread while sound runs. On the audio thread nothing allocates,
/// frees or waits for another thread's work.
class CAudioPluginInternalsBase : public virtual Serialization::ISerializable, public IPluginInstance {
public:
    using IStaticSettings = Plugin::IStaticSettings;
    using InputParams = Containers::IVector<DataModel::ICaptureParam>;
    using OutputParams = Containers::IConstVector<DataModel::IConstCaptureParam>;

    /// Takes over the processor and the editor. The static settings must outlive the instance.
    CAudioPluginInternalsBase(const CAudioPluginDescription& description, IStaticSettings& staticSettings);
    ~CAudioPluginInternalsBase() override;
    CAudioPluginInternalsBase(const CAudioPluginInternalsBase&) = delete;
    CAudioPluginInternalsBase& operator=(const CAudioPluginInternalsBase&) = delete;

    /// Comes once. From now on the host adapter's parameters are those of the instance; there is one for each entry of
    /// `GetInputParamsInfo` and `GetOutputParamsInfo`, any thread may set and read them, and they stay until `Shutdown`.
    ///
    /// `inputChangeListener` runs when an input that is no parameter has changed. With an `outputNotification` the
    /// instance goes on publishing outputs by itself when blocks stop coming: it runs the command on its worker thread,
    /// whenever the processor's output parameters have new values.
    void Initialize(InputParams* inputParams, const OutputParams* outputParams, Core::ICommand* inputChangeListener = nullptr,
                    Core::ICommand* outputNotification = nullptr);
    /// Ends all work, lets editor and model go and deletes the processor, with which the descriptions end. The destructor
    /// does it otherwise.
    void Shutdown();

    const DSP::IConstFilterProductInfo& GetProductInfo() const;
    DSP::IFilter& GetProcessor() const override { return *m_processor; }
    /// May be null.
    ICustomPluginGUI* GetEditor() const { return m_editor.get(); }
    DSP::CFilterBypassManager& GetBypassManager() { return m_bypassManager; }
    IMIDIController& GetMIDIController() { return m_midiController; }
    IPresetsManager& GetPresetsManager() { return m_presets; }
    Serialization::IHistoryManager& GetHistoryManager() { return m_history; }
    /// Empty before `Initialize`.
    const IPluginGUIConnections& GetConnections() const { return m_connections; }
    const CPluginSettingsRecord& GetSettingsRecord() const override { return m_settings; }
    IStaticSettings& GetStaticSettings() const override { return m_staticSettings; }
    /// Runs commands and timers until `Shutdown`.
    System::CMessageLoop& GetWorkerLoop() { return m_worker; }
    System::ITimerProvider& GetWorkerTimers() { return m_worker; }

    const ParamInfos& GetInputParamsInfo() const override { return m_inputs.GetParamsInfo(); }
    const ParamInfos& GetOutputParamsInfo() const override { return m_processor->GetOutputParamsInfo(); }
    InputParams* GetInputParams() const override { return m_inputs.GetParams(); }
    /// True when the processor takes more than parameters.
    bool HasInputObjects() const { return m_inputs.HasObjects(); }
    void ResetInputsToDefaults() override;
    void ResetInputObjectsToDefaults();

    // --- Sound.

    /// Sets the processor up, with all inputs as they are now. With `resetState` the user's default preset is loaded first.
    void AudioInit(double sampleRate, const DSP::CAudioInitParams& params);
    /// What is in force since `AudioInit`.
    DSP::AudioProcessingContext GetAudioContext() const;
    /// Of the processor as it describes itself, not of one configuration.
    void GetDefaultChannelCounts(int& inputs, int& outputs) const;

    /// Sends a block through the bypass manager, with the input changes since the last one. `context` needs neither
    /// `paramsChanges` nor, when `isSilent`, samples in its inputs.
    void ProcessBlock(const DSP::CProcessContext& context, bool isSilent);
    /// True when it is time to publish outputs: the processor's output parameters are then up to date.
    bool TakeOutputsDue();
    /// Copies all other outputs to where editor and model see them. Without `wait` it gives up when somebody reads them
    /// just now, and answers false; `RetryOutputs` then makes up for it.
    bool UpdateOutputs(bool wait) { return m_outputs.Update(wait); }
    void RetryOutputs() { m_outputs.Retry(); }

    /// Around everything that a block does, by adapters that gave an `outputNotification`.
    void BeginProcessing() { m_renderWatch.Begin(); }
    void EndProcessing() { m_renderWatch.End(); }
    /// Around direct calls of the processor.
    void LockProcessing() { m_processingLock.Lock(); }
    void UnlockProcessing() { m_processingLock.Unlock(); }
    /// Lets the processor let go of what it holds for sound.
    void Flush();

    // --- MIDI, on the audio thread.

    /// Lets an incoming event move parameters and select programs. True for a controller message, which is then copied to
    /// `message`; the last one of a block belongs into the MIDI controller's `GetLastCCMessage`.
    bool HandleMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message) {
        return m_midi.HandleMIDIEvent(event, message);
    }
    /// Where sound may wait, as while it goes into a file: a program that the events of `handleEvents` choose is loaded right
    /// after them and on this thread, not whenever the worker gets to it.
    template <class Function>
    void LoadProgramsAfter(Function handleEvents) {
        Core::CAutoLock loading(m_presets.GetLoadLock());
        handleEvents();
        m_midi.ApplyPendingProgram();
    }
    /// Fills the event when an output parameter has to be sent as a controller message.
    bool GetMIDICCOutputEvent(int outputParam, MIDI::IMIDIEvent& event) { return m_midi.GetMIDICCOutputEvent(outputParam, event); }

    // --- Saved state.

    /// The document of presets, host sessions and undo.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// What is missing or unreadable gets its default, or stays in an incremental document.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;
    /// The same document, but never half of a preset that another thread is loading: it waits for that one.
    bool SerializeWhole(Serialization::IWriteDataStream& stream) const;
    /// That for the host's sessions: writes nothing when the product doesn't save its state.
    bool SerializeState(Serialization::IWriteDataStream& stream) const;
    bool DeSerializeState(Serialization::IReadDataStream& stream) { return DeSerialize(stream); }
    bool IsRestoringState() const { return m_restoringCount > 0; }
    Serialization::ISerializable& GetState() override { return *this; }
    /// Comes before a state is saved or replaced, which must not have anything halfway.
    void EndGlides() const;
    /// Fires on the changing thread when something of the state has changed that is no parameter.
    Core::IEventProvider& GetStateChangeEvent() const { return m_stateChangeEvent; }

private:
    template <class T>
    using Published = Core::TValue<T, System::CMTEventProvider>;

    void OfferContextToCustomProperties();
    /// Between blocks: all at once, without ramps.
    void ApplyInputChanges();
    bool IsOutputDue();
    void UpdateOutputParams();
    void DisconnectCustomProperties();

    void OnDefaultInputCCSettingsChanged();
    void OnDefaultOutputCCSettingsChanged();
    void OnStateChanged() { m_stateChangeEvent.Notify(); }
    void OnReleaseTimer() { m_inputs.PurgeReleaseLists(!m_settings.threadBoundCustomProperties); }
    void OnProgramChangeTimer() { m_midi.ApplyPendingProgram(); }
    void OnOutputRefreshTimer();
    void OnIdle();

    IStaticSettings& m_staticSettings;
    const CPluginSettingsRecord m_settings;
    std::unique_ptr<DSP::IFilter> m_processor;
    const std::unique_ptr<ICustomPluginGUI> m_editor;
    const std::unique_ptr<const DSP::CFilterProductInfo> m_productInfo;
    std::unique_ptr<CPackageInfo> m_packageInfo;

    mutable CProcessingLock m_processingLock;
    CPluginInputs m_inputs;
    CPluginOutputs m_outputs;
    DSP::CFilterBypassManager m_bypassManager;
    DSP::COutputDataSync m_outputDataSync;
    CRenderWatch m_renderWatch;

    Published<int> m_inputChannels{0};
    Published<int> m_outputChannels{0};
    Published<int> m_inputBuses{0};
    Published<int> m_outputBuses{0};
    Published<double> m_sampleRate{0.0};
    Published<double> m_maxBlockSize{0.0};
    std::atomic<bool> m_audioInitialized{false};

    CAudioPluginModel m_model;
    CMIDIController m_midiController;
    Published<bool> m_midiInputDefault{true};
    Published<bool> m_midiOutputDefault{true};
    CPresetsManager m_presets;
    CMIDIControl m_midi;
    CPluginHistory m_history;
    CGUIConnections m_connections;

    mutable System::CMTEventProvider m_stateChangeEvent;
    /// Restores may lie in each other, when a listener loads a preset.
    std::atomic<int> m_restoringCount{0};
    Core::ICommand* m_inputChangeListener = nullptr;
    std::atomic<Core::ICommand*> m_outputNotification{nullptr};
    bool m_shutDown = false;

    using Callback = Core::TCommand<CAudioPluginInternalsBase>;
    Callback m_stateListener{this, &CAudioPluginInternalsBase::OnStateChanged};
    Callback m_idleCommand{this, &CAudioPluginInternalsBase::OnIdle};
    Callback m_defaultInputCCSettingsListener{this, &CAudioPluginInternalsBase::OnDefaultInputCCSettingsChanged};
    Callback m_defaultOutputCCSettingsListener{this, &CAudioPluginInternalsBase::OnDefaultOutputCCSettingsChanged};
    Callback m_releaseTimer{this, &CAudioPluginInternalsBase::OnReleaseTimer};
    Callback m_outputRefreshTimer{this, &CAudioPluginInternalsBase::OnOutputRefreshTimer};
    Callback m_programChangeTimer{this, &CAudioPluginInternalsBase::OnProgramChangeTimer};
    System::CMessageLoop m_worker;
};

}
