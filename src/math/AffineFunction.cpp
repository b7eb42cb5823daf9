#include "math/AffineFunction.h"

#include "core/ObjectFactory.h"

namespace Nexel::Math {

bool CAffineFunction::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool hasSlope = stream.WriteDouble("a", a);
    return stream.WriteDouble("b", b) && hasSlope;
}

bool CAffineFunction::DeSerialize(Serialization::IReadDataStream& stream) {
    const bool hasSlope = stream.ReadDouble("a", a);
    const bool hasOffset = stream.ReadDouble("b", b);
    if (stream.IsIncremental())
        return true;

    if (!hasSlope)
        a = 0.0;
    if (!hasOffset)
        b = 0.0;
    return hasSlope && hasOffset;
}

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CAffineFunction, IFunction>::Register();

}

}
