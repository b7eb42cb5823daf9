#include "math/FunctionProxy.h"

#include "core/ObjectFactory.h"

namespace Nexel::Math {

template <class C, class I>
bool TProxy<C, I>::Serialize(Serialization::IWriteDataStream& stream) const {
    return m_function.Write(stream, "value");
}

template <class C, class I>
bool TProxy<C, I>::DeSerialize(Serialization::IReadDataStream& stream) {
    return m_function.Read(stream, "value") || stream.IsIncremental();
}

template class TProxy<CFunctionProxy, IFunction>;
template class TProxy<CBinaryFunctionProxy, IBinaryFunction>;

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CFunctionProxy, IFunction>::Register() &
                                         Runtime::TStaticFactory<CBinaryFunctionProxy, IBinaryFunction>::Register();

}

}
