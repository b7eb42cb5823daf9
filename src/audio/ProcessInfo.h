#pragma once

#include "audio/IProcessInfo.h"
#include "core/DynamicCollection.h"
#include "datamodel/ObjectInfo.h"

/// The descriptions behind the interfaces of IProcessInfo.h, as plain values. Whoever builds one may change its lists
/// directly; only names and comments raise change events.
namespace Nexel::Audio::DSP {

class CInputInfo : public DataModel::CObjectInfo, public virtual IInputInfo {
public:
    explicit CInputInfo(const char* name = "In", const char* comment = nullptr) : CObjectInfo(name, comment) {}
};

class COutputInfo : public DataModel::CObjectInfo, public virtual IOutputInfo {
public:
    explicit COutputInfo(const char* name = "Out", const char* comment = nullptr) : CObjectInfo(name, comment) {}
};

class CBusInfo : public DataModel::CObjectInfo, public virtual IBusInfo {
public:
    explicit CBusInfo(const char* name = nullptr, int channelsCount = 0)
        : CObjectInfo(name, nullptr), m_channelsCount(channelsCount) {}

    using CObjectInfo::Copy;
    virtual void Copy(const IBusInfo& other);

    int GetFirstChannel() const override { return m_firstChannel; }
    int GetChannelsCount() const override { return m_channelsCount; }
    void SetChannels(int firstChannel, int channelsCount);

private:
    int m_firstChannel = 0;
    int m_channelsCount = 0;
};

class CIOConfiguration : public DataModel::CObjectInfo, public virtual IIOConfiguration {
public:
    template <class Item, class I>
    using TInfos = CoreUtilities::TDynamicCollection<Item, I>;
    using CInputs = TInfos<CInputInfo, IInputInfo>;
    using COutputs = TInfos<COutputInfo, IOutputInfo>;
    using CBuses = TInfos<CBusInfo, IBusInfo>;

    /// The arrays have one item for each channel or bus, or are null for default ones. Given buses are renumbered, so
    /// that each starts where the one before it ends. A side that has channels and no bus gets one over all of them.
    explicit CIOConfiguration(int inputsCount = 0, int outputsCount = 0, const char* name = nullptr,
                              const CInputInfo* inputs = nullptr, const COutputInfo* outputs = nullptr, int inputBusesCount = 0,
                              int outputBusesCount = 0, const CBusInfo* inputBuses = nullptr, const CBusInfo* outputBuses = nullptr);
    /// As many channels as the buses have together.
    CIOConfiguration(int inputBusesCount, int outputBusesCount, const CBusInfo* inputBuses, const CBusInfo* outputBuses,
                     const char* name);
    /// Takes everything as the other reports it; buses keep their channels.
    explicit CIOConfiguration(const IIOConfiguration& other);
    CIOConfiguration(const CIOConfiguration& other) = default;
    CIOConfiguration& operator=(const CIOConfiguration& other) = default;

    using CObjectInfo::Copy;
    virtual void Copy(const IIOConfiguration& other);

    /// Compares everything, whereas `==` looks at name and comment only.
    bool IsEqual(const IIOConfiguration& other) const;

    const CInputs& GetInputs() const override { return m_inputs; }
    const COutputs& GetOutputs() const override { return m_outputs; }
    const CBuses& GetInputBuses() const override { return m_inputBuses; }
    const CBuses& GetOutputBuses() const override { return m_outputBuses; }
    CInputs& GetInputs() { return m_inputs; }
    COutputs& GetOutputs() { return m_outputs; }
    CBuses& GetInputBuses() { return m_inputBuses; }
    CBuses& GetOutputBuses() { return m_outputBuses; }

private:
    CInputs m_inputs;
    COutputs m_outputs;
    CBuses m_inputBuses;
    CBuses m_outputBuses;
};

class CProcessInfo : public CIOConfiguration, public virtual IProcessInfo {
public:
    using CIOConfigurations = TInfos<CIOConfiguration, IIOConfiguration>;

    /// Nothing yet, not even a name. Everything below is named "Main" unless it copies a name.
    CProcessInfo();
    /// No list of configurations. The arguments are those of the configuration.
    CProcessInfo(int inputsCount, int outputsCount, const CInputInfo* inputs = nullptr, const COutputInfo* outputs = nullptr,
                 int inputBusesCount = 0, int outputBusesCount = 0, const CBusInfo* inputBuses = nullptr,
                 const CBusInfo* outputBuses = nullptr);
    CProcessInfo(const IIOConfiguration& own, int configurationsCount, const CIOConfiguration* configurations, int defaultIndex);
    /// Its own configuration has the most channels of any in the list, and no buses.
    CProcessInfo(int configurationsCount, const CIOConfiguration* configurations, int defaultIndex);
    explicit CProcessInfo(const IProcessInfo& other);
    CProcessInfo(const CProcessInfo& other) = default;
    CProcessInfo& operator=(const CProcessInfo& other) = default;

    /// Takes over the buses of the configuration with the most buses, for each side on its own; channels decide a tie.
    void UpdateMaxBuses();
    /// Sizes the own channel lists to the most channels of any configuration.
    void UpdateMaxChannels();

    const CIOConfigurations& GetIOConfigurations() const override { return m_configurations; }
    CIOConfigurations& GetIOConfigurations() { return m_configurations; }
    int GetDefaultIOConfigurationIndex() const override { return m_defaultIndex; }
    void SetDefaultIOConfigurationIndex(int index) { m_defaultIndex = index; }

private:
    CIOConfigurations m_configurations;
    /// -1 for none: readers then take the process's own configuration.
    int m_defaultIndex = -1;
};

}
