#include "platform/rtas/MIDINodes.h"

#include <algorithm>

void CMIDINodeList::BeginBlock(SRTASBlock& block, int32_t sampleRate) {
    m_block = &block;
    m_sampleRate = sampleRate;
    block.midiOutputCount = 0;
}

void CMIDINodeList::EndBlock() {
    m_block = nullptr;
}

int32_t CMIDINodeList::Register(const std::string& name) {
    if (name.empty() || std::find(m_names.begin(), m_names.end(), name) != m_names.end())
        return kRTASFailure;
    m_names.push_back(name);
    return kRTASSuccess;
}

void CMIDINodeList::Unregister(const std::string& name) {
    std::erase(m_names, name);
}

CEffectMIDIOtherBufferedNode::CEffectMIDIOtherBufferedNode(CMIDINodeList* nodes, int32_t bufferSize, int32_t, const char* name,
                                                           SRTASMIDIPacket* buffer)
    : m_nodes(nodes), m_bufferSize(bufferSize), m_name(name), m_buffer(buffer) {}

CEffectMIDIOtherBufferedNode::~CEffectMIDIOtherBufferedNode() {
    if (m_isRegistered)
        m_nodes->Unregister(m_name);
}

int32_t CEffectMIDIOtherBufferedNode::Register(uint32_t channelMask, int32_t) {
    if (!m_nodes)
        return kRTASFailure;
    const int32_t status = m_nodes->Register(m_name);
    m_isRegistered = status == kRTASSuccess;
    m_channelMask = m_isRegistered ? channelMask : 0;
    return status;
}

int32_t CEffectMIDIOtherBufferedNode::RequestPackets(int64_t position, int32_t frames) {
    m_count = 0;
    const SRTASBlock* block = m_isRegistered ? m_nodes->GetBlock() : nullptr;
    if (!block || !block->midiInput)
        return kRTASHostTooOld;

    for (int32_t i = 0; i < block->midiInputCount && m_count < m_bufferSize; ++i) {
        const SRTASMIDIPacket& packet = block->midiInput[i];
        const int64_t time = m_timeBase + packet.time - position;
        const bool hasChannel = packet.length > 0 && packet.data[0] >= 0x80 && packet.data[0] < 0xf0;
        const bool isWanted = !hasChannel || (m_channelMask >> (packet.data[0] & 15) & 1);
        if (time < 0 || time >= frames || !isWanted)
            continue;
        m_buffer[m_count] = packet;
        m_buffer[m_count++].time = static_cast<uint32_t>(time);
    }
    return kRTASSuccess;
}

CEffectMIDIRTASBufferedOutputNode::CEffectMIDIRTASBufferedOutputNode(CMIDINodeList* nodes, const char* name, int32_t bufferSize)
    : m_nodes(nodes), m_bufferSize(bufferSize), m_name(name) {}

CEffectMIDIRTASBufferedOutputNode::~CEffectMIDIRTASBufferedOutputNode() {
    if (m_isRegistered)
        m_nodes->Unregister(m_name);
}

int32_t CEffectMIDIRTASBufferedOutputNode::Register(uint32_t) {
    if (!m_nodes)
        return kRTASFailure;
    const int32_t status = m_nodes->Register(m_name);
    m_isRegistered = status == kRTASSuccess;
    return status;
}

int32_t CEffectMIDIRTASBufferedOutputNode::Send(const SRTASMIDIPacket& packet) {
    SRTASBlock* block = m_isRegistered ? m_nodes->GetBlock() : nullptr;
    if (!block || !block->midiOutput || block->midiOutputCount >= std::min(m_bufferSize, block->midiOutputCapacity))
        return kRTASHostTooOld;
    block->midiOutput[block->midiOutputCount++] = packet;
    return kRTASSuccess;
}
