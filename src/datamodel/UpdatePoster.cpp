#include "datamodel/UpdatePoster.h"

#include <atomic>
#include <new>

#include "core/IThreadInvoker.h"

namespace Nexel::DataModel {

/// What the invoker gets, again and again. The poster and every queued post hold a reference.
class CUpdatePoster::CPost final : public Core::ICommand {
public:
    explicit CPost(Core::ICommand& update) : m_update(&update) {}

    /// The invoker takes itself for the owner and deletes what it has run, or will not run any more. That is how a
    /// reference comes back.
    static void operator delete(CPost* post, std::destroying_delete_t) {
        post->m_due = false;
        post->Release();
    }

    void PostTo(System::IThreadInvoker& invoker) {
        if (m_due.exchange(true))
            return;
        ++m_references;
        invoker.InvokeAsync(this, true);
    }

    void Execute() override {
        // Falls first, so that news that the update comes too late for is posted again.
        m_due.exchange(false);
        if (m_update)
            m_update->Execute();
    }

    void Close() {
        m_update = nullptr;
        Release();
    }

private:
    void Release() {
        if (--m_references == 0)
            ::delete this;
    }

    /// Belongs to the thread on which it runs.
    Core::ICommand* m_update;
    std::atomic<int> m_references{1};
    std::atomic<bool> m_due{false};
};

CUpdatePoster::CUpdatePoster(Core::ICommand& update) : m_post(new CPost(update)) {}
CUpdatePoster::~CUpdatePoster() {
    m_post->Close();
}
void CUpdatePoster::PostTo(System::IThreadInvoker& invoker) {
    m_post->PostTo(invoker);
}

}
