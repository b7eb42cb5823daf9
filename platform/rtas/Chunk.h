#pragma once

#include <cstddef>
#include <cstdint>

/// A plug-in's saved state as the host keeps it: this header, then the plug-in's own bytes up to `totalSize`.
/// The library writes everything of the header but `totalSize`, which the plug-in sets with its bytes.
struct SFicPlugInChunk {
    int32_t totalSize; ///< header included
    int32_t layout;
    uint32_t manufacturerCode;
    uint32_t groupCode;
    uint32_t typeCode;
    uint32_t code; ///< which of the plug-in's chunks this is
    char name[32]; ///< the name under which the chunk was registered, cut when longer
    char data[1];  ///< the first of the plug-in's bytes
};

constexpr int32_t kRTASChunkHeaderSize = 56;
static_assert(offsetof(SFicPlugInChunk, code) == 20 && offsetof(SFicPlugInChunk, data) == kRTASChunkHeaderSize);
