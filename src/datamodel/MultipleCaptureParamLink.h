#pragma once

#include "core/Ownership.h"
#include "datamodel/IReverse.h"
#include "datamodel/MultipleCaptureObjectLink.h"
#include "datamodel/MuxFunctions.h"

namespace Nexel::DataModel::Objects {

/// Joins parameters: their values become one number, which goes through a function into every target but the one that
/// was moved. Starts with the largest value and the identity.
class CMultipleCaptureParamLink : public TMultipleCaptureObjectLink<double, IConstParamInfo>, public virtual IReverse {
public:
    CMultipleCaptureParamLink();

    void SetMuxFunction(MuxFunction function);
    /// Writes the targets also while the link is disabled.
    void SetFunction(const Math::IFunction* function, bool owned);
    /// By its code (math/ResponseCurves.h).
    void SetResponseCurve(int code);

    /// Joins positions from 0 to 1 in the sources' ranges, and writes a position in each target's range.
    void SetNormalized(bool normalized);

    /// Writes 1 minus the result.
    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return m_reverse; }
    Core::IEventProvider& GetReverseChangeEvent() const override { return m_reverseChangeEvent; }

    /// Only a source that moved to a value (with `SetNormalized`, a position) within the enabled bounds, which belong
    /// to the window, sets the targets. An update for another reason spares the targets that lie in the window.
    void SetTriggerMin(double min) { m_triggerMin = min; }
    void SetTriggerMax(double max) { m_triggerMax = max; }
    void EnableTriggerMin(bool enable) { m_triggerMinEnabled = enable; }
    void EnableTriggerMax(bool enable) { m_triggerMaxEnabled = enable; }

protected:
    void Update(const IConstCaptureParam* changed) override;

private:
    /// Or its position, when the link is normalized.
    double GetValue(const IConstCaptureParam& param) const;
    bool PassesTrigger(const IConstCaptureParam& param) const;
    double Evaluate() const;

    Core::TOwnership<const Math::IFunction> m_function;
    MuxFunction m_muxFunction = &MuxMax;
    bool m_reverse = false;
    bool m_normalized = false;
    double m_triggerMin = 0.0;
    double m_triggerMax = 0.0;
    bool m_triggerMinEnabled = false;
    bool m_triggerMaxEnabled = false;
    mutable Core::CEventProvider m_reverseChangeEvent;
};

}
