#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/rtas/AOSInfo.h"
#include "platform/rtas/Forward.h"
#include "platform/rtas/HostInterface.h"
#include "platform/rtas/MIDINodes.h"

/// One inserted plug-in: its controls, its saved state and its editor. A plug-in overrides the virtual operations; the host
/// calls them on the main thread, in this order: constructor, connection, `InitializeEffect`, then the rest as it needs it.
class CProcess {
public:
    CProcess();
    virtual ~CProcess();

    CProcess(const CProcess&) = delete;
    CProcess& operator=(const CProcess&) = delete;

    /// The host has done with the process, which deletes itself. One that can't do so at once calls `Disconnect`, and has to be gone
    /// when its group goes.
    virtual void Release() { delete this; }

    /// The chunk operations know the registered chunks' headers and no contents: a plug-in answers for its own codes.
    virtual int32_t GetStateChunkSize(uint32_t code, int32_t& size);
    virtual int32_t GetStateChunk(uint32_t code, SFicPlugInChunk* chunk);
    virtual int32_t SetStateChunk(uint32_t code, SFicPlugInChunk* chunk);

    /// Says "equal" when the chunk's header is that of a registered chunk.
    virtual int32_t CompareStateChunk(const SFicPlugInChunk* chunk, bool* equal);

    virtual int32_t GetEditorRect(SRTASRect* rectangle);

    /// The library owns the new view; it is the process's current view until the next one.
    virtual CPlugInView* CreateEditorView();
    virtual int32_t SetEditorPort(const SRTASPort* port);
    virtual int32_t GetEditorPicture(SRTASPicture* picture);

    /// None when there is no such resource. The plug-in owns it.
    virtual const void* GetProcessResource(uint32_t type);

    /// Called once, as soon as the process is connected to its host: the place to add controls.
    virtual int32_t InitializeEffect();

    /// A control gets a value from the host or, for outputs, from the plug-in itself; then on the audio thread.
    virtual int32_t OnControlValueChanged(int32_t control, int32_t value);

    /// Controls count from 1, in the order in which they were added. The process owns them.
    void AddControl(CPluginControl* control);
    int32_t GetControlCount() const { return static_cast<int32_t>(m_controls.size()); }
    CPluginControl* GetControl(int32_t control) const;

    /// `position` counts from 0.
    void MarkOutputControl(int32_t position);
    bool IsOutputControl(int32_t control) const;
    void SetMasterBypassControl(int32_t control) { m_masterBypassControl = control; }
    int32_t GetMasterBypassControl() const { return m_masterBypassControl; }

    /// Asks the host for a value, which it then gives through `OnControlValueChanged`. Any thread.
    void SetControlValue(int32_t control, int32_t value);

    /// The user takes hold of a control, and lets go of it. Any thread.
    void TouchControl(int32_t control);
    void ReleaseControl(int32_t control);

    struct RegisteredChunk {
        uint32_t code;
        std::string name;
        int32_t option;
    };
    void RegisterChunk(uint32_t code, const char* name, int32_t option);
    const std::vector<RegisteredChunk>& GetRegisteredChunks() const { return m_chunks; }

    /// Tells the host that the state is no longer the saved one. Any thread.
    void IncrementChangeCount() { m_changeCount.fetch_add(1, std::memory_order_relaxed); }
    int32_t GetChangeCount() const { return m_changeCount.load(std::memory_order_relaxed); }

    /// None until the host asked for one.
    CPlugInView* GetCurrentView() const { return m_view.get(); }
    void SetCurrentView(CPlugInView* view);

    /// Zeros until the process is connected.
    const SRTASConnection& GetConnection() const { return m_connection; }
    uint32_t GetHostReference() const { return m_connection.hostReference; }
    void Connect(const SRTASHostServices* services, const SRTASConnection& connection);
    /// The host hears nothing of the process any more.
    void Disconnect() { m_services = nullptr; }

private:
    const RegisteredChunk* FindChunk(uint32_t code) const;

