#pragma once

#include "core/Enable.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/IParamViewerConfig.h"

namespace Nexel::DataModel::Controls {

/// What a widget that shows a parameter reads. The gesture is the widget's own.
class IParamViewer : public virtual Core::IConstCapture, public virtual IParamViewerConfig {
public:
    virtual IConstCaptureParam& GetParam() const = 0;

    /// Where the value lies, within the window.
    virtual double GetPosition() const = 0;
    virtual Core::IEventProvider& GetPositionChangeEvent() const = 0;

    /// Tells whether anybody is editing the parameter.
    virtual const Core::IConstCapture& GetParamCaptureState() const = 0;
};

/// What a widget that edits a parameter uses. A drag is `BeginCapture`, any number of `SetPosition`, `EndCapture`;
/// the parameter sees the same gesture.
class IParamControl : public virtual IParamViewer, public virtual Core::ICapture, public virtual Core::IEnable {
public:
    static constexpr const char* kTypeName = "IParamControl";
    static constexpr const char* kTypeId = "{CFD9D9EA-536D-46e0-A7C0-5064F1699180}";

    ICaptureParam& GetParam() const override = 0;

    /// While the control is disabled, these two do nothing. The position is limited to the window.
    virtual void SetPosition(double position) = 0;
    virtual void SetToDefault() = 0;

    /// Divides each step between positions by the fine ratio. A continuous axis has no steps: there, widgets divide
    /// their movements themselves. Parameters that don't allow more positions don't get into fine mode.
    virtual void SetFineMode(bool fine) = 0;
    virtual bool IsFineMode() const = 0;
    /// At least 1.
    virtual void SetFineRatio(int ratio) = 0;
    virtual int GetFineRatio() const = 0;

    /// How many steps a large step has.
    virtual double GetLargeStepFactor() const = 0;
};

}
