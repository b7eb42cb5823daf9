#pragma once

#include <functional>

#include "editor/GUISkinWindow.h"
#include "gui/CustomWidget.h"
#include "plugin/GUIConnections.h"

namespace Nexel::Audio::Plugin {

/// What all parts of an editor work in: its two widgets, and what it knows of its instance.
struct SEditorFrame {
    bool IsOpen() const { return host.IsSystemObjectCreated(); }
    GUI::NativeObject* GetView() const { return host.GetNativeHandle(); }
    /// Runs `work()` on the editor's thread: at once when the caller is there, else later, or never when the editor closes before.
    void RunOnEditorThread(std::function<void()> work);
    // Before and after what is a step for undo without being a gesture in the skin.
    void UpdateHistoryState();
    /// False when nothing has changed.
    bool RecordHistoryState();
    /// Tells the user when that fails.
    void SaveDefaultSettings();

    /// All of the editor lies in this one, which the host's view holds.
    GUI::CIsolationWidget host;
    AppEngine::CGUISkinWindow window;
    CGUIConnections connections;
};

}
