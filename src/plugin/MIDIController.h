#pragma once

#include "audio/MIDICCMessage.h"
#include "audio/MIDICCSetting.h"
#include "core/DynamicCollection.h"
#include "core/EventProvider.h"
#include "plugin/IMIDIController.h"

namespace Nexel::Audio::Plugin {

class CMIDIController : public virtual IMIDIController {
public:
    template <class Setting>
    using TSettings = CoreUtilities::TDynamicCollection<Setting, IMIDICCSetting>;

    CMIDIController(int inputCount, int outputCount) : m_inputSettings(inputCount), m_outputSettings(outputCount) {}

    TSettings<CInputMIDICCSetting>& GetInputSettings() override { return m_inputSettings; }
    const TSettings<CInputMIDICCSetting>& GetInputSettings() const override { return m_inputSettings; }
    TSettings<CMIDICCSetting>& GetOutputSettings() override { return m_outputSettings; }
    const TSettings<CMIDICCSetting>& GetOutputSettings() const override { return m_outputSettings; }
    CMIDICCMessage& GetLastCCMessage() override { return m_lastCCMessage; }
    Core::CEventProvider& GetEventProvider() override { return m_eventProvider; }

private:
    TSettings<CInputMIDICCSetting> m_inputSettings;
    TSettings<CMIDICCSetting> m_outputSettings;
    CMIDICCMessage m_lastCCMessage;
    Core::CEventProvider m_eventProvider;
};

}
