#pragma once

#include "platform/rtas/HostInterface.h"
#include "platform/rtas/ProcessGroup.h"

/// The bundle's side of the boundary: what the exported entry points do. Main thread only, but for `CallBundle` with kRTASRender.

/// Makes and initialises the bundle's group. After a failure nothing is left of it.
int32_t OpenBundle(const SRTASHostServices* services, CProcessGroup* (*createGroup)());

/// Deletes the group, and before it the processes that the host left behind.
int32_t CloseBundle();

/// Carries out one of ERTASSelector.
int32_t CallBundle(int32_t selector, void* process, void* record);

/// Hands a plug-in's request to the host; kRTASHostTooOld when it takes none.
extern "C" int32_t CDSPDoHostCommand(const SRTASHostCommand* command);

/// False when the host wants the main thread back from a menu or a dialog.
bool MayWaitForUser();

/// `runDue` is called on the main thread whenever the host has time: it runs timers and calls that are due, and returns.
/// The host's thread is not the plug-in's, so there is no other way to get at it. None ends it.
void SetMainLoop(void (*runDue)());
