#include "math/FunctionHolder.h"

#include "core/TypeSerializer.h"
#include "math/Constant.h"
#include "math/Function.h"

namespace Nexel::Math {

template <>
IFunction& GetDefaultFunction<IFunction>() {
    return TFunction<&FunctionsLibrary::Identity>::GetInstance();
}

template <>
IBinaryFunction& GetDefaultFunction<IBinaryFunction>() {
    return TBinaryFunction<&FunctionsLibrary::Average>::GetInstance();
}

template <>
IConstant& GetDefaultFunction<IConstant>() {
    static CConstant zero;
    return zero;
}

template <class I>
bool TFunctionHolder<I>::Write(Serialization::IWriteDataStream& stream, const char* name) const {
    return stream.WriteObject(name, Serialization::CTypeSerializer(m_holder.GetObject()));
}

template <class I>
bool TFunctionHolder<I>::Read(Serialization::IReadDataStream& stream, const char* name) {
    Serialization::TOwnershipWithCloneTypeDeSerializer<I> reader(m_holder);
    const bool isRead = stream.ReadObject(name, reader);
    if (!m_holder.GetObject() || (!isRead && !stream.IsIncremental()))
        Set(nullptr, false);
    return isRead;
}

template class TFunctionHolder<IFunction>;
template class TFunctionHolder<IBinaryFunction>;
template class TFunctionHolder<IConstant>;

}
