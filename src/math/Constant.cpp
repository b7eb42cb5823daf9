#include "math/Constant.h"

#include "core/ObjectFactory.h"

namespace Nexel::Math {

template <class C, class I>
bool TConstantValue<C, I>::Serialize(Serialization::IWriteDataStream& stream) const {
    return stream.WriteDouble("value", m_value);
}

template <class C, class I>
bool TConstantValue<C, I>::DeSerialize(Serialization::IReadDataStream& stream) {
    if (stream.ReadDouble("value", m_value))
        return true;
    if (!stream.IsIncremental())
        m_value = 0.0;
    return stream.IsIncremental();
}

template class TConstantValue<CConstant, IConstant>;
template class TConstantValue<CConstantFunction, IFunction>;
template class TConstantValue<CConstantBinaryFunction, IBinaryFunction>;

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CConstant, IConstant>::Register() &
                                         Runtime::TStaticFactory<CConstantFunction, IFunction>::Register() &
                                         Runtime::TStaticFactory<CConstantBinaryFunction, IBinaryFunction>::Register();

}

}
