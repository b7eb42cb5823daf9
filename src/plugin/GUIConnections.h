#pragma once

#include "plugin/IPluginGUIConnections.h"

namespace Nexel::Audio::Plugin {

/// The connections as plain values: whoever makes them fills the fields, whoever gets them keeps a copy.
class CGUIConnections : public virtual IPluginGUIConnections {
public:
    struct SValues {
        const DataModel::Objects::IConstProductInfo* productInfo = nullptr;
        const IPackageInfo* packageInfo = nullptr;
        const DSP::IProcessInfo* processInfo = nullptr;
        Core::TIConstValue<int>* connectedInputsCount = nullptr;
        Core::TIConstValue<int>* connectedOutputsCount = nullptr;
        Core::TIConstValue<int>* inputBussesCount = nullptr;
        Core::TIConstValue<int>* outputBussesCount = nullptr;
        Containers::IVector<DataModel::ICaptureParam>* inputParams = nullptr;
        Containers::IVector<IInputString>* inputStrings = nullptr;
        Containers::IVector<IInputCurve>* inputCurves = nullptr;
        Containers::IVector<IInputSurface>* inputSurfaces = nullptr;
        Containers::IVector<IInputCustomProperty>* inputCustomProperties = nullptr;
        const Containers::IConstVector<DataModel::IConstCaptureParam>* outputParams = nullptr;
        const Containers::IConstVector<DataModel::IConstCaptureParam>* privateOutputParams = nullptr;
        const Containers::IConstVector<IOutputString>* outputStrings = nullptr;
        const Containers::IConstVector<IOutputCurve>* outputCurves = nullptr;
        const Containers::IConstVector<IOutputSurface>* outputSurfaces = nullptr;
        const Containers::IConstVector<IOutputCustomProperty>* outputCustomProperties = nullptr;
        IAudioPluginModel* audioPluginModel = nullptr;
        Serialization::ISerializable* state = nullptr;
        Serialization::IHistoryManager* historyManager = nullptr;
        IMIDIController* midiController = nullptr;
        IAudioPluginDefaultSettings* defaultSettings = nullptr;
        Core::TIValue<bool>* midiInputDefault = nullptr;
        Core::TIValue<bool>* midiOutputDefault = nullptr;
        IPresetsManager* presetsManager = nullptr;
        const IAudioPluginDataPath* dataPath = nullptr;
        Core::TIConstValue<double>* sampleRate = nullptr;
        Core::TIConstValue<double>* maxBlockSize = nullptr;
        CPluginSettingsRecord pluginSettings;
        Core::ICommand* idleCommand = nullptr;
    };

    CGUIConnections() = default;
    explicit CGUIConnections(const SValues& values) : m_values(values) {}

    /// Null clears the record.
    void Assign(const IPluginGUIConnections* source);

    const DataModel::Objects::IConstProductInfo* GetProductInfo() const override { return m_values.productInfo; }
    const IPackageInfo* GetPackageInfo() const override { return m_values.packageInfo; }
    const DSP::IProcessInfo* GetProcessInfo() const override { return m_values.processInfo; }
    Core::TIConstValue<int>* GetConnectedInputsCount() const override { return m_values.connectedInputsCount; }
    Core::TIConstValue<int>* GetConnectedOutputsCount() const override { return m_values.connectedOutputsCount; }
    Core::TIConstValue<int>* GetInputBussesCount() const override { return m_values.inputBussesCount; }
    Core::TIConstValue<int>* GetOutputBussesCount() const override { return m_values.outputBussesCount; }
    Containers::IVector<DataModel::ICaptureParam>* GetInputParams() const override { return m_values.inputParams; }
    Containers::IVector<IInputString>* GetInputStrings() const override { return m_values.inputStrings; }
    Containers::IVector<IInputCurve>* GetInputCurves() const override { return m_values.inputCurves; }
    Containers::IVector<IInputSurface>* GetInputSurfaces() const override { return m_values.inputSurfaces; }
    Containers::IVector<IInputCustomProperty>* GetInputCustomProperties() const override { return m_values.inputCustomProperties; }
    const Containers::IConstVector<DataModel::IConstCaptureParam>* GetOutputParams() const override { return m_values.outputParams; }
    const Containers::IConstVector<DataModel::IConstCaptureParam>* GetPrivateOutputParams() const override {
        return m_values.privateOutputParams;
    }
    const Containers::IConstVector<IOutputString>* GetOutputStrings() const override { return m_values.outputStrings; }
    const Containers::IConstVector<IOutputCurve>* GetOutputCurves() const override { return m_values.outputCurves; }
    const Containers::IConstVector<IOutputSurface>* GetOutputSurfaces() const override { return m_values.outputSurfaces; }
    const Containers::IConstVector<IOutputCustomProperty>* GetOutputCustomProperties() const override {
        return m_values.outputCustomProperties;
    }
    IAudioPluginModel* GetAudioPluginModel() const override { return m_values.audioPluginModel; }
    Serialization::ISerializable* GetState() const override { return m_values.state; }
    Serialization::IHistoryManager* GetHistoryManager() const override { return m_values.historyManager; }
    IMIDIController* GetMIDIController() const override { return m_values.midiController; }
    IAudioPluginDefaultSettings* GetDefaultSettings() const override { return m_values.defaultSettings; }
    Core::TIValue<bool>* GetMIDIInputDefault() const override { return m_values.midiInputDefault; }
    Core::TIValue<bool>* GetMIDIOutputDefault() const override { return m_values.midiOutputDefault; }
    IPresetsManager* GetPresetsManager() const override { return m_values.presetsManager; }
    const IAudioPluginDataPath* GetDataPath() const override { return m_values.dataPath; }
    Core::TIConstValue<double>* GetSampleRate() const override { return m_values.sampleRate; }
    Core::TIConstValue<double>* GetMaxBlockSize() const override { return m_values.maxBlockSize; }
    CPluginSettingsRecord GetPluginSettings() const override { return m_values.pluginSettings; }
    Core::ICommand* GetIdleCommand() const override { return m_values.idleCommand; }

private:
    SValues m_values;
};

}
