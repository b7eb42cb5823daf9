#pragma once

#include "core/IVector.h"
#include "datamodel/IObjectInfo.h"

/// How a processor describes the channel layouts that it can run with. Descriptions are built once and then
/// only read, from any thread.
namespace Nexel::Audio::DSP {

/// One input channel.
class IInputInfo : public virtual DataModel::IConstObjectInfo {};

/// One output channel.
class IOutputInfo : public virtual DataModel::IConstObjectInfo {};

/// A run of consecutive channels on one side. Bus 0 is the main bus; a side chain is a further input bus.
class IBusInfo : public virtual DataModel::IConstObjectInfo {
public:
    virtual int GetFirstChannel() const = 0;
    virtual int GetChannelsCount() const = 0;
};

/// One supported layout. A side that has channels but lists no bus counts as one bus over all of them
/// (IOConfigurationMatching.h answers such questions).
class IIOConfiguration : public virtual DataModel::IConstObjectInfo {
public:
    /// One description for each channel.
    virtual const Containers::IVector<IInputInfo>& GetInputs() const = 0;
    virtual const Containers::IVector<IOutputInfo>& GetOutputs() const = 0;
    virtual const Containers::IVector<IBusInfo>& GetInputBuses() const = 0;
    virtual const Containers::IVector<IBusInfo>& GetOutputBuses() const = 0;
};

/// All layouts of a process. As a configuration of its own it has the most channels that any of them has.
class IProcessInfo : public virtual IIOConfiguration {
public:
    /// The index in this list stands for the configuration everywhere; -1 means the process's own one.
    virtual const Containers::IVector<IIOConfiguration>& GetIOConfigurations() const = 0;
    virtual int GetDefaultIOConfigurationIndex() const = 0;
};

}
