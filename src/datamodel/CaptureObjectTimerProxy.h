#pragma once

#include <memory>
#include <type_traits>

#include "datamodel/ChangeCause.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ICaptureObjectFactory.h"
#include "datamodel/TimerProxyBase.h"

namespace Nexel::DataModel {

/// Shows a curve, surface, text or custom property that several threads use on the thread of a timer provider.
/// TimerProxyBase.h tells how it follows its source.
///
/// A change of the source costs the thread that makes it no more than a flag. The value is copied when somebody asks for
/// it, at most once for each change that the proxy has told of. While the source has no text the value is null.
template <class T, class TInfo>
class TConstCaptureObjectTimerProxy : public virtual TIConstCaptureObjectTimerProxy<TIConstCaptureObject<T, TInfo>>,
                                      public CTimerProxyBase {
public:
    using Source = TIConstCaptureObjectFactory<T, TInfo>;

    TConstCaptureObjectTimerProxy(Source& source, System::ITimerProvider& timerProvider)
        : CTimerProxyBase(source, timerProvider), m_source(source) {}

    T GetValue() const override {
        if (!m_copy)
            m_copy.reset(m_source.GetValue());
        if constexpr (std::is_pointer_v<T>)
            return m_copy.get();
        else
            return *m_copy;
    }

    /// The source's own.
    const TInfo& GetInfo() const override { return m_source.GetInfo(); }

protected:
    bool RefreshValue(bool pending) override {
        if (pending)
            m_copy.reset();
        return pending;
    }

private:
    using Copy = std::conditional_t<std::is_pointer_v<T>, const char[], std::remove_reference_t<T>>;

    Source& m_source;
    /// None until somebody asks for the value.
    mutable std::unique_ptr<Copy> m_copy;
};

/// Writes and gestures go straight to the source, on the calling thread, and fire the proxy's events at once. A write
/// fires even when the value stays the same.
template <class T, class TInfo>
class TCaptureObjectTimerProxy : public virtual TICaptureObjectTimerProxy<TIConstCaptureObject<T, TInfo>, TICaptureObject<T, TInfo>>,
                                 public TConstCaptureObjectTimerProxy<T, TInfo> {
public:
    using Source = TICaptureObjectFactory<T, TInfo>;

    TCaptureObjectTimerProxy(Source& source, System::ITimerProvider& timerProvider)
        : TConstCaptureObjectTimerProxy<T, TInfo>(source, timerProvider), m_source(source) {}

    void SetValue(T value) override {
        if (CChangeCause::IsCatchingUp())
            return;
        CChangeCause::BeginWrite();
        m_source.SetValue(value);
        // The value is read anew from here on, so it includes whatever raised the flag until now.
        this->m_valuePending = false;
        this->RefreshValue(true);
        this->NotifyValueChanged();
    }
    void BeginCapture() override { this->ForwardCapture(m_source, true); }
    void EndCapture() override { this->ForwardCapture(m_source, false); }

private:
    Source& m_source;
};

}
