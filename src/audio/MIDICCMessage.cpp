#include "audio/MIDICCMessage.h"

namespace Nexel::Audio::Plugin {

int CMIDICCMessage::GetChannel() const {
    return m_channel;
}
int CMIDICCMessage::GetNumber() const {
    return m_number;
}
int CMIDICCMessage::GetValue() const {
    return m_value;
}
Core::IEventProvider& CMIDICCMessage::GetChangeEvent() const {
    return m_changeEvent;
}
Core::IEventProvider& CMIDICCMessage::GetUpdateEvent() const {
    return m_updateEvent;
}

void CMIDICCMessage::SetChannel(int channel) {
    SetField(m_channel, channel);
}
void CMIDICCMessage::SetNumber(int number) {
    SetField(m_number, number);
}
void CMIDICCMessage::SetValue(int value) {
    SetField(m_value, value);
}

void CMIDICCMessage::SetField(std::atomic<int>& field, int value) {
    if (field.exchange(value) != value)
        m_changeEvent.Notify();
    m_updateEvent.Notify();
}

void CMIDICCMessage::CopyFrom(const IConstMIDICCMessage& source, bool force) {
    const int value = source.GetValue();
    const int channel = source.GetChannel();
    const int number = source.GetNumber();
    if (force || value != m_value || channel != m_channel || number != m_number) {
        m_value = value;
        m_channel = channel;
        m_number = number;
        m_changeEvent.Notify();
    }
    m_updateEvent.Notify();
}

}
