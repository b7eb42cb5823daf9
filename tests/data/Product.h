#pragma once

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "audio/AudioStream.h"
#include "audio/FilterProductInfo.h"
#include "datamodel/MTCaptureParam.h"
#include "filters/dynamics/Dynamics.h"
#include "filters/dynamics/StereoDynamics.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/AudioPluginInternalsBase.h"
#include "plugin/ICustomPluginGUI.h"
#include "plugin/PluginFolders.h"
#include "tests/plugin/UserHome.h"

namespace Nexel::Tests {

/// One vector for each channel.
using CSound = std::vector<std::vector<float>>;

inline constexpr int kSampleRate = 44100;

/// An instance of the stereo or the mono plug-in, with the data folder of its finished bundle.
class CProduct {
public:
    /// Takes over the editor.
    explicit CProduct(int channelCount, Audio::Plugin::ICustomPluginGUI* editor = nullptr)
        : channels(channelCount), folder(GetDataFolder(channels)), config(folder, home.path), instance(Describe(editor), config) {
        Fill(inputs, instance.GetInputParamsInfo());
        Fill(outputs, instance.GetOutputParamsInfo());
        instance.Initialize(&inputs, &outputs);
        Restart();
    }
    ~CProduct() { instance.Shutdown(); }

    /// Forgets the sound so far.
    void Restart() { instance.AudioInit(kSampleRate, {.maxBlockSize = kBlockSize}); }

    static std::string GetDataFolder(int channels) {
        const std::string name = channels == 1 ? "DynamicsMono" : "DynamicsStereo";
        return Take(Audio::Plugin::GetModuleDataPath((BUNDLES_FOLDER "/" + name + ".dpm/Contents/MacOS/" + name).c_str())) + "/";
    }

    DataModel::ICaptureParam& operator[](const std::string& name) {
        for (int i = 0; i < inputs.GetCount(); ++i)
            if (name == inputs.Get(i).GetInfo().GetName())
                return inputs.Get(i);
        throw std::out_of_range("no parameter " + name);
    }

    /// `sideChain`: empty, or as long as the sound.
    CSound Process(CSound sound, std::vector<float> sideChain = {}, int blockSize = kBlockSize) {
        const int length = static_cast<int>(sound[0].size());
        sideChain.resize(length);
        for (int begin = 0; begin < length; begin += blockSize) {
            Audio::DSP::CProcessContext context;
            context.frameCount = std::min(blockSize, length - begin);
            Audio::DSP::CAudioStream streams[4];
            for (int i = 0; i < 2 * channels; ++i)
                streams[i].PointAt((i < channels ? sound[i] : sideChain).data() + begin, context.frameCount);
            Audio::DSP::CAudioStreams in(streams, 2 * channels), out(streams, channels);
            context.inputs = &in;
            context.outputs = &out;
            instance.ProcessBlock(context, false);
            if (instance.TakeOutputsDue())
                PublishOutputs();
        }
        return sound;
    }

private:
    static constexpr int kBlockSize = 512;

    class CPaths : public Audio::Plugin::CAudioPluginFilePathsBase {
    public:
        CPaths(const std::string& data, const std::string& user) {
            m_aboutFile = (data + "About/about.xml").c_str();
            m_defaultSkinFile = (data + "Skins/default.xml").c_str();
            m_factorySkinsFolder = (data + "Skins/").c_str();
            m_factoryPresetsFolder = (data + "Presets/").c_str();
            SetUserDataFolder(user.c_str());
        }
    };
    using CParam = DataModel::Objects::CMTCaptureParam;
    template <class I, class List>
    using TParams = CoreUtilities::TDynamicCollection<CParam, I, List, Core::TNCDynamicVector<CParam>>;

    Audio::Plugin::CAudioPluginDescription Describe(Audio::Plugin::ICustomPluginGUI* editor) const {
        Audio::Plugin::CAudioPluginDescription description;
        description.processor = channels == 1 ? static_cast<Audio::DSP::IFilter*>(new PluginsFilters::CDynamics)
                                              : new PluginsFilters::CMSLRDynamics;
        description.editor = editor;
        description.productInfo = &m_info;
        return description;
    }

    static void Fill(auto& params, const auto& infos) {
        params.SetSize(infos.GetCount());
        for (int i = 0; i < infos.GetCount(); ++i) {
            params.GetItem(i).GetWritableInfo() = infos.Get(i);
            params.GetItem(i).SetValue(infos.Get(i).GetDefaultValue());
        }
    }

    void PublishOutputs() {
        for (int i = 0; i < outputs.GetCount(); ++i)
            outputs.GetItem(i).SetValue(instance.GetProcessor().GetOutputParamsValues().Get(i));
        instance.UpdateOutputs(true);
    }

    const Audio::DSP::CFilterProductInfo m_info{"Maker", "Product", "1.0", "Copyright", "", Audio::DSP::DynamicsProduct, "Product"};

public:
    const int channels;
    /// With a slash at its end.
    const std::string folder;
    CUserHome home;
    Audio::Plugin::TAudioPluginConfig<CPaths> config;
    TParams<DataModel::ICaptureParam, Audio::Plugin::CAudioPluginInternalsBase::InputParams> inputs;
    TParams<DataModel::IConstCaptureParam, Audio::Plugin::CAudioPluginInternalsBase::OutputParams> outputs;
    Audio::Plugin::CAudioPluginInternalsBase instance;
};

/// For tests whose parameter is the number of channels.
inline std::string NameProduct(const testing::TestParamInfo<int>& info) {
    return info.param == 1 ? "Mono" : "Stereo";
}

}
