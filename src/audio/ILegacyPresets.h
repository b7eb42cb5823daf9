#pragma once

#include "audio/Forward.h"

namespace Nexel::Audio::DSP {

/// One preset of a processor's built-in table.
class ILegacyPreset {
public:
    /// One of ELegacyPresetKind; others change nothing.
    virtual int GetKind() const = 0;
    /// May be null.
    virtual const char* GetName() const = 0;
    virtual const char* GetComment() const = 0;
    /// One value for each input parameter of the processor, in its order.
    virtual const CParamsValues& GetValues() const = 0;
    virtual ~ILegacyPreset() = default;
};

enum ELegacyPresetKind : int {
    /// Sets every parameter to its value.
    StoredValuesPreset = 0,
    /// Sets the parameters whose value is not 0 to random values.
    RandomValuesPreset = 1
};

/// The presets that a processor brings along as plain lists of parameter values.
class ILegacyPresets {
public:
    virtual int GetCount() const = 0;
    /// How many are of the kind StoredValuesPreset.
    virtual int GetStandardPresetCount() const = 0;
    virtual const ILegacyPreset& GetPreset(int index) const = 0;
    virtual ~ILegacyPresets() = default;
};

}
