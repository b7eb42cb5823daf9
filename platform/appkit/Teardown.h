#pragma once

#include <functional>

namespace AppKit {

/// Puts off the end of things for as long as their code may be on the stack.
///
/// Menus, messages and dialogs keep the event loop going, so anything can be asked to go while a handler of its own waits for the
/// user beneath. Whoever takes it down through `Request` needn't know of that handler, and the handler needn't look afterwards
/// whether all is still there.
class Teardown {
public:
    /// While one exists, requests wait. Every pass of the event loop and every wait for the user has one. Main thread.
    class Hold {
    public:
        Hold();
        ~Hold();
        Hold(const Hold&) = delete;
        Hold& operator=(const Hold&) = delete;
    };
    /// Whether the main thread is in the loop, or in such a wait. Any thread.
    static bool IsHeld();

    /// Runs `work()` on the main thread: at once or, when that is held or the caller is another thread, before the next pass of the
    /// outermost loop, in the order of the requests. Never waits.
    static void Request(std::function<void()> work);
    /// Runs what waits, unless that is still held. Tells whether there was anything. Main thread; also the last that a bundle does,
    /// since no pass may follow.
    static bool RunPending();
};

}
