#pragma once

#include <atomic>

#include "core/EventProvider.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"

namespace Nexel::DataModel::Objects {

/// A parameter that one thread writes while others read it and come and go as listeners. Listeners run on the writing
/// thread, under the lock of their event: they must not wait for another thread.
///
/// Changes of the description, which belongs to the owner, never move the value.
class CMTCaptureParam
    : public Core::TCapture<ICaptureParam,
                            TConstCaptureObjectBase<IConstCaptureParam, CParamInfo, System::CMTEventProvider, std::atomic<bool>>> {
public:
    double GetValue() const override;

    /// Clamps as CCaptureParam does, and fires only when the value moved.
    void SetValue(double value) override;

private:
    std::atomic<double> m_value{0.0};
};

}
