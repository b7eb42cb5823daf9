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

    void Add(SCall* call) {
        const Core::CAutoLock lock(m_pendingLock);
        m_pending.insert(call);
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
        while (SCall* call = TakeAny())
            call->command.Set(nullptr, false);
    }

    /// The object that the thread's loop calls. It owns the call.
    static Foundation::Ref<> CreateCallback(SCall* call) {
        static Foundation::Class* const callbackClass = [] {
            Foundation::Class* created = OSX::AllocateClass("COSXThreadInvoker_ObjCCallback");
            created->AddMethod("OnCallback"_sel, +[](NativeObject* self, Foundation::Selector) {
                auto* call = static_cast<SCall*>(Foundation::GetVariable(self, kCallVariable));
                call->calls->Run(*call);
            });
            created->AddMethod("dealloc"_sel, +[](NativeObject* self, Foundation::Selector selector) {
                delete static_cast<SCall*>(Foundation::GetVariable(self, kCallVariable));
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

    /// True when it was still waiting.
    bool Take(SCall* call) {
        const Core::CAutoLock lock(m_pendingLock);
        return m_pending.erase(call) != 0;
    }

private:
    SCall* TakeAny() {
        const Core::CAutoLock lock(m_pendingLock);
        return m_pending.empty() ? nullptr : m_pending.extract(m_pending.begin()).value();
    }

    System::CCriticalSection m_runLock; ///< held while a command runs; taken before the other one
    System::CCriticalSection m_pendingLock;
    std::set<SCall*> m_pending; ///< under m_pendingLock
};

COSXThreadInvoker::COSXThreadInvoker(NativeObject* thread) : m_calls(std::make_shared<CCalls>()) {
    SetThread(thread);
}

COSXThreadInvoker::~COSXThreadInvoker() {
    DropPending();
}

void COSXThreadInvoker::SetThread(NativeObject* thread) {
    m_thread = Foundation::Cast<Foundation::Thread>(thread);
}

void COSXThreadInvoker::Invoke(Core::ICommand* command, bool owned) {
    Post(command, owned, true);
}

void COSXThreadInvoker::InvokeAsync(Core::ICommand* command, bool owned) {
    Post(command, owned, false);
}

bool COSXThreadInvoker::IsInvokerThread() {
    return m_thread && m_thread == Foundation::Thread::GetCurrent();
}

void COSXThreadInvoker::DropPending() {
    m_calls->Drop();
}

void COSXThreadInvoker::Post(Core::ICommand* command, bool owned, bool wait) {
    const Foundation::Ref<> thread = m_thread;
    if (!thread) {
        if (owned)
            delete command;
        return;
    }
    const std::shared_ptr<CCalls> calls = m_calls;
    auto* call = new CCalls::SCall{calls, {command, owned}};
    const Foundation::Ref<> callback = CCalls::CreateCallback(call);
    calls->Add(call);
    if (!Foundation::PerformOnThread(callback, "OnCallback"_sel, thread, nullptr, wait))
        calls->Take(call);
}

}
