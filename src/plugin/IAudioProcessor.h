#pragma once

#include "audio/ProcessContext.h"
#include "core/IVector.h"
#include "datamodel/ICaptureObject.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// The sounding side of an IAudioPlugin. `Process` belongs to the audio thread; `Initialize`, `Reinitialize`, `Reset` and
/// `Flush` come between blocks; the rest may come at any time.
class IAudioProcessor {
public:
    virtual const DSP::IProcessInfo& GetProcessInfo() const = 0;
    virtual const DSP::IIOConfiguration& GetCurrentIOConfiguration() const = 0;
    virtual int GetTailSize() const = 0;
    virtual int GetLatency() const = 0;

    virtual void Initialize(double sampleRate, const DSP::CAudioInitParams& params) = 0;
    /// The same again, with all values as they are.
    virtual void Reinitialize() = 0;
    virtual void Process(const DSP::CProcessContext& context) = 0;
    /// Forgets all sound.
    virtual void Reset() = 0;
    virtual void Flush() = 0;

    virtual void SetBypass(bool bypassed) = 0;
    virtual bool IsBypassed() const = 0;

    /// Inputs first, then outputs.
    virtual const Containers::IConstVector<DataModel::ICaptureParam>& GetConstParameters() const = 0;
    virtual Containers::IVector<DataModel::ICaptureParam>& GetParameters() = 0;
    /// Ignores an index that doesn't exist.
    virtual void SetParameterValue(int index, double value) = 0;

    virtual ~IAudioProcessor() = default;
};

}
