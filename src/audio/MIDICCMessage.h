#pragma once

#include "audio/IMIDICCMessage.h"
#include "core/EventProvider.h"

#include <atomic>

namespace Nexel::Audio::Plugin {

/// Written on the audio thread, read on any other. Listeners may come and go on other threads and run on
/// the writing one, so they should do no more than raise a flag.
class CMIDICCMessage : public virtual IMIDICCMessage {
public:
    int GetChannel() const override;
    int GetNumber() const override;
    int GetValue() const override;
    Core::IEventProvider& GetChangeEvent() const override;
    Core::IEventProvider& GetUpdateEvent() const override;
    void SetChannel(int channel) override;
    void SetNumber(int number) override;
    void SetValue(int value) override;
    void CopyFrom(const IConstMIDICCMessage& source, bool force) override;

private:
    void SetField(std::atomic<int>& field, int value);

    std::atomic<int> m_channel{0};
    std::atomic<int> m_number{0};
    std::atomic<int> m_value{0};
    mutable System::CMTEventProvider m_changeEvent;
    mutable System::CMTEventProvider m_updateEvent;
};

}
