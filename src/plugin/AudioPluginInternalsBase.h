#pragma once

#include <memory>

#include "core/ISerializable.h"
#include "plugin/Forward.h"
#include "plugin/IPluginInstance.h"
#include "plugin/IStaticSettings.h"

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
    void Initialize(InputParams* inputParams, const OutputParams* outputParams,
                    Core::ICommand* inputChangeListener = nullptr, Core::ICommand* outputNotification = nullptr);
    /// Ends all work and deletes the processor; the destructor does it otherwise.
    void Shutdown();

    const DSP::IConstFilterProductInfo& GetProductInfo() const;
    DSP::IFilter& GetProcessor() const override;
    /// May be null.
    ICustomPluginGUI* GetEditor() const;
    DSP::CFilterBypassManager& GetBypassManager();
    IMIDIController& GetMIDIController() const;
    IPresetsManager& GetPresetsManager() const;
    const IPluginGUIConnections& GetConnections() const;
    const CPluginSettingsRecord& GetSettingsRecord() const override;
    IStaticSettings& GetStaticSettings() const override;
    System::ITimerProvider& GetWorkerTimers() const;

    const ParamInfos& GetInputParamsInfo() const override;
    const ParamInfos& GetOutputParamsInfo() const override;
    InputParams* GetInputParams() const override;
    /// True when the processor takes more than parameters.
    bool HasInputObjects() const;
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
    bool UpdateOutputs(bool wait);
    void RetryOutputs();

    /// Around everything that a block does, by adapters that gave an `outputNotification`.
    void BeginProcessing();
    void EndProcessing();
    /// Around direct calls of the processor.
    void LockProcessing();
    void UnlockProcessing();
    /// Lets the processor let go of what it holds for sound.
    void Flush();

    // --- MIDI, on the audio thread.

    /// Lets an incoming event move parameters and select programs. True for a controller message, which is then copied to
    /// `message`; the last one of a block belongs into the MIDI controller's `GetLastCCMessage`.
    bool HandleMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message);
    /// Fills the event when an output parameter has to be sent as a controller message.
    bool GetMIDICCOutputEvent(int outputParam, MIDI::IMIDIEvent& event);

    // --- Saved state.

    /// The document of presets, host sessions and undo.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// What is missing or unreadable gets its default, or stays in an incremental document.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;
    /// For the host's sessions: writes nothing when the product doesn't save its state.
    bool SerializeState(Serialization::IWriteDataStream& stream) const;
    bool DeSerializeState(Serialization::IReadDataStream& stream);
    bool IsRestoringState() const;
    Serialization::ISerializable& GetState() override { return *this; }
    /// Fires on the changing thread when something of the state has changed that is no parameter.
    Core::IEventProvider& GetStateChangeEvent() const;

private:
    struct Impl;
    const std::unique_ptr<Impl> m_impl;
};

}
