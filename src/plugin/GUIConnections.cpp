#include "plugin/GUIConnections.h"

namespace Nexel::Audio::Plugin {

void CGUIConnections::Assign(const IPluginGUIConnections* source) {
    if (!source) {
        m_values = SValues();
        return;
    }
    m_values = {.productInfo = source->GetProductInfo(),
                .packageInfo = source->GetPackageInfo(),
                .processInfo = source->GetProcessInfo(),
                .connectedInputsCount = source->GetConnectedInputsCount(),
                .connectedOutputsCount = source->GetConnectedOutputsCount(),
                .inputBussesCount = source->GetInputBussesCount(),
                .outputBussesCount = source->GetOutputBussesCount(),
                .inputParams = source->GetInputParams(),
                .inputStrings = source->GetInputStrings(),
                .inputCurves = source->GetInputCurves(),
                .inputSurfaces = source->GetInputSurfaces(),
                .inputCustomProperties = source->GetInputCustomProperties(),
                .outputParams = source->GetOutputParams(),
                .privateOutputParams = source->GetPrivateOutputParams(),
                .outputStrings = source->GetOutputStrings(),
                .outputCurves = source->GetOutputCurves(),
                .outputSurfaces = source->GetOutputSurfaces(),
                .outputCustomProperties = source->GetOutputCustomProperties(),
                .audioPluginModel = source->GetAudioPluginModel(),
                .state = source->GetState(),
                .historyManager = source->GetHistoryManager(),
                .midiController = source->GetMIDIController(),
                .defaultSettings = source->GetDefaultSettings(),
                .midiInputDefault = source->GetMIDIInputDefault(),
                .midiOutputDefault = source->GetMIDIOutputDefault(),
                .presetsManager = source->GetPresetsManager(),
                .dataPath = source->GetDataPath(),
                .sampleRate = source->GetSampleRate(),
                .maxBlockSize = source->GetMaxBlockSize(),
                .pluginSettings = source->GetPluginSettings(),
                .idleCommand = source->GetIdleCommand()};
}

}
