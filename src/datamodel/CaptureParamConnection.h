#pragma once

#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/Enable.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/IDisconnectAndPause.h"
#include "datamodel/IReverse.h"

namespace Nexel::DataModel::Objects {

/// Couples two parameters both ways: a change of one is mapped into the other, and a gesture on one is a gesture on
/// both. When it is switched on, resumed or set up, the second follows the first.
///
/// The parameters are not owned and must outlive the connection or its `Disconnect`. A new connection is disabled.
class CCaptureParamConnection : public virtual Core::IEnable, public virtual IReverse, public virtual IDisconnectAndPause {
public:
    explicit CCaptureParamConnection(ICaptureParam* second = nullptr, ICaptureParam* first = nullptr);
    ~CCaptureParamConnection() override;
    CCaptureParamConnection(const CCaptureParamConnection&) = delete;
    CCaptureParamConnection& operator=(const CCaptureParamConnection&) = delete;

    void SetFirstParam(ICaptureParam* param);
    void SetSecondParam(ICaptureParam* param);

    /// The function from the first to the second, by its code (math/ResponseCurves.h); the way back takes its inverse.
    void SetResponseCurve(int code);

    /// Maps positions from 0 to 1 in the two ranges instead of plain values.
    void SetNormalized(bool normalized);

    /// Moves the other parameter by the mapped change instead of setting it.
    void SetDiffMode(bool diff);
    bool IsDiffMode() const { return m_diffMode; }

    /// When one parameter does not take the mapped value as it is, the other one takes back what it did take.
    void SetConstraint(bool constraint) { m_constraint = constraint; }

    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChangeEvent; }
    void SetEnabled(bool enabled) override;

    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return m_reverse; }
    Core::IEventProvider& GetReverseChangeEvent() const override { return m_reverseChangeEvent; }

    /// A paused connection still passes gestures on.
    void Pause(bool paused) override;
    /// A control wins over what a restored state holds for the skin.
    void Settle() override;
    void Disconnect() override;

private:
    enum ESide { kFirst, kSecond };

    struct SSide {
        SSide(ICaptureParam* param, const Core::TCommand<CCaptureParamConnection>& value,
              const Core::TCommand<CCaptureParamConnection>& begin, const Core::TCommand<CCaptureParamConnection>& end)
            : param(param), valueListener(value), beginListener(begin), endListener(end) {}

        ICaptureParam* param;
        /// At the last synchronisation.
        double lastValue = 0.0;
        /// This side's gesture was begun on the other one.
        bool captureForwarded = false;
        Core::TCommand<CCaptureParamConnection> valueListener;
        Core::TCommand<CCaptureParamConnection> beginListener;
        Core::TCommand<CCaptureParamConnection> endListener;
    };

    template <ESide From>
    SSide MakeSide(ICaptureParam* param);
    template <ESide From>
    void OnValueChanged();
    template <ESide From>
    void OnBeginCapture();
    template <ESide From>
    void OnEndCapture();

    SSide& GetOther(const SSide& side) { return m_sides[&side == &m_sides[kFirst] ? kSecond : kFirst]; }
    void SetParam(SSide& side, ICaptureParam* param);
    void Listen(SSide& side, bool listen);
    void ForwardCapture(SSide& from, bool capture);
    void OnSettingChanged();
    void SyncParams(SSide& from, double last);
    /// Whether a side has the value that the other one gives it. Then a restored state has nothing to bring up to date here.
    bool Fits(const SSide& side);
    double MapValue(const SSide& from, double value);

    SSide m_sides[2];
    const Math::IFunction* m_function = nullptr;
    const Math::IFunction* m_inverse = nullptr;
    bool m_enabled = false;
    bool m_reverse = false;
    bool m_normalized = false;
    bool m_constraint = false;
    bool m_diffMode = false;
    bool m_paused = false;
    int m_depth = 0;
    mutable Core::CEventProvider m_enableChangeEvent;
    mutable Core::CEventProvider m_reverseChangeEvent;
};

}
