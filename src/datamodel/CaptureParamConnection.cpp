#include "datamodel/CaptureParamConnection.h"

#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamTimerProxy.h"
#include "datamodel/IParamInfo.h"
#include "datamodel/StateValue.h"
#include "math/FunctionsLibrary.h"
#include "math/IFunction.h"
#include "math/ResponseCurves.h"

namespace Nexel::DataModel::Objects {

template <CCaptureParamConnection::ESide From>
CCaptureParamConnection::SSide CCaptureParamConnection::MakeSide(ICaptureParam* param) {
    return {param,
            {this, &CCaptureParamConnection::OnValueChanged<From>},
            {this, &CCaptureParamConnection::OnBeginCapture<From>},
            {this, &CCaptureParamConnection::OnEndCapture<From>}};
}

template <CCaptureParamConnection::ESide From>
void CCaptureParamConnection::OnValueChanged() {
    SyncParams(m_sides[From], m_sides[From].lastValue);
}

template <CCaptureParamConnection::ESide From>
void CCaptureParamConnection::OnBeginCapture() {
    ForwardCapture(m_sides[From], true);
}

template <CCaptureParamConnection::ESide From>
void CCaptureParamConnection::OnEndCapture() {
    ForwardCapture(m_sides[From], false);
}

CCaptureParamConnection::CCaptureParamConnection(ICaptureParam* second, ICaptureParam* first)
    : m_sides{MakeSide<kFirst>(first), MakeSide<kSecond>(second)} {
    SetResponseCurve(Math::kLinearCurve);
}

CCaptureParamConnection::~CCaptureParamConnection() {
    CCaptureParamConnection::SetEnabled(false);
}

void CCaptureParamConnection::SetFirstParam(ICaptureParam* param) {
    SetParam(m_sides[kFirst], param);
}
void CCaptureParamConnection::SetSecondParam(ICaptureParam* param) {
    SetParam(m_sides[kSecond], param);
}

void CCaptureParamConnection::SetParam(SSide& side, ICaptureParam* param) {
    const bool enabled = m_enabled;
    SetEnabled(false);
    side.param = param;
    SetEnabled(enabled);
}

void CCaptureParamConnection::Disconnect() {
    SetFirstParam(nullptr);
    SetSecondParam(nullptr);
}

void CCaptureParamConnection::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    m_enabled = enabled;
    if (m_sides[kFirst].param && m_sides[kSecond].param) {
        for (SSide& side : m_sides) {
            if (enabled && side.param->IsCaptured())
                ForwardCapture(side, true);
            Listen(side, enabled);
        }
        if (enabled) {
            for (SSide& side : m_sides)
                side.lastValue = side.param->GetValue();
            OnValueChanged<kFirst>();
        } else {
            for (SSide& side : m_sides)
                ForwardCapture(side, false);
        }
    }
    m_enableChangeEvent.Notify();
}

void CCaptureParamConnection::Pause(bool paused) {
    if (std::exchange(m_paused, paused) == paused || paused || !m_enabled)
        return;
    SetEnabled(false);
    SetEnabled(true);
}

void CCaptureParamConnection::Settle() {
    if (!m_enabled || m_paused || m_diffMode || !CChangeCause::IsCatchingUp())
        return;
    for (SSide& side : m_sides) {
        ICaptureParam* const other = GetOther(side).param;
        if (!other || !dynamic_cast<const CCaptureParamTimerProxy*>(side.param) || Fits(side))
            continue;
        CStateValue::Release(*other);
        SyncParams(side, side.lastValue);
    }
}

void CCaptureParamConnection::SetReverse(bool reverse) {
    if (std::exchange(m_reverse, reverse) == reverse)
        return;
    OnSettingChanged();
    m_reverseChangeEvent.Notify();
}

void CCaptureParamConnection::SetResponseCurve(int code) {
    Math::GetCurveFunctions(code, m_function, m_inverse);
    OnSettingChanged();
}

void CCaptureParamConnection::SetNormalized(bool normalized) {
    if (std::exchange(m_normalized, normalized) != normalized)
        OnSettingChanged();
}

void CCaptureParamConnection::SetDiffMode(bool diff) {
    if (std::exchange(m_diffMode, diff) != diff && !diff)
        OnSettingChanged();
}

void CCaptureParamConnection::OnSettingChanged() {
    if (m_enabled)
        OnValueChanged<kFirst>();
}

void CCaptureParamConnection::Listen(SSide& side, bool listen) {
    const auto set = [listen](Core::IEventProvider& event, Core::ICommand& listener) {
        if (listen)
            event.AddListener(listener);
        else
            event.RemoveListener(&listener);
    };
    set(side.param->GetValueChangedEvent(), side.valueListener);
    set(side.param->GetBeginCaptureEvent(), side.beginListener);
    set(side.param->GetEndCaptureEvent(), side.endListener);
}

void CCaptureParamConnection::ForwardCapture(SSide& from, bool capture) {
    // Only what was begun here is ended here: the other side may have a gesture of its own, or be where this one came from.
    ICaptureParam& other = *GetOther(from).param;
    if (capture && !other.IsCaptured()) {
        from.captureForwarded = true;
        other.BeginCapture();
    } else if (!capture && std::exchange(from.captureForwarded, false)) {
        other.EndCapture();
    }
}

void CCaptureParamConnection::SyncParams(SSide& from, double last) {
    if (m_paused)
        return;
    ++m_depth;
    ICaptureParam* const source = from.param;
    ICaptureParam* const target = GetOther(from).param;
    // Without the constraint only the outermost change acts, so that nothing echoes back. But what has been restored takes no other
    // value.
    const bool mayEcho = m_constraint || CChangeCause::IsCatchingUp();
    if (source && target && (m_depth < 2 || (mayEcho && !m_diffMode))) {
        const double mapped = MapValue(from, source->GetValue());
        if (m_diffMode) {
            target->SetValue(mapped + target->GetValue() - MapValue(from, last));
        } else if (!CChangeCause::IsCatchingUp() || !Fits(from)) {
            target->SetValue(mapped);
            if (mayEcho && m_depth < 2 && target->GetValue() != mapped)
                SyncParams(GetOther(from), 0.0);
        }
        for (SSide& side : m_sides) {
            if (side.param)
                side.lastValue = side.param->GetValue();
        }
    }
    --m_depth;
}

bool CCaptureParamConnection::Fits(const SSide& side) {
    const SSide& other = GetOther(side);
    return side.param->GetValue() == ClampToRange(MapValue(other, other.param->GetValue()), side.param->GetInfo());
}

double CCaptureParamConnection::MapValue(const SSide& from, double value) {
    using namespace Math::FunctionsLibrary;
    const IConstParamInfo& source = from.param->GetInfo();
    const IConstParamInfo& target = GetOther(from).param->GetInfo();
    const double min = m_normalized ? 0.0 : target.GetMin();
    const double max = m_normalized ? 1.0 : target.GetMax();
    const auto mirror = [&](double x) { return m_reverse ? max - x + min : x; };

    if (m_normalized)
        value = Normalize(value, source.GetMin(), source.GetMax());
    // On the way back everything is undone, so in the opposite order.
    value = &from == &m_sides[kFirst] ? mirror(m_function->GetValue(value)) : m_inverse->GetValue(mirror(value));
    return m_normalized ? Denormalize(value, target.GetMin(), target.GetMax()) : value;
}

}
