#include "datamodel/CaptureSurface.h"

#include "math/Function.h"

namespace Nexel::DataModel::Objects {

CConstCaptureSurface::CConstCaptureSurface(const Math::IBinaryFunction* surface, bool owned)
    : TConstCaptureHolder(surface ? surface : Math::TBinaryFunction<&Math::FunctionsLibrary::Average>::GetInstance().Clone(),
                          owned || !surface) {}

}
