#pragma once

#include <pluginterfaces/gui/iplugview.h>

#include <memory>
#include <mutex>
#include <vector>

#include "hosting/vst3/VST3Object.h"

namespace Nexel::Audio::VST3Host {

/// Calls a plug-in when its timers are due and its file descriptors can be read; on this system it has no other event loop. It may
/// register on any thread, and is called on the main thread, also while that waits for another one.
class CVST3RunLoop : public Steinberg::Linux::IRunLoop {
public:
    /// `module`: where the handlers' code is. It is held while one of them runs.
    void Open(const std::weak_ptr<const void>& module);
    /// Lets go of what the plug-in has left registered, and takes nothing any more. Before the last release of one that was opened.
    void Close();

    tresult registerEventHandler(Steinberg::Linux::IEventHandler* handler, int descriptor) override;
    tresult unregisterEventHandler(Steinberg::Linux::IEventHandler* handler) override { return Remove(handler, EKind::Descriptor); }
    tresult registerTimer(Steinberg::Linux::ITimerHandler* handler, Steinberg::Linux::TimerInterval milliseconds) override;
    tresult unregisterTimer(Steinberg::Linux::ITimerHandler* handler) override { return Remove(handler, EKind::Timer); }

    /// All open ones, without the timers, which no other thread waits for.
    static void ServeDescriptors();

private:
    enum class EKind { Descriptor, Timer };
    struct SEntry {
        IPtr<Steinberg::FUnknown> handler;
        EKind kind;
        int descriptor = -1;
        /// In seconds.
        double interval = 0.0;
        double dueTime = 0.0;
    };

    static std::vector<IPtr<CVST3RunLoop>> GetOpenLoops();
    static void StartTimer();
    /// False when none is open.
    static bool ServeAll();
    static void Serve(SEntry& entry);
    void Serve(bool withTimers);
    tresult Add(SEntry entry);
    tresult Remove(Steinberg::FUnknown* handler, EKind kind);

    std::weak_ptr<const void> m_module;
    /// Guards what follows. Never held during a call into the plug-in.
    std::mutex m_lock;
    bool m_isOpen = false;
    std::vector<std::shared_ptr<SEntry>> m_entries;
};

}
