#pragma once

#include <atomic>

#include "datamodel/ICaptureObject.h"
#include "datamodel/TimerProxyBase.h"

namespace Nexel::DataModel::Objects {

/// Shows a parameter that changes on other threads on the thread of a timer provider. TimerProxyBase.h tells how it
/// follows its source. The description is the source's own.
class CConstCaptureParamTimerProxy : public virtual TIConstCaptureObjectTimerProxy<IConstCaptureParam>, public CTimerProxyBase {
public:
    CConstCaptureParamTimerProxy(IConstCaptureParam& source, System::ITimerProvider& timerProvider);

    double GetValue() const override;
    const IConstParamInfo& GetInfo() const override;

    /// Off at first: the proxy trusts the source's value-changed event and fires after it even when the value is back
    /// where it was. On: it reads the source at every tick and fires when the value differs.
    void SetPolling(bool polling);

    /// Shows an earlier value of the source, until the next update.
    void ShowEarlierValue(double value);

protected:
    bool RefreshValue(bool pending) override;

    /// Returns whether another value was shown.
    bool ShowValue(double value);

private:
    IConstCaptureParam& m_source;
    std::atomic<double> m_value;
    std::atomic<bool> m_polling{false};
};

/// Writes and gestures go straight to the source, on the calling thread, and fire the proxy's events at once.
class CCaptureParamTimerProxy : public virtual TICaptureObjectTimerProxy<IConstCaptureParam, ICaptureParam>,
                                public CConstCaptureParamTimerProxy {
public:
    CCaptureParamTimerProxy(ICaptureParam& source, System::ITimerProvider& timerProvider);

    /// Until the source changes again, the proxy shows the value as written, even when the source clamped it.
    void SetValue(double value) override;

    /// These reach the source even when the proxy's own state does not change.
    void BeginCapture() override;
    void EndCapture() override;

private:
    ICaptureParam& m_writableSource;
};

}
