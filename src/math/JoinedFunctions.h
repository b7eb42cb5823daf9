#pragma once

#include "math/FunctionsAggregate.h"

namespace Nexel::Math {

/// Functions side by side along x. Junction i, which its owner keeps in ascending order, separates function i from the
/// next one and still belongs to function i.
///
/// Documents hold the functions only. Without junctions function 0 is the whole curve: after reading, call `SetCount`
/// and set them again.
class CJoinedFunctions : public TNFunctionsAggregate<IFunction> {
public:
    static constexpr const char* kTypeName = "CJoinedFunctions";
    static constexpr const char* kTypeId = "{FEC6B81A-965B-4a54-81E8-17EE06F6E35E}";

    explicit CJoinedFunctions(int count = 0, bool owned = false);

    /// New junctions are 0.
    void SetCount(int count) override;

    /// An index without a junction changes nothing, and reads as 0.
    void SetJunction(int index, double value);
    double GetJunction(int index) const;

    /// 0 where the function is missing.
    double GetValue(double x) const override;

    const char* GetTypeId() const override { return kTypeId; }
    CJoinedFunctions* Clone() const override { return new CJoinedFunctions(*this); }

private:
    Core::TDynamicVector<double> m_junctions;
};

}
