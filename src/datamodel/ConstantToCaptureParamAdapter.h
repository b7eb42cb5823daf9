#pragma once

#include "core/Ownership.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"
#include "math/IFunction.h"

namespace Nexel::DataModel::Objects {

/// Shows a constant as a read-only parameter, reading it at every call. It cannot know when the constant changes:
/// derived classes fire its events.
class CConstantToCaptureParamAdapter : public TConstCaptureObjectBase<IConstCaptureParam, CParamInfo> {
public:
    /// Without a constant, the value is 0.
    CConstantToCaptureParamAdapter(const Math::IConstant* constant, bool owned);

    double GetValue() const override;

private:
    Core::TOwnershipWithClone<const Math::IConstant> m_constant;
};

}
