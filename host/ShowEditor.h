#pragma once

#include <atomic>
#include <chrono>

#include "host/EditorWindow.h"
#include "host/Options.h"

namespace Host {

/// In which an editor has seen the last of what the plug-in did.
constexpr auto kEditorDelay = std::chrono::milliseconds(400);

/// Opens the plug-in's editor as the options say, while it plays silence, until the user closes it or `stop` becomes true. When only
/// its picture is wanted, it closes at once.
void ShowEditor(const Options& options, const std::atomic<bool>& stop);

/// Throws Error when the options want the editor seen, and nobody can see it.
void RequireScreen(const Options& options, const EditorWindow& editor);

/// Lets the editor follow the plug-in for that time, or until the user closes it.
void RunEditor(const Bundle& bundle, Instance& instance, EditorWindow& editor, std::chrono::milliseconds time,
               const std::atomic<bool>& stop);

}
