#include "audio/MIDILearner.h"

namespace Nexel::Audio::Plugin {

CMIDILearner::CMIDILearner(const IConstMIDICCMessage& source, IMIDICCSetting& target, bool learning, Core::ICapture* gesture,
                           Core::ICommand* onLearn)
    : CEnable(learning),
      m_source(source),
      m_target(target),
      m_gesture(gesture),
      m_onLearn(onLearn),
      m_listener(this, &CMIDILearner::OnMessage) {
    m_source.GetChangeEvent().AddListener(m_listener);
}

CMIDILearner::~CMIDILearner() {
    m_source.GetChangeEvent().RemoveListener(&m_listener);
}

void CMIDILearner::OnMessage() {
    if (!IsEnabled())
        return;
    if (m_gesture)
        m_gesture->BeginCapture();
    const int number = m_source.GetNumber(), channel = m_source.GetChannel();
    if (m_onLearn && (number != m_target.GetNumber() || channel != m_target.GetChannel()))
        m_onLearn->Execute();
    m_target.SetNumber(number);
    m_target.SetChannel(channel);
    if (m_gesture)
        m_gesture->EndCapture();
}

}