    std::atomic<const SRTASHostServices*> m_services = nullptr;
    SRTASConnection m_connection{};
    std::vector<std::unique_ptr<CPluginControl>> m_controls;
    std::vector<bool> m_outputControls;
    int32_t m_masterBypassControl = 0;
    std::vector<RegisteredChunk> m_chunks;
    std::atomic<int32_t> m_changeCount{0};
    std::unique_ptr<CPlugInView> m_view;
};

/// A process that sound passes through.
class CEffectProcess : public virtual CProcess {
public:
    CEffectProcess() = default;

    /// The host is ready to play, or is so again after a change of its settings. Never during `RenderBlock`.
    virtual int32_t ReinitializeForHost();
    virtual int32_t GetLatencySamples(int32_t& samples);

    /// The audio thread's call; `frames` is at most the maximum block size.
    virtual void RenderBlock(float** inputs, float** outputs, int32_t frames) = 0;

    /// Records the rate; until then `GetSampleRate` answers the old one, at first 0. Never during `RenderBlock`.
    virtual int32_t SetHostSampleRate(int32_t sampleRate);
    int32_t GetSampleRate() const { return m_sampleRate; }

    /// The host's main channels, without side chain and auxiliary outputs.
    int32_t GetInputChannelCount() const { return GetConnection().inputChannels; }
    int32_t GetOutputChannelCount() const { return GetConnection().outputChannels; }
    int32_t GetOutputStemFormat() const { return GetConnection().outputStemFormat; }

    /// 0 when the host can't tell.
    int32_t GetMaximumBlockSize() const { return GetConnection().maximumBlockSize; }

    bool IsMasterBypassed() const { return m_isBypassed.load(std::memory_order_relaxed); }
    void SetMasterBypassed(bool bypassed) { m_isBypassed.store(bypassed, std::memory_order_relaxed); }

    /// Nobody listens: `RenderBlock` may wait, and the clock says nothing about the time in the sound.
    bool IsOffline() const { return m_isOffline.load(std::memory_order_relaxed); }
    void SetOffline(bool offline) { m_isOffline.store(offline, std::memory_order_relaxed); }

    /// The side chain lies in the array of input buffers; `channel` counts from 1 there. False when none is connected.
    bool GetSideChainInput(int32_t& channel) const;
    void SetSideChainInput(const SRTASSideChain& sideChain) { m_sideChain = sideChain; }

    void AddAuxiliaryOutput(const CAOSInfo& output) { m_auxiliaryOutputs.push_back(output); }
    const std::vector<CAOSInfo>& GetAuxiliaryOutputs() const { return m_auxiliaryOutputs; }

private:
    int32_t m_sampleRate = 0;
    std::atomic<bool> m_isBypassed{false};
    std::atomic<bool> m_isOffline{false};
    SRTASSideChain m_sideChain{};
    std::vector<CAOSInfo> m_auxiliaryOutputs;
};

/// An effect with MIDI inputs and outputs, and with the host's transport, which comes the same way.
class CEffectProcessMIDI : public virtual CEffectProcess {
public:
    ~CEffectProcessMIDI() override;

    /// Makes the list that nodes register with; kRTASHostTooOld when the host has no MIDI.
    virtual int32_t SetUpMIDI();

    /// From success on the nodes may be deleted.
    virtual int32_t TearDownMIDI();

    /// None before `SetUpMIDI`; stays until the process is deleted.
    CMIDINodeList* GetMIDINodes() const { return m_nodes.get(); }

    /// Only during `RenderBlock`, and none when the host has no MIDI clock.
    const SRTASMIDITiming* GetMIDITiming() const;

private:
    std::unique_ptr<CMIDINodeList> m_nodes;
};

/// An effect that runs on the host's own processor.
class CEffectProcessRTAS : public virtual CEffectProcess {};
