#pragma once

#include "core/Command.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StateValue.h"

namespace Nexel::DataModel::Objects {

/// A parameter of one thread. Its value always lies within the range of its description, which is 0 to 0 until the
/// owner sets it, and moves when the range leaves it outside.
class CCaptureParam : public Core::TCapture<ICaptureParam, TConstCaptureObjectBase<IConstCaptureParam, CParamInfo>>,
                      public CStateValue {
public:
    CCaptureParam();
    ~CCaptureParam() override;
    CCaptureParam(const CCaptureParam&) = delete;
    CCaptureParam& operator=(const CCaptureParam&) = delete;

    double GetValue() const override;

    /// Clamps; what is no number becomes the maximum. The value-changed event fires only when the value moved.
    void SetValue(double value) override;

    /// Fires at every `SetValue`, after the value-changed event.
    Core::IEventProvider& GetValueSetEvent() const;

private:
    void OnInfoChanged();
    void ChangeValue(double value);

    Core::TCommand<CCaptureParam> m_infoListener;
    double m_value = 0.0;
    mutable Core::CEventProvider m_valueSetEvent;
};

/// Raises to the minimum first and lowers to the maximum then, so that an inverted range gives its maximum; so does NaN.
double ClampToRange(double value, const IConstParamInfo& info);

}
