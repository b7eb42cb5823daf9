#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "audio/AudioStream.h"
#include "audio/MIDICCMessage.h"
#include "audio/MIDICCSetting.h"
#include "audio/MIDIEvent.h"
#include "core/CharString.h"
#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/DynamicVector.h"
#include "platform/rtas/HostTransport.h"
#include "platform/rtas/Process.h"
#include "plugin/AudioPluginInternals.h"
#include "rtas/Forward.h"
#include "rtas/RTASParamAdapter.h"

namespace NexelExt::RTASPlugin {

/// One inserted plug-in as the host sees it. Everything that doesn't depend on a host lives in the instance that it holds;
/// this class translates between the two: controls and parameters, buffers and streams, packets and events, chunks and
/// documents.
///
/// Host control 1 is the bypass, the other inputs follow in the processor's order, then the outputs.
class CRTASEffectProcess : public CEffectProcessMIDI, public CEffectProcessRTAS {
public:
    CRTASEffectProcess();
    ~CRTASEffectProcess() override;
    /// While a command of an editor is running, the instance only leaves the host, and goes afterwards.
    void Release() override;

    std::int32_t GetStateChunkSize(std::uint32_t code, std::int32_t& size) override;
    std::int32_t GetStateChunk(std::uint32_t code, SFicPlugInChunk* chunk) override;
    std::int32_t SetStateChunk(std::uint32_t code, SFicPlugInChunk* chunk) override;
    std::int32_t CompareStateChunk(const SFicPlugInChunk* chunk, bool* equal) override;

    std::int32_t GetEditorRect(SRTASRect* rectangle) override;
    CPlugInView* CreateEditorView() override;
    std::int32_t SetEditorPort(const SRTASPort* port) override;
    std::int32_t GetEditorPicture(SRTASPicture* picture) override;

    std::int32_t InitializeEffect() override;
    std::int32_t ReinitializeForHost() override;
    std::int32_t SetHostSampleRate(std::int32_t sampleRate) override;
    std::int32_t GetLatencySamples(std::int32_t& samples) override;
    const void* GetProcessResource(std::uint32_t type) override;
    std::int32_t OnControlValueChanged(std::int32_t control, std::int32_t value) override;

    void RenderBlock(float** inputs, float** outputs, std::int32_t frames) override;

private:
    const Nexel::Audio::DSP::IProcessInfo& GetProcessInfo() const;
    /// -1 when none has the host's main channels.
    int FindHostIOConfiguration() const;
    const Nexel::Audio::DSP::IIOConfiguration& GetHostIOConfiguration() const;

    void DeclareAuxiliaryOutputs();
    void CreateControls();
    void CreateMIDI();
    void OnInternalsStateChanged();

    bool BuildStateText(Nexel::Core::CCharString& text) const;

    void ReadMIDIInput(std::int32_t frames);
    /// Answers whether all that was connected is silent.
    bool ConnectInputs(float** inputs, std::int32_t frames, int inputCount, int sideChainCount);
    void ConnectOutputs(float** outputs, std::int32_t frames, int outputCount);
    void PublishOutputs();
    void SendMIDIOutput(int outputParam);

    Nexel::Audio::Plugin::CAudioPluginInternals m_internals;
    /// The host's bypass is on when the parameter is, whatever range the user has given a MIDI controller.
    Nexel::Audio::Plugin::CMIDICCSetting m_bypassRange;
    CRTASParamsAdapter m_inputParams;
    CConstRTASParamsAdapter m_outputParams;
    Nexel::Core::TCommand<CRTASEffectProcess> m_stateListener;
    /// None without an editor.
    std::unique_ptr<CRTASPluginViewHelper> m_viewHelper;

    const std::uint32_t m_chunkCode;
    /// Guards the text that was announced to the host and not fetched yet.
    Nexel::System::CCriticalSection m_chunkLock;
    Nexel::Core::CCharString m_announcedText;

    /// Streams for the most channels of any configuration. Those that the host doesn't connect share one sample, which
    /// inputs read as silence and outputs write into.
    int m_inputStreamCount;
    int m_outputStreamCount;
    std::unique_ptr<Nexel::Audio::DSP::CAudioStream[]> m_inputStreams;
    std::unique_ptr<Nexel::Audio::DSP::CAudioStream[]> m_outputStreams;
    float m_zeroSample = 0.0f;
    float m_sinkSample = 0.0f;
    int m_auxiliaryChannelCount = 0;
    int m_hostOutputCount = 0;
    bool m_usesSideChain = false;

    bool m_isMIDISetUp = false;
    std::vector<SRTASMIDIPacket> m_midiPackets;
    std::unique_ptr<CEffectMIDIOtherBufferedNode> m_midiInputNode;
    std::unique_ptr<CEffectMIDIRTASBufferedOutputNode> m_midiOutputNode;
    std::unique_ptr<CHostTransport> m_transport;
    Nexel::Core::TDynamicVector<Nexel::Audio::MIDI::CMIDIEvent> m_midiInput;
    /// Kept for its locks, which the audio thread should not make.
    Nexel::Audio::Plugin::CMIDICCMessage m_ccMessage;
    Nexel::Audio::MIDI::CMIDIEvent m_outputEvent;

    /// Until the first initialisation by the host, which gives them their values.
    std::vector<CRTASPluginControl*> m_newControls;
    /// The user's defaults hold for a new instance only, not for one that has got a state or has been set up before.
    bool m_wantsDefaults = true;
    std::vector<std::int16_t> m_pageTable;
};

/// What the host calls for every plug-in that it inserts.
CProcess* CreateEffectProcess();

/// The bundle's process group, for the library to own. The product's definition says what it contains.
CProcessGroup* CreateProcessGroup();

}
