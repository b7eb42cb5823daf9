#pragma once

#include <cmath>
#include <memory>
#include <string>
#include <vector>

#include "audio/AudioStream.h"
#include "audio/FilterProductInfo.h"
#include "core/XmlDataObject.h"
#include "datamodel/MTCaptureParam.h"
#include "filters/dynamics/ParamIndex.h"
#include "filters/dynamics/StereoDynamics.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/AudioPluginInternalsBase.h"

namespace Nexel::Tests {

/// No files but the models', if those are given.
class CModelFilePath : public Audio::Plugin::CAudioPluginFilePathsBase {
public:
    explicit CModelFilePath(const std::string& path = "", const std::string& globalPath = "") {
        m_modelFile = path.c_str();
        m_globalModelFile = globalPath.c_str();
    }
};
using CTestConfig = Audio::Plugin::TAudioPluginConfig<CModelFilePath>;

/// Drives an instance as a host adapter does.
class CInstanceHost {
public:
    using CParams = CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                                      Containers::IVector<DataModel::ICaptureParam>,
                                                      Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>;

    explicit CInstanceHost(Audio::DSP::IFilter* processor = new PluginsFilters::CMSLRDynamics,
                           Audio::Plugin::ICustomPluginGUI* editor = nullptr, Core::ICommand* inputChangeListener = nullptr,
                           Core::ICommand* outputNotification = nullptr, const Audio::Plugin::CPluginSettingsRecord& settings = {},
                           const std::string& modelFile = "", const std::string& globalModelFile = "")
        : config(modelFile, globalModelFile),
          instance(MakeDescription(processor, editor, settings), config),
          params(instance.GetInputParamsInfo().GetCount()) {
        for (int i = 0; i < params.GetCount(); ++i) {
            const auto& info = instance.GetInputParamsInfo().Get(i);
            params.GetItem(i).GetWritableInfo() = info;
            params.GetItem(i).SetValue(info.GetDefaultValue());
        }
        instance.Initialize(&params, nullptr, inputChangeListener, outputNotification);
    }
    /// The parameters go before the instance.
    ~CInstanceHost() { instance.Shutdown(); }

    void AudioInit(double sampleRate = 44100.0, int maxBlockSize = 512, bool resetState = false) {
        Audio::DSP::CAudioInitParams init;
        init.resetState = resetState;
        init.maxBlockSize = maxBlockSize;
        instance.AudioInit(sampleRate, init);
    }

    /// One stereo block of a sine wave, in place. True when outputs were published after it.
    bool Process(int frameCount = 512) {
        Fill(frameCount);
        return ProcessSamples(frameCount, false);
    }

    bool ProcessSamples(int frameCount, bool isSilent) {
        // A processor with a side chain hears the same there.
        Audio::DSP::CAudioStream channels[4];
        for (int i = 0; i < 4; ++i)
            channels[i].PointAt((i % 2 ? right : left).data(), frameCount);
        Audio::DSP::CAudioStreams inputs(channels, 4), outputs(channels, 2);
        Audio::DSP::CProcessContext context;
        context.inputs = &inputs;
        context.outputs = &outputs;
        context.frameCount = frameCount;
        instance.ProcessBlock(context, isSilent);
        const bool due = instance.TakeOutputsDue();
        if (due)
            instance.UpdateOutputs(false);
        instance.RetryOutputs();
        return due;
    }

    void Fill(int frameCount) {
        for (int i = 0; i < frameCount; ++i)
            left[i] = right[i] = static_cast<float>(0.5 * std::sin(0.05 * m_position++));
    }

    /// The saved state as text.
    std::string Save() {
        Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
        if (!instance.SerializeState(document))
            return "failed";
        char* text = nullptr;
        if (!document.SaveToMemory(text))
            return "failed";
        const std::string result = text;
        delete[] text;
        return result;
    }
    bool Load(const std::string& text) {
        Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
        return document.LoadFromMemory(text.c_str(), -1) && instance.DeSerializeState(document);
    }

    CTestConfig config;
    Audio::Plugin::CAudioPluginInternalsBase instance;
    CParams params;
    std::vector<float> left = std::vector<float>(4096);
    std::vector<float> right = std::vector<float>(4096);

private:
    static Audio::Plugin::CAudioPluginDescription MakeDescription(Audio::DSP::IFilter* processor,
                                                                  Audio::Plugin::ICustomPluginGUI* editor,
                                                                  const Audio::Plugin::CPluginSettingsRecord& settings) {
        Audio::Plugin::CAudioPluginDescription description;
        description.processor = processor;
        description.editor = editor;
        description.settings = settings;
        return description;
    }

    int m_position = 0;
};

}
