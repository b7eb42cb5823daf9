#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/SurfaceInfo.h"

namespace Nexel::DataModel::Objects {

class CConstCaptureSurface : public TConstCaptureHolder<IConstCaptureSurface, CSurfaceInfo, Math::IBinaryFunction> {
public:
    /// Without a surface it starts with the average of x and y.
    explicit CConstCaptureSurface(const Math::IBinaryFunction* surface = nullptr, bool owned = true);
};

class CCaptureSurface : public TCaptureHolder<ICaptureSurface, CConstCaptureSurface> {};

}
