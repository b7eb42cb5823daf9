#include "datamodel/CaptureCurve.h"

#include "math/Function.h"

namespace Nexel::DataModel::Objects {

CConstCaptureCurve::CConstCaptureCurve(const Math::IFunction* curve, bool owned)
    : TConstCaptureHolder(curve ? curve : Math::TFunction<&Math::FunctionsLibrary::Identity>::GetInstance().Clone(), owned || !curve) {
}

}
