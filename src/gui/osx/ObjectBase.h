#pragma once

#include "core/Life.h"
#include "gui/INativeEvent.h"
#include "gui/osx/RuntimeClass.h"
#include "gui/osx/ThreadInvoker.h"
#include "gui/osx/TimerProvider.h"
#include "platform/foundation/Thread.h"

namespace Nexel::GUI {

/// What widgets and windows need to have the messages of their native object come to them: a class made at run time for it, and the
/// thread that it belongs to. `Root` is CWidgetRoot or CWindowRoot.
template <class Root>
class TObjectBase : public Root {
public:
    System::ITimerProvider* GetTimerProvider() override { return &m_timerProvider; }
    System::IThreadInvoker* GetThreadInvoker() override { return &m_threadInvoker; }
    void DefaultProc(INativeEvent& event) override {
        if (this->m_native)
            event.CallDefault(m_nativeBaseClass);
    }

protected:
    TObjectBase() { AppKit::LoadApplication(); }

    /// A new class, not registered yet. Derived classes add methods to it.
    virtual Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) = 0;
    /// The class for this role, made when it is first needed. Remembers the base class for what isn't handled here.
    Foundation::Class* GetOrCreateNativeClass(Foundation::Class* baseClass, const char* role) {
        m_nativeBaseClass = baseClass;
        Foundation::Class* found = OSX::FindClass(role, baseClass);
        if (!found) {
            found = CreateNativeClass(baseClass, role);
            OSX::RegisterClass(found);
        }
        return found;
    }

    /// From now on commands and timers of the object run on the calling thread.
    void BindToCurrentThread() {
        Foundation::Thread* thread = Foundation::Thread::GetCurrent();
        m_threadInvoker.SetThread(thread);
        m_timerProvider.SetRunLoop(&thread->GetLoop());
    }

    /// The native object is gone, or no longer this object's: commands that wait are forgotten, and timers pause.
    virtual void OnSystemObjectDestroyed(INativeEvent&) {
        m_threadInvoker.SetThread(nullptr);
        m_threadInvoker.DropPending();
        m_timerProvider.SetRunLoop(nullptr);
    }

    /// Tells listeners and derived classes that the native object goes. False when that has deleted this object.
    bool NotifyDestroy(INativeEvent& event) {
        const Core::CLifeWatch life(m_life);
        this->m_destroyEvent.Notify();
        if (!life.IsOver())
            OnSystemObjectDestroyed(event);
        return !life.IsOver();
    }

    Core::CLife m_life;
    /// Ends with the object too, but already when it lets go of its native object.
    Core::CLife m_linkLife;

    /// What the native object's class was derived from.
    Foundation::Class* m_nativeBaseClass = nullptr;

private:
    COSXTimerProvider m_timerProvider;
    COSXThreadInvoker m_threadInvoker;
};

}
