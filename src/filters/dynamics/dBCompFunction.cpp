#include "filters/dynamics/dBCompFunction.h"

#include "core/IDataStream.h"
#include "core/ObjectFactory.h"

#include <limits>
#include <type_traits>

namespace Nexel::Audio::DSP::Functions {

namespace {

/// In the order in which documents hold them. A range that is missing counts as no limit.
template <class Function, class Visitor>
void ForEachField(Function& function, Visitor visit) {
    const auto visitStage = [&](auto& stage, const char* ratio, const char* threshold, const char* knee, const char* range,
                                double missingThreshold) {
        visit(ratio, stage.ratio, 1.0);
        visit(threshold, stage.threshold, missingThreshold);
        visit(knee, stage.knee, 0.0);
        if (range)
            visit(range, stage.range, 10000.0);
    };
    constexpr bool hasRange = std::remove_const_t<Function>::kHasRange;
    visitStage(function.up, "upRatio", "upThres", "upKnee", hasRange ? "upRange" : nullptr, 0.0);
    visitStage(function.down, "downRatio", "downThres", "downKnee", hasRange ? "downRange" : nullptr, -60.0);
}

}

template <class C>
bool TdBCompFunction<C>::Serialize(Serialization::IWriteDataStream& stream) const {
    bool written = true;
    ForEachField(static_cast<const C&>(*this),
                 [&](const char* name, double value, double) { written = stream.WriteDouble(name, value) && written; });
    return written;
}

template <class C>
bool TdBCompFunction<C>::DeSerialize(Serialization::IReadDataStream& stream) {
    bool complete = true;
    ForEachField(static_cast<C&>(*this), [&](const char* name, double& value, double whenMissing) {
        if (stream.ReadDouble(name, value))
            return;
        complete = false;
        if (!stream.IsIncremental())
            value = whenMissing;
    });
    return complete || stream.IsIncremental();
}

CdBCompFunction::CdBCompFunction() {
    up.range = down.range = std::numeric_limits<double>::infinity();
}

template class TdBCompFunction<CdBCompFunction>;
template class TdBCompFunction<CdBCompFunctionWithRange>;

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CdBCompFunction, Math::IFunction>::Register() &&
                                         Runtime::TStaticFactory<CdBCompFunctionWithRange, Math::IFunction>::Register();

}

}
