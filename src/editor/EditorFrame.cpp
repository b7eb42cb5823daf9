#include "editor/EditorFrame.h"

#include <utility>

#include "core/FunctionCommand.h"
#include "datamodel/IHistoryManager.h"
#include "gui/OS.h"
#include "plugin/IAudioPluginDefaultSettings.h"

namespace Nexel::Audio::Plugin {

void SEditorFrame::RunOnEditorThread(std::function<void()> work) {
    System::IThreadInvoker& invoker = *host.GetThreadInvoker();
    if (invoker.IsInvokerThread())
        work();
    else
        invoker.InvokeAsync(new Core::CFunctionCommand(std::move(work)), true);
}

void SEditorFrame::RecordHistoryState() {
    if (!window.IsSystemObjectCreated())
        return;
    // Later, when what the change has set off is over.
    const auto record = [this] {
        Serialization::IHistoryManager* history = connections.GetHistoryManager();
        if (history && !history->IsRestoring())
            history->AddState();
    };
    host.GetThreadInvoker()->InvokeAsync(new Core::CFunctionCommand(record), true);
}

void SEditorFrame::SaveDefaultSettings() {
    if (!connections.GetDefaultSettings()->Save())
        GUI::OS::ShowErrorMessage(GetView(), "Could not save global settings.", "Error");
}

}
