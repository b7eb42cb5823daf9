#include "math/JoinedFunctions.h"

#include <algorithm>

#include "core/ObjectFactory.h"

namespace Nexel::Math {

CJoinedFunctions::CJoinedFunctions(int count, bool owned) : TNFunctionsAggregate(count, owned), m_junctions(std::max(0, count - 1)) {}

void CJoinedFunctions::SetCount(int count) {
    TNFunctionsAggregate::SetCount(count);
    const int oldSize = m_junctions.GetSize();
    m_junctions.SetSize(std::max(0, count - 1), true);
    // Room that was left over still holds the old junctions.
    for (int i = oldSize; i < m_junctions.GetSize(); ++i)
        m_junctions[i] = 0.0;
}

void CJoinedFunctions::SetJunction(int index, double value) {
    if (index >= 0 && index < m_junctions.GetSize())
        m_junctions[index] = value;
}

double CJoinedFunctions::GetJunction(int index) const {
    return index >= 0 && index < m_junctions.GetSize() ? m_junctions[index] : 0.0;
}

double CJoinedFunctions::GetValue(double x) const {
    int index = 0;
    while (index < m_junctions.GetSize() && x > m_junctions[index])
        ++index;
    // A document can leave fewer functions than the junctions separate.
    index = std::min(index, GetCount() - 1);
    const IFunction* function = index >= 0 ? GetFunction(index) : nullptr;
    return function ? function->GetValue(x) : 0.0;
}

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CJoinedFunctions, IFunction>::Register();

}

}
