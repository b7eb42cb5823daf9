#pragma once

#include "core/Ownership.h"
#include "datamodel/CaptureObjectLink.h"
#include "datamodel/IReverse.h"

namespace Nexel::DataModel::Objects {

/// Links two parameters through a function. The target follows changes of its own range too.
/// Each setter writes the target at once, also while the link is disabled, unless the link is held.
class CCaptureParamLink : public TCaptureObjectLink<double, IConstParamInfo>, public virtual IReverse {
public:
    explicit CCaptureParamLink(IConstCaptureParam* source = nullptr, ICaptureParam* target = nullptr);
    ~CCaptureParamLink() override;

    /// From the source's value to the target's; the identity at first.
    void SetFunction(const Math::IFunction* function, bool owned);

    /// By its code (math/ResponseCurves.h).
    void SetResponseCurve(int code);

    /// Off at first: the function takes and gives plain values. On: it takes and gives positions from 0 to 1 in the
    /// two ranges.
    void SetNormalized(bool normalized);

    /// In this mode the target moves by as much as the mapped source value does. Switching it on moves nothing.
    void SetDiffMode(bool diff);
    bool IsDiffMode() const { return m_diffMode; }

    /// Mirrors the result within the target's range.
    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return m_reverse; }
    Core::IEventProvider& GetReverseChangeEvent() const override { return m_reverseChangeEvent; }

    void Update() override;

protected:
    void OnEnabled() override;
    void OnTargetDetaching() override;
    void OnTargetAttached() override;

private:
    double MapValue(double value) const;
    void OnTargetInfoChanged();
    void OnSettingChanged();

    Core::TOwnership<const Math::IFunction> m_function;
    bool m_reverse = false;
    bool m_normalized = false;
    bool m_diffMode = false;
    double m_lastSourceValue = 0.0;
    mutable Core::CEventProvider m_reverseChangeEvent;
    Core::TCommand<CCaptureParamLink> m_targetInfoListener;
};

}
