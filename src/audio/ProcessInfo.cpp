#include "audio/ProcessInfo.h"

#include <algorithm>

namespace Nexel::Audio::DSP {

namespace {

template <class Collection, class Item>
void CopyItems(Collection& collection, const Item* items) {
    if (items)
        for (int i = 0; i < collection.GetCount(); ++i)
            collection.GetItem(i).Copy(items[i]);
}

/// Lets each bus start where the one before it ends. Returns the number of channels of all of them.
int RenumberBuses(CIOConfiguration::CBuses& buses) {
    int channel = 0;
    for (CBusInfo& bus : buses.GetStorage()) {
        bus.SetChannels(channel, bus.GetChannelsCount());
        channel += bus.GetChannelsCount();
    }
    return channel;
}

int CopyBuses(CIOConfiguration::CBuses& buses, const CBusInfo* source) {
    CopyItems(buses, source);
    return source ? RenumberBuses(buses) : 0;
}

void AddDefaultBus(CIOConfiguration::CBuses& buses, int channelsCount, const char* name) {
    if (buses.GetCount() > 0 || channelsCount == 0)
        return;
    buses.SetSize(1);
    buses.GetItem(0) = CBusInfo(name, channelsCount);
}

/// Whether two lists of descriptions have equal names and comments.
template <class Infos, class OtherInfos>
bool HaveEqualTexts(const Infos& infos, const OtherInfos& others) {
    for (int i = 0; i < infos.GetCount(); ++i)
        if (!(infos.GetItem(i) == others.Get(i)))
            return false;
    return true;
}

bool HaveEqualBuses(const CIOConfiguration::CBuses& buses, const Containers::IVector<IBusInfo>& others) {
    for (int i = 0; i < buses.GetCount(); ++i)
        if (buses.GetItem(i).GetFirstChannel() != others.Get(i).GetFirstChannel() ||
            buses.GetItem(i).GetChannelsCount() != others.Get(i).GetChannelsCount())
            return false;
    return HaveEqualTexts(buses, others);
}

}

void CBusInfo::Copy(const IBusInfo& other) {
    CObjectInfo::Copy(other);
    SetChannels(other.GetFirstChannel(), other.GetChannelsCount());
}

void CBusInfo::SetChannels(int firstChannel, int channelsCount) {
    m_firstChannel = firstChannel;
    m_channelsCount = channelsCount;
}

CIOConfiguration::CIOConfiguration(int inputsCount, int outputsCount, const char* name, const CInputInfo* inputs,
                                   const COutputInfo* outputs, int inputBusesCount, int outputBusesCount, const CBusInfo* inputBuses,
                                   const CBusInfo* outputBuses)
    : CObjectInfo(name, nullptr),
      m_inputs(inputsCount),
      m_outputs(outputsCount),
      m_inputBuses(inputBusesCount),
      m_outputBuses(outputBusesCount) {
    CopyItems(m_inputs, inputs);
    CopyItems(m_outputs, outputs);
    CopyBuses(m_inputBuses, inputBuses);
    CopyBuses(m_outputBuses, outputBuses);
    AddDefaultBus(m_inputBuses, m_inputs.GetCount(), "Input");
    AddDefaultBus(m_outputBuses, m_outputs.GetCount(), "Output");
}

CIOConfiguration::CIOConfiguration(int inputBusesCount, int outputBusesCount, const CBusInfo* inputBuses, const CBusInfo* outputBuses,
                                   const char* name)
    : CObjectInfo(name, nullptr), m_inputBuses(inputBusesCount), m_outputBuses(outputBusesCount) {
    m_inputs.SetSize(CopyBuses(m_inputBuses, inputBuses));
    m_outputs.SetSize(CopyBuses(m_outputBuses, outputBuses));
}

CIOConfiguration::CIOConfiguration(const IIOConfiguration& other)
    : CObjectInfo(other.GetName(), other.GetComment()),
      m_inputs(other.GetInputs()),
      m_outputs(other.GetOutputs()),
      m_inputBuses(other.GetInputBuses()),
      m_outputBuses(other.GetOutputBuses()) {}

void CIOConfiguration::Copy(const IIOConfiguration& other) {
    m_inputs = CInputs(other.GetInputs());
    m_outputs = COutputs(other.GetOutputs());
    m_inputBuses = CBuses(other.GetInputBuses());
    m_outputBuses = CBuses(other.GetOutputBuses());
    CObjectInfo::Copy(other);
}

bool CIOConfiguration::IsEqual(const IIOConfiguration& other) const {
    return m_inputs.GetCount() == other.GetInputs().GetCount() && m_outputs.GetCount() == other.GetOutputs().GetCount() &&
           m_inputBuses.GetCount() == other.GetInputBuses().GetCount() &&
           m_outputBuses.GetCount() == other.GetOutputBuses().GetCount() && *this == other &&
           HaveEqualBuses(m_inputBuses, other.GetInputBuses()) && HaveEqualBuses(m_outputBuses, other.GetOutputBuses()) &&
           HaveEqualTexts(m_inputs, other.GetInputs()) && HaveEqualTexts(m_outputs, other.GetOutputs());
}

CProcessInfo::CProcessInfo() = default;

CProcessInfo::CProcessInfo(int inputsCount, int outputsCount, const CInputInfo* inputs, const COutputInfo* outputs,
                           int inputBusesCount, int outputBusesCount, const CBusInfo* inputBuses, const CBusInfo* outputBuses)
    : CIOConfiguration(inputsCount, outputsCount, "Main", inputs, outputs, inputBusesCount, outputBusesCount, inputBuses,
                       outputBuses) {}

CProcessInfo::CProcessInfo(const IIOConfiguration& own, int configurationsCount, const CIOConfiguration* configurations,
                           int defaultIndex)
    : CIOConfiguration(own), m_configurations(configurationsCount), m_defaultIndex(defaultIndex) {
    for (int i = 0; i < m_configurations.GetCount(); ++i)
        m_configurations.GetItem(i) = configurations[i];
}

CProcessInfo::CProcessInfo(int configurationsCount, const CIOConfiguration* configurations, int defaultIndex)
    : CProcessInfo(CIOConfiguration(0, 0, "Main"), configurationsCount, configurations, defaultIndex) {
    UpdateMaxChannels();
}

CProcessInfo::CProcessInfo(const IProcessInfo& other)
    : CIOConfiguration(static_cast<const IIOConfiguration&>(other)),
      m_configurations(other.GetIOConfigurations()),
      m_defaultIndex(other.GetDefaultIOConfigurationIndex()) {}

void CProcessInfo::UpdateMaxBuses() {
    const CIOConfiguration* mostInputs = nullptr;
    const CIOConfiguration* mostOutputs = nullptr;
    std::pair<int, int> mostInputsCounts{0, 0};
    std::pair<int, int> mostOutputsCounts{0, 0};
    for (const CIOConfiguration& configuration : m_configurations.GetStorage()) {
        const std::pair inputs{configuration.GetInputBuses().GetCount(), configuration.GetInputs().GetCount()};
        if (inputs > mostInputsCounts) {
            mostInputsCounts = inputs;
            mostInputs = &configuration;
        }
        const std::pair outputs{configuration.GetOutputBuses().GetCount(), configuration.GetOutputs().GetCount()};
        if (outputs > mostOutputsCounts) {
            mostOutputsCounts = outputs;
            mostOutputs = &configuration;
        }
    }
    if (mostOutputs)
        GetOutputBuses() = mostOutputs->GetOutputBuses();
    if (mostInputs)
        GetInputBuses() = mostInputs->GetInputBuses();
}

void CProcessInfo::UpdateMaxChannels() {
    int inputs = 0;
    int outputs = 0;
    for (const CIOConfiguration& configuration : m_configurations.GetStorage()) {
        inputs = std::max(inputs, configuration.GetInputs().GetCount());
        outputs = std::max(outputs, configuration.GetOutputs().GetCount());
    }
    GetInputs().SetSize(inputs, true);
    GetOutputs().SetSize(outputs, true);
}

}
