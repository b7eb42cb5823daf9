#pragma once

#include "filters/dynamics/CompressionCurve.h"
#include "math/FunctionClass.h"

namespace Nexel::Audio::DSP::Functions {

/// The curve of a dynamics processor as a function object: from the level in dB to the level that comes out. Its owner
/// sets the stages directly.
///
/// Reading takes a missing value as the stage's default; only in an incremental stream it stays as it is.
template <class C>
class TdBCompFunction : public Math::TFunctionClass<C, Math::IFunction> {
public:
    SCompressionStage up;
    SCompressionStage down{1.0, -60.0};

    double GetValue(double x) const override { return x + CCompressionCurve(down, up).GetGain(x); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;
};

/// Without a limit to what a stage may change.
class CdBCompFunction : public TdBCompFunction<CdBCompFunction> {
public:
    static constexpr const char* kTypeName = "CdBCompFunction";
    static constexpr const char* kTypeId = "{786E41D7-56B5-436c-B1C9-50074C7ECB42}";
    static constexpr bool kHasRange = false;

    CdBCompFunction();
};

/// The one that the processors publish.
class CdBCompFunctionWithRange : public TdBCompFunction<CdBCompFunctionWithRange> {
public:
    static constexpr const char* kTypeName = "CdBCompFunctionWithRange";
    static constexpr const char* kTypeId = "{A5976441-0AD4-47DC-AE82-90C9D429D7E8}";
    static constexpr bool kHasRange = true;
};

}
