#pragma once

#include "audio/IMIDICCMessage.h"
#include "audio/IMIDICCSetting.h"
#include "core/Command.h"
#include "core/Enable.h"
#include "core/ICapture.h"

namespace Nexel::Audio::Plugin {

/// While it is enabled, every new message binds the parameter to its controller and channel. It goes on until
/// it is switched off or destroyed. Source and target stay the caller's and must outlive the learner; it runs
/// on the thread that fires the source's change event.
class CMIDILearner : public Core::CEnable {
public:
    /// `gesture`, when there is one, brackets each new binding: undo has it then, however learning ends. `onLearn` runs before one
    /// that differs from the last.
    CMIDILearner(const IConstMIDICCMessage& source, IMIDICCSetting& target, bool learning, Core::ICapture* gesture = nullptr,
                 Core::ICommand* onLearn = nullptr);
    CMIDILearner(const CMIDILearner&) = delete;
    CMIDILearner& operator=(const CMIDILearner&) = delete;
    ~CMIDILearner() override;

private:
    void OnMessage();

    const IConstMIDICCMessage& m_source;
    IMIDICCSetting& m_target;
    Core::ICapture* m_gesture;
    Core::ICommand* m_onLearn;
    Core::TCommand<CMIDILearner> m_listener;
};

}
