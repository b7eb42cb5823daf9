#pragma once

#include <memory>

#include "core/IThreadInvoker.h"
#include "gui/Forward.h"
#include "platform/foundation/Object.h"

namespace Nexel::GUI {

/// Runs commands on a thread of the platform, from its run loop, also while a modal window or a menu is open there. For any thread.
/// Without a thread, commands are not run; those that are owned are deleted.
class COSXThreadInvoker : public System::IThreadInvoker {
public:
    explicit COSXThreadInvoker(NativeObject* thread = nullptr);
    ~COSXThreadInvoker() override;
    COSXThreadInvoker(const COSXThreadInvoker&) = delete;
    COSXThreadInvoker& operator=(const COSXThreadInvoker&) = delete;

    void SetThread(NativeObject* thread);
    NativeObject* GetThread() const;

    void Invoke(Core::ICommand* command, bool owned) override;
    void InvokeAsync(Core::ICommand* command, bool owned) override;
    bool IsInvokerThread() override;

    /// Forgets the commands that wait. When this returns, none of them runs any more, unless it is the caller.
    void DropPending();

private:
    class CCalls;

    void Post(Core::ICommand* command, bool owned, bool wait);

    /// Outlives the invoker when a command destroys it.
    std::shared_ptr<CCalls> m_calls;
};

}
