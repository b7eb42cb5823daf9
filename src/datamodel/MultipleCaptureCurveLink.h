#pragma once

#include "datamodel/MultipleCaptureObjectLink.h"
#include "math/FunctionsAggregate.h"

namespace Nexel::DataModel::Objects {

/// Writes a combination of the source curves, at first their sum, into the targets.
class CMultipleCaptureCurveLink : public TMultipleCaptureObjectLink<const Math::IFunction&, IConstCurveInfo> {
public:
    using Combiner = Math::TNFunctionsAggregate<Math::IFunction>;

    CMultipleCaptureCurveLink();
    ~CMultipleCaptureCurveLink() override;

    /// Keeps a clone without the functions that it holds: one of math/FunctionsOperation.h.
    void SetCombiner(const Combiner& combiner);

protected:
    void Update(const IConstCaptureCurve* changed) override;

private:
    std::unique_ptr<Combiner> m_combiner;
};

}
