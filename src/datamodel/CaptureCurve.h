#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/ICaptureObject.h"

namespace Nexel::DataModel::Objects {

class CConstCaptureCurve : public TConstCaptureHolder<IConstCaptureCurve, CCurveInfo, Math::IFunction> {
public:
    /// Without a curve it starts with an identity function of its own.
    explicit CConstCaptureCurve(const Math::IFunction* curve = nullptr, bool owned = true);
};

class CCaptureCurve : public TCaptureHolder<ICaptureCurve, CConstCaptureCurve> {};

}
