#pragma once

#include "audio/ProcessContext.h"
#include "core/ICommand.h"
#include "core/ISerializable.h"

#include <vector>

namespace Nexel::Audio::DSP {

/// Says which channel of a host feeds each input of a processor, and which channel each of its outputs writes; -1 for
/// none. A side that is not set leaves the choice to the processor. It is stored with hosted plug-ins.
///
/// Nothing here locks: who edits a map while sound runs through it works on a copy.
class CProcessorIOMap : public virtual Serialization::ISerializable {
public:
    static constexpr const char* kTypeName = "CProcessorIOMap";
    static constexpr const char* kTypeId = "{9CBE95AB-0FFA-4D53-BDC3-E36467C9CCC0}";

    /// No document may ask for more channels than this.
    static constexpr int MaxChannels = 1024;

    /// True when either side is set.
    bool IsSet() const;

    /// -1 when the side is not set.
    int GetInputsCount() const { return m_inputs.count; }
    int GetOutputsCount() const { return m_outputs.count; }
    /// A side that was not set starts with input i on channel i; inputs added later have no channel.
    void SetInputsCount(int count) { m_inputs.SetCount(count); }
    void SetOutputsCount(int count) { m_outputs.SetCount(count); }

    /// The channel of an input or output. Indexes outside read -1 and write nothing.
    int GetInputMap(int index) const { return m_inputs.GetChannel(index); }
    int GetOutputMap(int index) const { return m_outputs.GetChannel(index); }
    void SetInputMap(int index, int channel) { m_inputs.SetChannel(index, channel); }
    void SetOutputMap(int index, int channel) { m_outputs.SetChannel(index, channel); }

    /// The input or output on a channel, the last one if there are several, or -1.
    int GetInputForChannel(int channel) const { return m_inputs.FindOnChannel(channel); }
    int GetOutputForChannel(int channel) const { return m_outputs.FindOnChannel(channel); }

    bool operator==(const CProcessorIOMap& other) const { return m_inputs == other.m_inputs && m_outputs == other.m_outputs; }
    bool Differs(const CProcessorIOMap& other) const { return !(*this == other); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// A side that asks for more than `MaxChannels` is refused and stays as it was.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    using IProcess = Core::TIArgCommand<const CProcessContext&>;

    /// Runs one block through a processor with the given channels, which sees exactly its own inputs and outputs.
    /// Inputs without a channel are silent and outputs without one are dropped. Host channels that the processor
    /// doesn't write get their input, or silence. Never allocates.
    ///
    /// `inPlaceOutputs`: as many streams as the host has channels, as long as the block; they take an output whose
    /// buffer is at the same time an input that another one still has to read.
    /// `maxInputs`, `maxOutputs`: limits for a side that is not set; -1 for all the processor has.
    void Process(const IIOConfiguration& processor, IProcess& process, const CProcessContext& context,
                 Containers::IVector<IAudioStream>& inPlaceOutputs, int maxInputs = -1, int maxOutputs = -1) const;

private:
    struct SSide {
        int count = -1;
        /// A document may bring more or fewer channels than the count.
        std::vector<int> channels;

        void SetCount(int newCount);
        int GetChannel(int index) const;
        /// The same where a side that is not set has input or output i on channel i.
        int GetRoute(int index) const { return count < 0 ? index : GetChannel(index); }
        void SetChannel(int index, int channel);
        int FindOnChannel(int channel) const;
        bool operator==(const SSide&) const = default;

        bool Serialize(Serialization::IWriteDataStream& stream, const char* mapKey, const char* itemName) const;
        /// `refused`: set when the document asks for too much.
        bool DeSerialize(Serialization::IReadDataStream& stream, const char* countKey, const char* mapKey, const char* itemName,
                         bool& refused);
    };

    class CRoutedInputs;
    class CRoutedOutputs;

    SSide m_inputs;
    SSide m_outputs;
};

}
