#include "editor/EditorFrame.h"

#include <utility>

#include "core/CallbackHelper.h"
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

void SEditorFrame::UpdateHistoryState() {
    // Otherwise the gesture that is going on has begun with that.
    Serialization::IHistoryManager* history = connections.GetHistoryManager();
    if (history && !history->IsRestoring() && !window.GetSkinUI().IsCaptured())
        history->UpdateState();
}

bool SEditorFrame::RecordHistoryState() {
    Serialization::IHistoryManager* history = connections.GetHistoryManager();
    if (!window.IsSystemObjectCreated() || !history || history->IsRestoring())
        return true;
    bool isStep = false;
    Core::CFunctionCommand onAdded([&isStep] { isStep = true; });
    const CoreUtilities::CCallbackHelper listener(history->GetStateAddedEvent(), &onAdded);
    history->AddState();
    return isStep;
}

void SEditorFrame::SaveDefaultSettings() {
    if (!connections.GetDefaultSettings()->Save())
        GUI::OS::ShowErrorMessage(GetView(), "Could not save global settings.", "Error");
}

}
