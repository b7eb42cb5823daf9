#include "gui/osx/ThreadInvoker.h"

#include <set>
#include <utility>

#include "core/CriticalSection.h"
#include "core/Ownership.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Thread.h"

namespace Nexel::GUI {

namespace {

constexpr const char* kCallVariable = "ObjCCallbackClass_callbackData";

}

/// The commands that an invoker has queued.
class COSXThreadInvoker::CCalls {
public:
    struct SCall {
        std::shared_ptr<CCalls> calls;
        Core::TOwnership<Core::ICommand> command;
    };

    void SetThread(Foundation::Ref<> thread) {
        const Core::CAutoLock lock(m_pendingLock);
        std::swap(m_thread, thread);
    }

    Foundation::Ref<> GetThread() {
        const Core::CAutoLock lock(m_pendingLock);
        return m_thread;
    }

    /// Answers the thread to run it on; without one it isn't added. In one step, so that nothing slips in behind a `Drop`.
    Foundation::Ref<> Add(SCall* call) {
        const Core::CAutoLock lock(m_pendingLock);
        if (m_thread)
            m_pending.insert(call);
        return m_thread;
    }

    void Run(SCall& call) {
        const Core::CAutoLock running(m_runLock);
        if (!Take(&call))
            return;
        if (Core::ICommand* command = call.command.GetObject())
            command->Execute();
        call.command.Set(nullptr, false);
    }

    void Drop() {
        const Core::CAutoLock running(m_runLock);
        Core::TOwnership<Core::ICommand> command;
        while (TakeAny(command))
            command.Set(nullptr, false);
    }

    /// The object that the thread's loop calls. It owns the call.
    static Foundation::Ref<> CreateCallback(SCall* call) {
        static Foundation::Class* const callbackClass = [] {
            Foundation::Class* created = OSX::AllocateClass("COSXThreadInvoker_ObjCCallback");
            created->AddMethod(
                "OnCallback"_sel, +[](NativeObject* self, Foundation::Selector) {
                    auto* call = static_cast<SCall*>(Foundation::GetVariable(self, kCallVariable));
                    call->calls->Run(*call);
                });
            created->AddMethod(
                "dealloc"_sel, +[](NativeObject* self, Foundation::Selector selector) {
                    // A thread that ends lets go of what it hasn't run.
                    const std::unique_ptr<SCall> call(static_cast<SCall*>(Foundation::GetVariable(self, kCallVariable)));
                    call->calls->Take(call.get());
                    Foundation::SendFrom(Foundation::Class::Find("NSObject"), self, selector);
                });
            OSX::AddPointerVariable(created, kCallVariable);
            OSX::RegisterClass(created);
            return created;
        }();
        Foundation::Ref<> callback = Foundation::Ref<>::Adopt(callbackClass->CreateInstance());
        Foundation::SetVariable(callback, kCallVariable, call);
        return callback;
    }

private:
    /// True when it was still waiting.
    bool Take(SCall* call) {
        const Core::CAutoLock lock(m_pendingLock);
        return m_pending.erase(call) != 0;
    }

    /// Moves the command out of a call that waits; false when none does.
    bool TakeAny(Core::TOwnership<Core::ICommand>& command) {
        const Core::CAutoLock lock(m_pendingLock);
        if (m_pending.empty())
            return false;
        command = std::move(m_pending.extract(m_pending.begin()).value()->command);
        return true;
    }

    System::CCriticalSection m_runLock; ///< held while a command runs; taken before the other one
    System::CCriticalSection m_pendingLock;
    std::set<SCall*> m_pending; ///< under m_pendingLock
    Foundation::Ref<> m_thread; ///< under m_pendingLock
};

COSXThreadInvoker::COSXThreadInvoker(NativeObject* thread) : m_calls(std::make_shared<CCalls>()) {
    SetThread(thread);
}

COSXThreadInvoker::~COSXThreadInvoker() {
    DropPending();
}

void COSXThreadInvoker::SetThread(NativeObject* thread) {
    m_calls->SetThread(Foundation::Cast<Foundation::Thread>(thread));
}

NativeObject* COSXThreadInvoker::GetThread() const {
    return m_calls->GetThread();
}

void COSXThreadInvoker::Invoke(Core::ICommand* command, bool owned) {
    Post(command, owned, true);
}

void COSXThreadInvoker::InvokeAsync(Core::ICommand* command, bool owned) {
    Post(command, owned, false);
}

bool COSXThreadInvoker::IsInvokerThread() {
    const NativeObject* thread = GetThread();
    return thread && thread == Foundation::Thread::GetCurrent();
}

void COSXThreadInvoker::DropPending() {
    m_calls->Drop();
}

void COSXThreadInvoker::Post(Core::ICommand* command, bool owned, bool wait) {
    auto* call = new CCalls::SCall{m_calls, {command, owned}};
    const Foundation::Ref<> callback = CCalls::CreateCallback(call);
    if (const Foundation::Ref<> thread = m_calls->Add(call))
        Foundation::PerformOnThread(callback, "OnCallback"_sel, thread, nullptr, wait);
}

}
