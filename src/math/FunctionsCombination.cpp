#include "math/FunctionsCombination.h"

#include <string_view>

#include "core/ObjectFactory.h"
#include "core/TypeSerializer.h"
#include "math/Function.h"
#include "math/FunctionHolder.h"

namespace Nexel::Math {

template <class T>
TNFunctionsCombination<T>::TNFunctionsCombination(T* first, T* second, IBinaryFunction* combine, bool owned)
    : m_func1(first), m_func2(second), m_combineFunction(combine), m_arithmetic(GetArithmetic(*combine)), m_owned(owned) {}

template <class T>
auto TNFunctionsCombination<T>::GetArithmetic(const IBinaryFunction& function) -> EArithmetic {
    const std::string_view typeId = function.GetTypeId();
    if (typeId == TBinaryFunction<&FunctionsLibrary::Sum>::kTypeId)
        return EArithmetic::kSum;
    if (typeId == TBinaryFunction<&FunctionsLibrary::Difference>::kTypeId)
        return EArithmetic::kDifference;
    if (typeId == TBinaryFunction<&FunctionsLibrary::Product>::kTypeId)
        return EArithmetic::kProduct;
    if (typeId == TBinaryFunction<&FunctionsLibrary::Division>::kTypeId)
        return EArithmetic::kDivision;
    return EArithmetic::kNone;
}

template <class T>
TNFunctionsCombination<T>::~TNFunctionsCombination() {
    if (!m_owned)
        return;
    delete m_func1;
    delete m_func2;
    delete m_combineFunction;
}

template <class T>
bool TNFunctionsCombination<T>::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool hasFirst = stream.WriteObject("func1", Serialization::CTypeSerializer(m_func1));
    const bool hasSecond = stream.WriteObject("func2", Serialization::CTypeSerializer(m_func2));
    return stream.WriteObject("combineFunction", Serialization::CTypeSerializer(m_combineFunction)) && hasFirst && hasSecond;
}

namespace {

/// Reads a member, which its owner holds from then on. One that is missing from a full document becomes a default; one
/// stored as null stays.
template <class I, class CreateDefault>
bool ReadMember(Serialization::IReadDataStream& stream, const char* name, I*& member, CreateDefault createDefault) {
    I* function = member;
    Serialization::TRuntimeDeSerializer<I> reader(&function);
    const bool isRead = stream.ReadObject(name, reader);
    if (!isRead && !stream.IsIncremental())
        function = createDefault();
    if (function && function != member) {
        delete member;
        member = function;
    }
    return isRead;
}

}

template <class T>
bool TNFunctionsCombination<T>::DeSerialize(Serialization::IReadDataStream& stream) {
    if (!m_owned) {
        m_func1 = m_func1->Clone();
        m_func2 = m_func2->Clone();
        m_combineFunction = m_combineFunction->Clone();
        m_owned = true;
    }

    const auto createDefault = [this] { return CreateDefaultFunction(); };
    const auto createAverage = [] { return GetDefaultFunction<IBinaryFunction>().Clone(); };
    const bool hasFirst = ReadMember(stream, "func1", m_func1, createDefault);
    const bool hasSecond = ReadMember(stream, "func2", m_func2, createDefault);
    const bool hasCombine = ReadMember(stream, "combineFunction", m_combineFunction, createAverage);
    m_arithmetic = GetArithmetic(*m_combineFunction);
    return (hasFirst && hasSecond && hasCombine) || stream.IsIncremental();
}

template class TNFunctionsCombination<IFunction>;
template class TNFunctionsCombination<IBinaryFunction>;
template class TNFunctionsCombination<IConstant>;

CFunctionsCombination::CFunctionsCombination()
    : TNFunctionsCombination(&GetDefaultFunction<IFunction>(), &GetDefaultFunction<IFunction>(),
                             &GetDefaultFunction<IBinaryFunction>(), false) {}

CBinaryFunctionsCombination::CBinaryFunctionsCombination()
    : TNFunctionsCombination(&GetDefaultFunction<IBinaryFunction>(), &GetDefaultFunction<IBinaryFunction>(),
                             &GetDefaultFunction<IBinaryFunction>(), false) {}

CConstantsCombination::CConstantsCombination()
    : TNFunctionsCombination(&GetDefaultFunction<IConstant>(), &GetDefaultFunction<IConstant>(),
                             &GetDefaultFunction<IBinaryFunction>(), false) {}

IFunction* CFunctionsCombination::CreateDefaultFunction() const {
    return GetDefaultFunction<IFunction>().Clone();
}

IBinaryFunction* CBinaryFunctionsCombination::CreateDefaultFunction() const {
    return GetDefaultFunction<IBinaryFunction>().Clone();
}

IConstant* CConstantsCombination::CreateDefaultFunction() const {
    return GetDefaultFunction<IConstant>().Clone();
}

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CFunctionsCombination, IFunction>::Register() &
                                         Runtime::TStaticFactory<CBinaryFunctionsCombination, IBinaryFunction>::Register() &
                                         Runtime::TStaticFactory<CConstantsCombination, IConstant>::Register();

}

}
