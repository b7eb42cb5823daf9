#pragma once

#include <memory>

#include "core/CharString.h"
#include "platform/vst/VSTPlugin.h"

namespace Nexel::Audio::VSTHost {

/// The way to an effect, shared by all that may outlive it: null once it is closed.
using CEffectLink = std::shared_ptr<AEffect*>;

inline std::intptr_t Ask(AEffect& effect, EEffectOpcode opcode, std::int32_t index = 0, std::intptr_t value = 0, void* ptr = nullptr,
                         float opt = 0.0f) {
    return effect.dispatcher(&effect, opcode, index, value, ptr, opt);
}

/// Plug-ins are to keep their texts shorter than this; not all of them do.
constexpr int kTextBufferSize = 1024;

inline Core::CCharString AskText(AEffect& effect, EEffectOpcode opcode, std::int32_t index = 0) {
    char text[kTextBufferSize] = {};
    Ask(effect, opcode, index, 0, text);
    text[kTextBufferSize - 1] = 0;
    return text;
}

inline bool CanDo(AEffect& effect, const char* ability) {
    return Ask(effect, effCanDo, 0, 0, const_cast<char*>(ability)) == 1;
}

}
