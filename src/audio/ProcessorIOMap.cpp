#include "audio/ProcessorIOMap.h"

#include "audio/EmptyStream.h"
#include "audio/IProcessInfo.h"
#include "audio/StreamFunctions.h"
#include "core/SerializationTemplates.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Nexel::Audio::DSP {

namespace {

/// Reads the channels of one side from their nested object. Every size and index in it may be damaged.
class CChannelsReader : public Serialization::IDeSerialize {
public:
    CChannelsReader(std::vector<int>& channels, const char* itemName, bool& refused)
        : m_channels(channels), m_itemName(itemName), m_refused(refused) {}

    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        Serialization::CItemKeys keys(m_itemName);
        int count = 0;
        const bool hasCount = stream.ReadInt(keys.Count(), count);
        if (count > CProcessorIOMap::MaxChannels) {
            m_refused = true;
            return false;
        }
        if (hasCount)
            m_channels.resize(static_cast<std::size_t>(std::max(count, 0)));
        else if (!stream.IsIncremental())
            return false;

        bool ok = hasCount;
        int index = 0;
        for (int& channel : m_channels) {
            ok &= stream.ReadInt(keys.Item(index++), channel);
            if (channel < 0 || channel >= CProcessorIOMap::MaxChannels)
                channel = -1;
        }
        return ok;
    }

private:
    std::vector<int>& m_channels;
    const char* m_itemName;
    bool& m_refused;
};

}

void CProcessorIOMap::SSide::SetCount(int newCount) {
    if (newCount == count)
        return;
    const bool wasSet = count >= 0;
    count = newCount;
    channels.resize(static_cast<std::size_t>(std::max(newCount, 0)), -1);
    if (!wasSet)
        std::iota(channels.begin(), channels.end(), 0);
}

int CProcessorIOMap::SSide::GetChannel(int index) const {
    const bool exists = count >= 0 && index >= 0 && index < static_cast<int>(channels.size());
    return exists ? channels[static_cast<std::size_t>(index)] : -1;
}

void CProcessorIOMap::SSide::SetChannel(int index, int channel) {
    if (index >= 0 && index < static_cast<int>(channels.size()))
        channels[static_cast<std::size_t>(index)] = channel;
}

int CProcessorIOMap::SSide::FindOnChannel(int channel) const {
    if (channel < 0)
        return -1;
    int index = count - 1;
    while (index >= 0 && GetChannel(index) != channel)
        --index;
    return std::max(index, -1);
}

bool CProcessorIOMap::SSide::Serialize(Serialization::IWriteDataStream& stream, const char* mapKey, const char* itemName) const {
    return count < 0 || stream.WriteObject(mapKey, Serialization::TVectorSerializer(channels, itemName));
}

bool CProcessorIOMap::SSide::DeSerialize(Serialization::IReadDataStream& stream, const char* countKey, const char* mapKey,
                                         const char* itemName, bool& refused) {
    SSide read = *this;
    bool ok = stream.ReadInt(countKey, read.count);
    read.count = std::max(read.count, -1);
    bool sideRefused = read.count > MaxChannels;
    if (read.count < 0) {
        read.channels.clear();
    } else if (!sideRefused) {
        CChannelsReader reader(read.channels, itemName, sideRefused);
        ok &= stream.ReadObject(mapKey, reader);
    }
    if (sideRefused)
        refused = true;
    else
        *this = std::move(read);
    return ok && !sideRefused;
}

bool CProcessorIOMap::IsSet() const {
    return m_inputs.count != -1 || m_outputs.count != -1;
}

bool CProcessorIOMap::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("inputsCount", m_inputs.count);
    ok &= stream.WriteInt("outputsCount", m_outputs.count);
    ok &= m_inputs.Serialize(stream, "inputsMap", "in");
    ok &= m_outputs.Serialize(stream, "outputsMap", "out");
    return ok;
}

bool CProcessorIOMap::DeSerialize(Serialization::IReadDataStream& stream) {
    bool refused = false;
    bool ok = m_inputs.DeSerialize(stream, "inputsCount", "inputsMap", "in", refused);
    ok &= m_outputs.DeSerialize(stream, "outputsCount", "outputsMap", "out", refused);
    return ok || (stream.IsIncremental() && !refused);
}

