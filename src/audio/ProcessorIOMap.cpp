#include "audio/ProcessorIOMap.h"

#include "audio/IProcessInfo.h"
#include "audio/StreamFunctions.h"
#include "core/SerializationTemplates.h"

#include <algorithm>
#include <numeric>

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

int GetCount(const IAudioStreams* streams) {
    return streams ? streams->GetCount() : 0;
}

int GetEffectiveCount(int limit, int processorCount, int hostCount) {
    return std::min({limit < 0 ? processorCount : limit, processorCount, hostCount});
}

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

bool CProcessorIOMap::SSide::Serialize(Serialization::IWriteDataStream& stream, const char* mapKey,
                                       const char* itemName) const {
    return count < 0 || stream.WriteObject(mapKey, Serialization::TVectorSerializer(channels, itemName));
}

bool CProcessorIOMap::SSide::DeSerialize(Serialization::IReadDataStream& stream, const char* countKey,
                                         const char* mapKey, const char* itemName, bool& refused) {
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

void CProcessorIOMap::SetInputsCount(int count) {
    m_inputs.SetCount(count);
    PrepareStreams();
}

void CProcessorIOMap::SetOutputsCount(int count) {
    m_outputs.SetCount(count);
    PrepareStreams();
}

void CProcessorIOMap::PrepareStreams() {
    m_inputMapper.GetMap().SetSize(m_inputs.count, true);
    m_outputMapper.GetMap().SetSize(m_outputs.count, true);
    m_droppedOutputs.SetSize(m_outputs.count, true);
}

bool CProcessorIOMap::operator==(const CProcessorIOMap& other) const {
    return m_inputs == other.m_inputs && m_outputs == other.m_outputs;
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
    PrepareStreams();
    return ok || (stream.IsIncremental() && !refused);
}

bool CProcessorIOMap::IsReadByAnother(int input, int channel) const {
    // Without a map every input has its own channel.
    if (m_inputs.count < 0)
        return channel != input;
    for (int other = 0; other < m_inputs.count; ++other)
        if (other != input && m_inputs.GetChannel(other) == channel)
            return true;
    return false;
}

void CProcessorIOMap::Process(const IIOConfiguration& processor, IProcess& process, const CProcessContext& context,
                              Containers::IVector<IAudioStream>& inPlaceOutputs, int maxInputs, int maxOutputs) {
    CEmptyStreams silence(1, context.frameCount);
    for (CEmptyStream& stream : m_droppedOutputs.GetStorage()) {
        stream.SetSilent(true);
        stream.SetLength(context.frameCount);
    }

    CProcessContext routed = context;
    const int hostInputs = GetCount(context.inputs);
    const int hostOutputs = GetCount(context.outputs);
    const int inputsCount = GetEffectiveCount(maxInputs, processor.GetInputs().GetCount(), hostInputs);
    const int outputsCount = GetEffectiveCount(maxOutputs, processor.GetOutputs().GetCount(), hostOutputs);
    Containers::TVectorAdapter<IAudioStream> limitedInputs;
    Containers::TVectorAdapter<IAudioStream> limitedOutputs;

    if (context.inputs && m_inputs.count < 0) {
        limitedInputs.Set(*context.inputs, 0, inputsCount);
        routed.inputs = &limitedInputs;
    } else if (context.inputs) {
        for (int i = 0; i < m_inputs.count; ++i) {
            const int channel = m_inputs.GetChannel(i);
            const bool connected = channel >= 0 && channel < hostInputs;
            m_inputMapper.GetMap()[i] = connected ? CStreamMapper::CDataMapItem{context.inputs, channel}
                                                  : CStreamMapper::CDataMapItem{&silence, 0};
        }
        routed.inputs = &m_inputMapper;
    }

    if (context.outputs && m_outputs.count < 0) {
        limitedOutputs.Set(*context.outputs, 0, outputsCount);
        routed.outputs = &limitedOutputs;
    } else if (context.outputs) {
        for (int i = 0; i < m_outputs.count; ++i) {
            const int channel = m_outputs.GetChannel(i);
            CStreamMapper::CDataMapItem& item = m_outputMapper.GetMap()[i];
            if (channel < 0 || channel >= hostOutputs)
                item = {&m_droppedOutputs, i};
            else if (channel < hostInputs && channel < inPlaceOutputs.GetCount() && IsReadByAnother(i, channel) &&
                     StreamsOverlap(context.inputs->Get(channel), context.outputs->Get(channel)))
                item = {&inPlaceOutputs, channel};
            else
                item = {context.outputs, channel};
        }
        routed.outputs = &m_outputMapper;
    }

    process.Execute(routed);

    const int written = m_outputs.count < 0 ? outputsCount : m_outputs.count;
    for (int channel = 0; channel < hostOutputs; ++channel) {
        IAudioStream& output = context.outputs->Get(channel);
        const int source = m_outputs.count < 0 ? channel : m_outputs.FindOnChannel(channel);
        if (source >= 0 && source < written) {
            if (source < m_outputMapper.GetCount())
                CopyStream(m_outputMapper.Get(source), output, context.frameCount);
        } else if (channel < hostInputs) {
            CopyStream(context.inputs->Get(channel), output, context.frameCount);
        } else {
            ClearStream(output);
        }
    }
}

}
