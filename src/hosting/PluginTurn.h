#pragma once

#include <functional>
#include <memory>
#include <string>

#include "plugin/Forward.h"

namespace Nexel::System {
class IThreadInvoker;
}

namespace Nexel::Audio::PluginHost {

/// The right to make plug-ins of other makers, of any format, and to close them. One thread at a time has it, and may take it again:
/// what the plug-ins of a module share often comes and goes with the first and the last of them, and bears no second thread.
///
/// The main thread goes on with its service while it waits for its turn (`core/MainThreadService.h`).
class CPluginTurn {
public:
    CPluginTurn();
    ~CPluginTurn();
    CPluginTurn(const CPluginTurn&) = delete;
    CPluginTurn& operator=(const CPluginTurn&) = delete;

    /// What `work()` answers on the main thread, for formats whose plug-ins begin and end there. That thread gets to it in its loop,
    /// or while it waits for another one. When it does neither, as in a host that waits for a block of a file, the work is done here.
    template <class Work>
    auto RunOnMainThread(Work work) {
        decltype(work()) answer{};
        DoOnMainThread([&] { answer = work(); });
        return answer;
    }
    /// For the others: on this thread, so that a slow plug-in doesn't hold up the editor. Only while an editor of the same module is
    /// open, many answer nobody but the main thread.
    template <class Work>
    auto RunHere(const std::string& module, Work work) {
        if (!BeginHere(module))
            return RunOnMainThread(work);
        auto answer = work();
        EndHere();
        return answer;
    }

    /// Around the time in which an editor of such a module is open. Main thread.
    static void BeginEditor(const std::string& module);
    static void EndEditor(const std::string& module);

    /// Closes a plug-in on the main thread: those with an editor may wait for that thread as they go. Never waits for a turn.
    static void Close(std::unique_ptr<Plugin::IAudioPlugin> plugin);

private:
    /// False when the module has an editor.
    static bool BeginHere(const std::string& module);
    static void EndHere();
    static void DoOnMainThread(const std::function<void()>& work);
};

/// Runs commands in the main thread's loop.
System::IThreadInvoker& GetMainThreadInvoker();

}
