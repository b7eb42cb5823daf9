#pragma once

#include "core/IValue.h"
#include "core/IVector.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ICaptureObjectFactory.h"
#include "plugin/AudioPluginDescription.h"
#include "plugin/Forward.h"

namespace Nexel::DataModel::Objects {
class IConstProductInfo;
}

namespace Nexel::Audio::Plugin {

// Inputs and outputs that are no numbers. Whoever reads one gets a copy, and may do so on any thread.
using IInputString = DataModel::TICaptureObjectFactory<const char*, DataModel::Objects::IConstStringInfo>;
using IInputCurve = DataModel::TICaptureObjectFactory<const Math::IFunction&, DataModel::Objects::IConstCurveInfo>;
using IInputSurface = DataModel::TICaptureObjectFactory<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo>;
using IInputCustomProperty =
    DataModel::TICaptureObjectFactory<const DataModel::Objects::IDynamicPropertyValue&, DataModel::Objects::IConstCustomPropertyInfo>;
using IOutputString = DataModel::TIConstCaptureObjectFactory<const char*, DataModel::Objects::IConstStringInfo>;
using IOutputCurve = DataModel::TIConstCaptureObjectFactory<const Math::IFunction&, DataModel::Objects::IConstCurveInfo>;
using IOutputSurface = DataModel::TIConstCaptureObjectFactory<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo>;
using IOutputCustomProperty = DataModel::TIConstCaptureObjectFactory<const DataModel::Objects::IDynamicPropertyValue&,
                                                                     DataModel::Objects::IConstCustomPropertyInfo>;

/// What a plug-in instance hands to its editor and its model. Any entry may be null. Nothing is owned, and everything
/// can be used on any thread unless its own header says otherwise.
class IPluginGUIConnections {
public:
    virtual const DataModel::Objects::IConstProductInfo* GetProductInfo() const = 0;
    virtual const IPackageInfo* GetPackageInfo() const = 0;
    virtual const DSP::IProcessInfo* GetProcessInfo() const = 0;
    virtual Core::TIConstValue<int>* GetConnectedInputsCount() const = 0;
    virtual Core::TIConstValue<int>* GetConnectedOutputsCount() const = 0;
    virtual Core::TIConstValue<int>* GetInputBussesCount() const = 0;
    virtual Core::TIConstValue<int>* GetOutputBussesCount() const = 0;

    /// "Bypass" first, then the processor's.
    virtual Containers::IVector<DataModel::ICaptureParam>* GetInputParams() const = 0;
    virtual Containers::IVector<IInputString>* GetInputStrings() const = 0;
    virtual Containers::IVector<IInputCurve>* GetInputCurves() const = 0;
    virtual Containers::IVector<IInputSurface>* GetInputSurfaces() const = 0;
    virtual Containers::IVector<IInputCustomProperty>* GetInputCustomProperties() const = 0;

    virtual const Containers::IConstVector<DataModel::IConstCaptureParam>* GetOutputParams() const = 0;
    /// Those that the host doesn't see, such as meters.
    virtual const Containers::IConstVector<DataModel::IConstCaptureParam>* GetPrivateOutputParams() const = 0;
    virtual const Containers::IConstVector<IOutputString>* GetOutputStrings() const = 0;
    virtual const Containers::IConstVector<IOutputCurve>* GetOutputCurves() const = 0;
    virtual const Containers::IConstVector<IOutputSurface>* GetOutputSurfaces() const = 0;
    virtual const Containers::IConstVector<IOutputCustomProperty>* GetOutputCustomProperties() const = 0;

    virtual IAudioPluginModel* GetAudioPluginModel() const = 0;
    /// The instance's whole saved state.
    virtual Serialization::ISerializable* GetState() const = 0;
    virtual Serialization::IHistoryManager* GetHistoryManager() const = 0;
    virtual IMIDIController* GetMIDIController() const = 0;
    virtual IAudioPluginDefaultSettings* GetDefaultSettings() const = 0;
    /// While true, the MIDI settings of that direction follow the default settings.
    virtual Core::TIValue<bool>* GetMIDIInputDefault() const = 0;
    virtual Core::TIValue<bool>* GetMIDIOutputDefault() const = 0;
    virtual IPresetsManager* GetPresetsManager() const = 0;
    virtual const IAudioPluginDataPath* GetDataPath() const = 0;
    virtual Core::TIConstValue<double>* GetSampleRate() const = 0;
    virtual Core::TIConstValue<double>* GetMaxBlockSize() const = 0;
    virtual CPluginSettingsRecord GetPluginSettings() const = 0;
    /// To be run every 100 ms or so on the editor's thread; null when the instance needs no such help.
    virtual Core::ICommand* GetIdleCommand() const = 0;

    virtual ~IPluginGUIConnections() = default;
};

}
