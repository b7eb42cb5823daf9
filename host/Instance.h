#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/Bundle.h"
#include "host/EventQueue.h"

namespace Host {

/// One plug-in inserted into this host. `Render` belongs to the audio thread, everything else to the main thread; the two may
/// run at the same time, except for `SetSampleRate` and `Reinitialize`.
class Instance {
public:
    struct Setup {
        int32_t type = 0;
        int32_t maximumBlockSize = 512;
        bool hasSideChain = false;
        bool hasMIDI = true;
    };

    struct Control {
        int32_t number; ///< counts from 1
        std::string name;
        int32_t stepCount;
        bool isOutput;
        bool isMasterBypass;
        bool isRealValued; ///< else a switch or a list, whose entries are whole numbers
    };

    /// Throws Error. The bundle must outlive the instance.
    Instance(const Bundle& bundle, const Setup& setup);
    ~Instance();

    Instance(const Instance&) = delete;
    Instance& operator=(const Instance&) = delete;

    int32_t GetInputChannelCount() const { return m_inputChannels; }
    int32_t GetOutputChannelCount() const { return m_outputChannels; }

    /// Beyond the main output; `Render` needs a buffer for each of them too.
    int32_t GetAuxiliaryChannelCount() const { return m_auxiliaryChannels; }

    /// After the rate, `Reinitialize` must follow before the next block. Both throw Error.
    void SetSampleRate(int32_t sampleRate);
    void Reinitialize();
    int32_t GetLatency() const;

    /// From now on the sound goes into a file: the plug-in may take its time over a block, and must not go by the clock.
    void SetOffline();

    void Render(SRTASBlock& block);

    const std::vector<Control>& GetControls() const { return m_controls; }

    /// By name, without regard to case when there is no exact match. Throws Error.
    const Control& FindControl(std::string_view name) const;

    /// Any thread: the value that the control took last.
    int32_t GetValue(int32_t control) const { return m_values[control].load(std::memory_order_relaxed); }
    std::string GetText(int32_t control, int32_t value) const;

    /// "-60.0 dB to 0.0 dB", or every value of a control with few of them.
    std::string DescribeRange(const Control& control) const;

    /// A number in the control's own unit, or the text that it shows. Throws Error, which names what can be set.
    int32_t ParseValue(const Control& control, const std::string& text) const;

    /// Automation: the plug-in takes the value and sends nothing back.
    void ChangeControl(int32_t control, int32_t value);

    /// Gives every value that the plug-in set since the last call back to it, once, as every host does. Answers what came,
    /// in its order.
    std::vector<ControlEvent> EchoValues();

    /// Any thread.
    bool HasEvents() const { return !m_events.IsEmpty(); }

    /// All the plug-in's registered chunks, one after the other. Both throw Error; a refused state may have been read in part.
    std::vector<char> SaveState() const;
    void LoadState(const std::vector<char>& state);

    /// Whether the plug-in finds that its state is still this one.
    bool IsState(const std::vector<char>& state) const;

    int32_t Call(int32_t selector, void* record) const { return m_bundle.Call(selector, m_process, record); }

    /// The control services that every bundle is given.
    static SRTASHostServices GetServices();

private:
    std::vector<SRTASChunkAccess> SplitState(const std::vector<char>& state, std::vector<char>& copy) const;
    void PushEvent(const ControlEvent& event);

    const Bundle& m_bundle;
    void* m_process = nullptr;
    int32_t m_inputChannels = 0;
    int32_t m_outputChannels = 0;
    int32_t m_auxiliaryChannels = 0;
    std::vector<Control> m_controls;
    std::unique_ptr<std::atomic<int32_t>[]> m_values;
    std::atomic<int32_t> m_valueCount{0}; ///< 0 until the values above may be written
    EventQueue m_events;
    std::atomic<bool> m_lostEvents{false};
};

}
