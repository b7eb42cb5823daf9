#include "datamodel/ConstantToCaptureParamAdapter.h"

#include "math/Constant.h"

namespace Nexel::DataModel::Objects {

CConstantToCaptureParamAdapter::CConstantToCaptureParamAdapter(const Math::IConstant* constant, bool owned)
    : m_constant(constant ? constant : new Math::CConstant(), owned || !constant) {}

double CConstantToCaptureParamAdapter::GetValue() const {
    return m_constant.GetObject()->GetValue();
}

}
