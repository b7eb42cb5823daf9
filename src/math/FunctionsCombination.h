#pragma once

#include "math/FunctionClass.h"
#include "math/FunctionsLibrary.h"

namespace Nexel::Math {

/// Two functions of the same kind whose values a third one joins: combine(first, second).
///
/// Either it owns all three or none; none of them is ever null. Copies own clones, and after reading a document it owns
/// what it holds, so that a function of someone else is never changed in place.
template <class T>
class TNFunctionsCombination : public virtual T {
public:
    TNFunctionsCombination(T* first, T* second, IBinaryFunction* combine, bool owned);
    TNFunctionsCombination(const TNFunctionsCombination& other)
        : TNFunctionsCombination(other.m_func1->Clone(), other.m_func2->Clone(), other.m_combineFunction->Clone(), true) {}
    TNFunctionsCombination& operator=(const TNFunctionsCombination&) = delete;
    ~TNFunctionsCombination() override;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    /// A new function, owned by the caller, for one that is missing from a document.
    virtual T* CreateDefaultFunction() const = 0;

protected:
    double Combine(double first, double second) const {
        // Most formulas are mostly arithmetic, and take half the time when that needs no call.
        switch (m_arithmetic) {
        case EArithmetic::kSum: return FunctionsLibrary::Sum(first, second);
        case EArithmetic::kDifference: return FunctionsLibrary::Difference(first, second);
        case EArithmetic::kProduct: return FunctionsLibrary::Product(first, second);
        case EArithmetic::kDivision: return FunctionsLibrary::Division(first, second);
        default: return m_combineFunction->GetValue(first, second);
        }
    }

    T* m_func1;
    T* m_func2;

private:
    enum class EArithmetic { kNone, kSum, kDifference, kProduct, kDivision };

    static EArithmetic GetArithmetic(const IBinaryFunction& function);

    IBinaryFunction* m_combineFunction;
    EArithmetic m_arithmetic;
    bool m_owned;
};

class CFunctionsCombination : public TNFunctionsCombination<IFunction>, public TFunctionClass<CFunctionsCombination, IFunction> {
public:
    static constexpr const char* kTypeName = "CFunctionsCombination";
    static constexpr const char* kTypeId = "{FA439331-DF20-4e00-8922-1FEEE83F9B39}";

    CFunctionsCombination();
    using TNFunctionsCombination::TNFunctionsCombination;

    double GetValue(double x) const override {
        const double first = m_func1->GetValue(x);
        return Combine(first, m_func2->GetValue(x));
    }
    IFunction* CreateDefaultFunction() const override;
};

class CBinaryFunctionsCombination : public TNFunctionsCombination<IBinaryFunction>,
                                    public TFunctionClass<CBinaryFunctionsCombination, IBinaryFunction> {
public:
    static constexpr const char* kTypeName = "CBinaryFunctionsCombination";
    static constexpr const char* kTypeId = "{A8FBFEF4-0FFE-41a6-83AC-D8B94B84AABF}";

    CBinaryFunctionsCombination();
    using TNFunctionsCombination::TNFunctionsCombination;

    double GetValue(double x, double y) const override {
        const double first = m_func1->GetValue(x, y);
        return Combine(first, m_func2->GetValue(x, y));
    }
    IBinaryFunction* CreateDefaultFunction() const override;
};

class CConstantsCombination : public TNFunctionsCombination<IConstant>, public TFunctionClass<CConstantsCombination, IConstant> {
public:
    static constexpr const char* kTypeName = "CConstantsCombination";
    static constexpr const char* kTypeId = "{5145420A-1DCF-449e-8AC4-0006CF96D0F2}";

    CConstantsCombination();
    using TNFunctionsCombination::TNFunctionsCombination;

    double GetValue() const override {
        const double first = m_func1->GetValue();
        return Combine(first, m_func2->GetValue());
    }
    IConstant* CreateDefaultFunction() const override;
};

}
