#pragma once

#include "math/FunctionClass.h"
#include "math/FunctionHolder.h"

namespace Nexel::Math {

/// Stands in for a function that can be exchanged later, without touching the tree that the proxy is part of. Formulas
/// put one wherever they call a function by a name of the user's. It always holds a function.
template <class C, class I>
class TProxy : public TFunctionClass<C, I> {
public:
    TProxy(const I* function, bool owned) : m_function(function, owned) {}

    /// The function held until now is deleted when it was owned, unless it is the same. None restores the default.
    void SetFunction(const I* function, bool owned) { m_function.Set(function, owned); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

protected:
    TFunctionHolder<I> m_function;
};

/// By default the identity.
class CFunctionProxy : public TProxy<CFunctionProxy, IFunction> {
public:
    static constexpr const char* kTypeName = "CFunctionProxy";
    static constexpr const char* kTypeId = "{709DCE8B-8C2B-44c4-AF00-EF02D7F53121}";

    explicit CFunctionProxy(const IFunction* function = nullptr, bool owned = false) : TProxy(function, owned) {}

    double GetValue(double x) const override { return m_function->GetValue(x); }
};

/// By default the average.
class CBinaryFunctionProxy : public TProxy<CBinaryFunctionProxy, IBinaryFunction> {
public:
    static constexpr const char* kTypeName = "CBinaryFunctionProxy";
    static constexpr const char* kTypeId = "{3F409A8F-20F5-4531-80DA-99441215C125}";

    explicit CBinaryFunctionProxy(const IBinaryFunction* function = nullptr, bool owned = false) : TProxy(function, owned) {}

    double GetValue(double x, double y) const override { return m_function->GetValue(x, y); }
};

}
