#pragma once

namespace Quartz {

/// Keeps the library that holds this function in the process for good. Libraries that register types with GLib must stay,
/// since GLib does: a plug-in that is unloaded and loaded again would otherwise call into the old ones.
void KeepLoaded(const void* function);

template <class Function>
void KeepLoaded(Function* function) {
    KeepLoaded(reinterpret_cast<const void*>(function));
}

}
