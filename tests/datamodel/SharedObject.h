#pragma once

#include <atomic>
#include <utility>

#include "core/Capture.h"
#include "core/CriticalSection.h"
#include "core/Value.h"
#include "datamodel/ICaptureObjectFactory.h"

namespace Nexel::Tests {

/// A text, curve, surface or property that several threads use. Counts the copies that it hands out.
template <class T, class TInfo, class CInfo>
class TSharedObject
    : public Core::TCapture<
          DataModel::TICaptureObjectFactory<T, TInfo>,
          Core::TConstCapture<DataModel::TIConstCaptureObjectFactory<T, TInfo>, System::CMTEventProvider, std::atomic<bool>>> {
public:
    template <class... Initial>
    explicit TSharedObject(Initial&&... initial) : m_value(std::forward<Initial>(initial)...) {}

    Core::IEventProvider& GetValueChangedEvent() const override { return m_changed; }
    const TInfo& GetInfo() const override { return m_info; }
    typename Core::TValueCopy<T>::Type GetValue() const override {
        Core::CAutoLock hold(m_lock);
        ++m_copies;
        return m_value.Clone();
    }
    void SetValue(T value) override {
        {
            Core::CAutoLock hold(m_lock);
            m_value.Set(value);
        }
        m_changed.Notify();
    }

    /// Since the last call.
    int TakeCopies() { return m_copies.exchange(0); }

private:
    CInfo m_info;
    mutable System::CCriticalSection m_lock;
    Core::TValueStorage<T> m_value;
    mutable System::CMTEventProvider m_changed;
    mutable std::atomic<int> m_copies{0};
};

}