/// What the processor gets in place of the host's inputs.
class CProcessorIOMap::CRoutedInputs : public IAudioStreams {
public:
    CRoutedInputs(const SSide& map, IAudioStreams& host, int count, int frameCount)
        : m_map(map), m_host(host), m_count(map.count < 0 ? count : map.count), m_silence(frameCount) {}

    int GetCount() const override { return m_count; }
    const IAudioStream& Get(int index) const override {
        const int channel = m_map.GetRoute(index);
        return channel >= 0 && channel < m_host.GetCount() ? std::as_const(m_host).Get(channel) : m_silence;
    }
    IAudioStream& Get(int index) override { return const_cast<IAudioStream&>(std::as_const(*this).Get(index)); }

    /// Whether an input other than `input` is fed by the channel.
    bool IsReadByAnother(int input, int channel) const {
        for (int other = 0; other < m_count; ++other)
            if (other != input && m_map.GetRoute(other) == channel)
                return true;
        return false;
    }

private:
    const SSide& m_map;
    IAudioStreams& m_host;
    int m_count;
    CEmptyStream m_silence;
};

/// What the processor gets in place of the host's outputs.
class CProcessorIOMap::CRoutedOutputs : public IAudioStreams {
public:
    CRoutedOutputs(const SSide& map, IAudioStreams& host, int count, int frameCount, const CRoutedInputs& inputs,
                   const IAudioStreams& hostInputs, IAudioStreams& inPlace)
        : m_map(map),
          m_host(host),
          m_count(map.count < 0 ? count : map.count),
          m_dropped(frameCount),
          m_inputs(inputs),
          m_hostInputs(hostInputs),
          m_inPlace(inPlace) {}

    int GetCount() const override { return m_count; }
    const IAudioStream& Get(int index) const override { return const_cast<CRoutedOutputs&>(*this).Get(index); }
    IAudioStream& Get(int index) override {
        const int channel = m_map.GetRoute(index);
        if (channel < 0 || channel >= m_host.GetCount())
            return m_dropped;
        const bool overwritesInput = channel < m_hostInputs.GetCount() && m_inputs.IsReadByAnother(index, channel) &&
                                     StreamsOverlap(m_hostInputs.Get(channel), m_host.Get(channel));
        return overwritesInput && channel < m_inPlace.GetCount() ? m_inPlace.Get(channel) : m_host.Get(channel);
    }

private:
    const SSide& m_map;
    IAudioStreams& m_host;
    int m_count;
    CEmptyStream m_dropped;
    const CRoutedInputs& m_inputs;
    const IAudioStreams& m_hostInputs;
    IAudioStreams& m_inPlace;
};

void CProcessorIOMap::Process(const IIOConfiguration& processor, IProcess& process, const CProcessContext& context,
                              Containers::IVector<IAudioStream>& inPlaceOutputs, int maxInputs, int maxOutputs) const {
    const int frameCount = context.frameCount;
    CEmptyStreams nothing(0, frameCount);
    IAudioStreams& hostInputs = context.inputs ? *context.inputs : nothing;
    IAudioStreams& hostOutputs = context.outputs ? *context.outputs : nothing;
    const auto getCount = [](int limit, int processorCount, int hostCount) {
        return std::min({limit < 0 ? processorCount : limit, processorCount, hostCount});
    };
    const int inputsCount = getCount(maxInputs, processor.GetInputs().GetCount(), hostInputs.GetCount());
    const int outputsCount = getCount(maxOutputs, processor.GetOutputs().GetCount(), hostOutputs.GetCount());

    CRoutedInputs inputs(m_inputs, hostInputs, inputsCount, frameCount);
    CRoutedOutputs outputs(m_outputs, hostOutputs, outputsCount, frameCount, inputs, hostInputs, inPlaceOutputs);
    CProcessContext routed = context;
    if (context.inputs)
        routed.inputs = &inputs;
    if (context.outputs)
        routed.outputs = &outputs;
    process.Execute(routed);

    for (int channel = 0; channel < hostOutputs.GetCount(); ++channel) {
        IAudioStream& output = hostOutputs.Get(channel);
        const int source = m_outputs.count < 0 ? channel : m_outputs.FindOnChannel(channel);
        if (source >= 0 && source < outputs.GetCount())
            CopyStream(outputs.Get(source), output, frameCount);
        else if (channel < hostInputs.GetCount())
            CopyStream(hostInputs.Get(channel), output, frameCount);
        else
            ClearStream(output);
    }
}

}
