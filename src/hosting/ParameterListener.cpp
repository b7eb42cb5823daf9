#include "hosting/ParameterListener.h"

#include "core/FunctionCommand.h"
#include "datamodel/IParamInfo.h"
#include "math/IParamPositionMapper.h"

namespace Nexel::Audio::PluginHost {

using DataModel::ICaptureParam;

CParameterListener::CParameterListener(ICaptureParam& param, System::IThreadInvoker* invoker) : m_param(&param), m_invoker(invoker) {
    param.GetBeginCaptureEvent().AddListener(m_onBegin);
    param.GetValueChangedEvent().AddListener(m_onValue);
    param.GetEndCaptureEvent().AddListener(m_onEnd);
}

void CParameterListener::StopListening() {
    if (!m_param)
        return;
    m_param->GetBeginCaptureEvent().RemoveListener(&m_onBegin);
    m_param->GetValueChangedEvent().RemoveListener(&m_onValue);
    m_param->GetEndCaptureEvent().RemoveListener(&m_onEnd);
    m_param = nullptr;
}

void CParameterListener::Post(CHandler handler) {
    if (!m_invoker) {
        (this->*handler)();
        return;
    }
    {
        const Core::CAutoLock hold(m_lock);
        m_waiting.push_back(handler);
    }
    m_invoker->InvokeAsync(new Core::CFunctionCommand([this, life = Core::CLifeWatch(m_life)] {
                               if (!life.IsOver())
                                   CatchUp();
                           }),
                           true);
}

void CParameterListener::CatchUp() {
    std::deque<CHandler> due;
    {
        const Core::CAutoLock hold(m_lock);
        due.swap(m_waiting);
    }
    const Core::CLifeWatch life(m_life);
    for (const CHandler handler : due)
        if (!life.IsOver() && m_param)
            (this->*handler)();
}

void CParameterListener::RelayValue() {
    if (!m_valuePosted.exchange(true))
        Post(&CParameterListener::TakeValue);
}

void CParameterListener::TakeValue() {
    m_valuePosted = false;
    OnValueChanged();
}

void CMappedParameter::OnBeginCapture() {
    m_inGesture = true;
    if (m_control)
        m_control->BeginCapture();
}

void CMappedParameter::OnValueChanged() {
    if (m_param && m_control && m_inGesture == m_control->IsCaptured())
        CopyPosition(*m_param, *m_control);
}

void CMappedParameter::OnEndCapture() {
    if (m_control)
        m_control->EndCapture();
    m_inGesture = false;
}

void CMappedParameter::Detach() {
    CParameterListener::Detach();
    if (m_control && m_control->IsCaptured())
        OnEndCapture();
    m_control = nullptr;
}

void CopyPosition(const ICaptureParam& from, ICaptureParam& to) {
    to.SetValue(to.GetInfo().GetPositionMapper().PositionToValue(from.GetInfo().GetPositionMapper().ValueToPosition(from.GetValue())));
}

}
