#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/rtas/Forward.h"
#include "platform/rtas/HostInterface.h"

/// A process's MIDI inputs and outputs, and the block that the host is having rendered right now.
class CMIDINodeList {
public:
    void BeginBlock(SRTASBlock& block, int32_t sampleRate);
    void EndBlock();

    /// Between the two calls above, on the audio thread; otherwise none.
    SRTASBlock* GetBlock() const { return m_block; }
    int32_t GetSampleRate() const { return m_sampleRate; }

    int32_t Register(const std::string& name);
    void Unregister(const std::string& name);

private:
    SRTASBlock* m_block = nullptr;
    int32_t m_sampleRate = 0;
    std::vector<std::string> m_names;
};

/// Receives the host's MIDI, block by block, in a buffer of the plug-in's.
/// The list must outlive the node.
class CEffectMIDIOtherBufferedNode {
public:
    /// `buffer` has room for `bufferSize` packets.
    CEffectMIDIOtherBufferedNode(CMIDINodeList* nodes, int32_t bufferSize, int32_t option, const char* name, SRTASMIDIPacket* buffer);
    ~CEffectMIDIOtherBufferedNode();

    CEffectMIDIOtherBufferedNode(const CEffectMIDIOtherBufferedNode&) = delete;
    CEffectMIDIOtherBufferedNode& operator=(const CEffectMIDIOtherBufferedNode&) = delete;

    /// Only messages of the masked channels arrive; those without a channel always do.
    int32_t Register(uint32_t channelMask, int32_t option);

    int64_t GetTimeBase() const { return m_timeBase; }
    void SetTimeBase(int64_t timeBase) { m_timeBase = timeBase; }

    /// Fills the buffer with the messages of the `frames` samples from `position` on; their times then count from there.
    int32_t RequestPackets(int64_t position, int32_t frames);
    const SRTASMIDIPacket* GetPackets() const { return m_buffer; }
    int32_t GetPacketCount() const { return m_count; }

private:
    CMIDINodeList* m_nodes;
    int32_t m_bufferSize;
    std::string m_name;
    SRTASMIDIPacket* m_buffer;
    uint32_t m_channelMask = 0;
    int64_t m_timeBase = 0;
    int32_t m_count = 0;
    bool m_isRegistered = false;
};

/// Sends MIDI to the host while a block is rendered. The list must outlive the node.
class CEffectMIDIRTASBufferedOutputNode {
public:
    CEffectMIDIRTASBufferedOutputNode(CMIDINodeList* nodes, const char* name, int32_t bufferSize);
    ~CEffectMIDIRTASBufferedOutputNode();

    CEffectMIDIRTASBufferedOutputNode(const CEffectMIDIRTASBufferedOutputNode&) = delete;
    CEffectMIDIRTASBufferedOutputNode& operator=(const CEffectMIDIRTASBufferedOutputNode&) = delete;

    int32_t Register(uint32_t channelMask);

    /// kRTASHostTooOld when the host takes no MIDI, or no more of it in this block.
    int32_t Send(const SRTASMIDIPacket& packet);

private:
    CMIDINodeList* m_nodes;
    int32_t m_bufferSize;
    std::string m_name;
    bool m_isRegistered = false;
};
