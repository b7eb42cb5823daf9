#pragma once

#include <vector>

#include "host/Instance.h"

/// Sound that passes through an instance block by block.
class Track {
public:
    Track(Host::Instance& instance, int32_t maximumBlockSize)
        : m_instance(instance),
          m_inputs(instance.GetInputChannelCount() + 1, std::vector<float>(maximumBlockSize)),
          m_outputs(instance.GetOutputChannelCount() + instance.GetAuxiliaryChannelCount(), std::vector<float>(maximumBlockSize)) {}

    std::vector<float>& GetInput(int32_t channel) { return m_inputs[channel]; }
    std::vector<float>& GetSideChain() { return m_inputs.back(); }
    const std::vector<float>& GetOutput(int32_t channel) const { return m_outputs[channel]; }

    void Render(int32_t frames) {
        std::vector<float*> inputs, outputs;
        for (std::vector<float>& channel : m_inputs)
            inputs.push_back(channel.data());
        for (std::vector<float>& channel : m_outputs)
            outputs.push_back(channel.data());
        SRTASBlock block{};
        block.inputs = inputs.data();
        block.outputs = outputs.data();
        block.frames = frames;
        const SRTASMIDITiming timing{m_position, m_position};
        block.midiTiming = &timing;
        block.midiInput = midi.data();
        block.midiInputCount = static_cast<int32_t>(midi.size());
        m_instance.Render(block);
        m_position += frames;
        midi.clear();
    }

    /// For the next block.
    std::vector<SRTASMIDIPacket> midi;

private:
    Host::Instance& m_instance;
    std::vector<std::vector<float>> m_inputs;
    std::vector<std::vector<float>> m_outputs;
    int64_t m_position = 0;
};
