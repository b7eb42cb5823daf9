#include "audio/MIDILearner.h"

namespace Nexel::Audio::Plugin {

CMIDILearner::CMIDILearner(const IConstMIDICCMessage& source, IMIDICCSetting& target, bool learning, Core::ICapture* gesture)
    : CEnable(learning), m_source(source), m_target(target), m_gesture(gesture), m_listener(this, &CMIDILearner::OnMessage) {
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
    m_target.SetNumber(m_source.GetNumber());
    m_target.SetChannel(m_source.GetChannel());
    if (m_gesture)
        m_gesture->EndCapture();
}

}
