#pragma once

#include "datamodel/IProductInfo.h"

namespace Nexel::Audio::DSP {

class IConstFilterProductInfo : public virtual DataModel::Objects::IConstProductInfo {
public:
    /// One of EProductCode, or any other number.
    virtual int GetProductCode() const = 0;
};

/// What kind of plug-in a product is.
enum EProductCode : int {
    AnalysisProduct = 0,
    DynamicsProduct = 1,
    EffectProduct = 2,
    EqualiserProduct = 3,
    OtherEffectProduct = 4,
    ModulationProduct = 5,
    InstrumentProduct = 7,
    GeneratorProduct = 8,
    MIDIProcessorProduct = 9,
    UnspecifiedProduct = 10,
    OtherProduct = 11
};

}
