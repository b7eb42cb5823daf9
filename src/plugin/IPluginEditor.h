#pragma once

#include "core/Geometry.h"
#include "core/IEventProvider.h"

namespace Nexel::Audio::Plugin {

/// The window of an IAudioPlugin. Belongs to the host's main thread.
class IPluginEditor {
public:
    virtual Core::C2DSize GetSize() const = 0;
    virtual Core::IEventProvider& GetSizeChangeEvent() const = 0;
    /// Opens inside a native view; false when that fails.
    virtual bool Open(void* parentView) = 0;
    virtual void Close() = 0;
    /// For editors that can be resized; others stay as they are.
    virtual void SetSize(const Core::C2DSize& size) = 0;
    /// Comes every 50 ms while the editor is open.
    virtual void Idle() {}
    virtual ~IPluginEditor() = default;
};

}
