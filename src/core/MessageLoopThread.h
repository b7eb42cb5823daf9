#pragma once

#include "core/MessageLoop.h"

namespace Nexel::System {

/// A message loop that runs from its creation to its destruction. The one of the whole process is reached through a
/// `Core::TSingletonInstance<CMessageLoopThread, CCriticalSection>`.
class CMessageLoopThread : public CMessageLoop {
public:
    CMessageLoopThread() { Start(); }
    ~CMessageLoopThread() override { Stop(); }
};

}
