#include "math/FunctionsComposition.h"

#include "core/ObjectFactory.h"

namespace Nexel::Math {

double CFunctionsComposition::GetValue(double x) const {
    const int count = GetCount();
    for (int i = 0; i < count; ++i) {
        if (const IFunction* function = GetFunction(i))
            x = function->GetValue(x);
    }
    return x;
}

bool CBinaryFunctionComposition::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool hasFunction = m_function.Write(stream, "function");
    return m_binaryFunction.Write(stream, "binaryFunction") && hasFunction;
}

bool CBinaryFunctionComposition::DeSerialize(Serialization::IReadDataStream& stream) {
    const bool hasFunction = m_function.Read(stream, "function");
    return (m_binaryFunction.Read(stream, "binaryFunction") && hasFunction) || stream.IsIncremental();
}

bool CConstantComposition::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool hasFunction = m_function.Write(stream, "function");
    return m_constFunction.Write(stream, "constFunction") && hasFunction;
}

bool CConstantComposition::DeSerialize(Serialization::IReadDataStream& stream) {
    const bool hasFunction = m_function.Read(stream, "function");
    return m_constFunction.Read(stream, "constFunction") && hasFunction;
}

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CFunctionsComposition, IFunction>::Register() &
                                         Runtime::TStaticFactory<CBinaryFunctionComposition, IBinaryFunction>::Register() &
                                         Runtime::TStaticFactory<CConstantComposition, IConstant>::Register();

}

}
