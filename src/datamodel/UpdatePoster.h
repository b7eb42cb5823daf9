#pragma once

#include "core/ICommand.h"

namespace Nexel::System {
class IThreadInvoker;
}

namespace Nexel::DataModel {

/// Lets one thread have a command run on another, as often as there is news and never after the poster's end.
/// While a run is due, further posts do nothing; they allocate nothing either.
class CUpdatePoster {
public:
    /// The command stays the caller's.
    explicit CUpdatePoster(Core::ICommand& update);
    /// Belongs to the thread on which the command runs. Posts that are still under way then do nothing.
    ~CUpdatePoster();
    CUpdatePoster(const CUpdatePoster&) = delete;
    CUpdatePoster& operator=(const CUpdatePoster&) = delete;

    /// Never waits. Whoever posts does so always to the same invoker.
    void PostTo(System::IThreadInvoker& invoker);

private:
    class CPost;

    CPost* m_post;
};

}
