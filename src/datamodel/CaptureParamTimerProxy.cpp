#include "datamodel/CaptureParamTimerProxy.h"

#include "datamodel/ChangeCause.h"

namespace Nexel::DataModel::Objects {

CConstCaptureParamTimerProxy::CConstCaptureParamTimerProxy(IConstCaptureParam& source, System::ITimerProvider& timerProvider)
    : CTimerProxyBase(source, timerProvider), m_source(source), m_value(source.GetValue()) {}

double CConstCaptureParamTimerProxy::GetValue() const {
    return m_value;
}
const IConstParamInfo& CConstCaptureParamTimerProxy::GetInfo() const {
    return m_source.GetInfo();
}
void CConstCaptureParamTimerProxy::SetPolling(bool polling) {
    m_polling = polling;
}

void CConstCaptureParamTimerProxy::ShowEarlierValue(double value) {
    ShowValue(value);
    m_valuePending = true;
}

bool CConstCaptureParamTimerProxy::RefreshValue(bool pending) {
    const bool polling = m_polling;
    if (!pending && !polling)
        return false;
    return ShowValue(m_source.GetValue()) || !polling;
}

bool CConstCaptureParamTimerProxy::ShowValue(double value) {
    const double shown = m_value.exchange(value);
    return value < shown || value > shown;
}

CCaptureParamTimerProxy::CCaptureParamTimerProxy(ICaptureParam& source, System::ITimerProvider& timerProvider)
    : CConstCaptureParamTimerProxy(source, timerProvider), m_writableSource(source) {}

void CCaptureParamTimerProxy::SetValue(double value) {
    if (CChangeCause::IsCatchingUp())
        return;
    CChangeCause::BeginWrite();
    // Falls before the write: what others change from now on is pending again, even when it comes in between.
    const bool pending = m_valuePending.exchange(false);
    const bool changed = ShowValue(value);

    const std::thread::id writer = m_writer.exchange(std::this_thread::get_id());
    m_writableSource.SetValue(value);
    m_writer = writer;

    if (pending || changed)
        NotifyValueChanged();
}

void CCaptureParamTimerProxy::BeginCapture() {
    ForwardCapture(m_writableSource, true);
}
void CCaptureParamTimerProxy::EndCapture() {
    ForwardCapture(m_writableSource, false);
}

}
