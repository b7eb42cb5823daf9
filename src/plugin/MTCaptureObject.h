#pragma once

#include <atomic>

#include "core/Capture.h"
#include "core/CriticalSection.h"
#include "core/ILock.h"
#include "datamodel/ICaptureObjectFactory.h"
#include "plugin/MTCaptureKinds.h"

namespace Nexel::Audio::Plugin {

/// What the thread-safe inputs and outputs have in common: the description, the gesture, the events and the lock, which
/// belongs to somebody else and may be missing. No event fires while the lock is held.
template <class T, class TInfo, class CInfo>
class TMTCaptureObjectBase
    : public Core::TCapture<
          DataModel::TICaptureObjectFactory<T, TInfo>,
          Core::TConstCapture<DataModel::TIConstCaptureObjectFactory<T, TInfo>, System::CMTEventProvider, std::atomic<bool>>>,
      public virtual Core::ILock {
public:
    Core::IEventProvider& GetValueChangedEvent() const override { return m_valueChangedEvent; }
    const TInfo& GetInfo() const override { return m_info; }

    void Lock() override {
        if (m_lock)
            m_lock->Lock();
    }
    void Unlock() override {
        if (m_lock)
            m_lock->Unlock();
    }

protected:
    using Kind = TMTCaptureKind<T>;

    void Init(const TInfo& info, Core::ILock* lock) {
        CopyInfo(m_info, info);
        m_lock = lock;
    }
    void NotifyValueChanged() const { m_valueChangedEvent.Notify(); }
    /// For reading too, which is const.
    Core::ILock& GetLock() const { return const_cast<TMTCaptureObjectBase&>(*this); }

    /// Somebody still has to be told of the value.
    std::atomic<bool> m_changed{true};

private:
    CInfo m_info;
    Core::ILock* m_lock = nullptr;
    mutable System::CMTEventProvider m_valueChangedEvent;
};

}
