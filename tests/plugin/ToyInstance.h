#pragma once

#include <string>
#include <vector>

#include "UserHome.h"
#include "audio/BaseCoreDSPFilter.h"
#include "audio/FilterProductInfo.h"
#include "audio/LegacyPresets.h"
#include "audio/ProcessInfo.h"
#include "core/DynamicCollection.h"
#include "core/ISerializable.h"
#include "datamodel/MTCaptureParam.h"
#include "math/ValueType.h"
#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/AudioPluginDescription.h"
#include "plugin/AudioPluginFilePaths.h"
#include "plugin/IPluginInstance.h"
#include "plugin/IStaticSettings.h"
#include "plugin/PresetsManager.h"

namespace Nexel::Tests {

using namespace Audio::Plugin;
using DataModel::Objects::CParamInfo;
using DataModel::Objects::IConstParamInfo;

using CParamInfos = CoreUtilities::TDynamicCollection<CParamInfo, IConstParamInfo, Containers::IConstVector<IConstParamInfo>>;

/// Two inputs from 0 to 10, which start at 1, and one output from 0 to 1. It makes no sound.
class CSilentFilter : public Audio::DSP::CBaseCoreDSPFilter {
public:
    CSilentFilter() {
        CParamInfos inputs(2), outputs(1);
        for (int i = 0; i < 2; ++i)
            inputs.GetItem(i) = CParamInfo(DataModel::Objects::kReal, 0, 10, 1, "Input", "", "");
        outputs.GetItem(0) = CParamInfo(DataModel::Objects::kReal, 0, 1, 0, "Output", "", "");
        SetInputParamsInfo(inputs);
        SetOutputParamsInfo(outputs);
    }

    IFilter* Clone() const override { return new CSilentFilter(*this); }
    const Audio::DSP::IConstFilterProductInfo& GetProductInfo() const override { return m_productInfo; }
    const Audio::DSP::IProcessInfo& GetProcessInfo() const override { return m_processInfo; }
    const Values<double>& GetOutputParamsValues() const override { return outputValues; }
    const Audio::DSP::ILegacyPresets& GetLegacyPresets() const override { return legacyPresets; }

    Audio::DSP::CParamsValues outputValues{1};
    Audio::DSP::CLegacyPresets legacyPresets;

private:
    Audio::DSP::CFilterProductInfo m_productInfo{"Maker", "Silent", "1.0", "", "", Audio::DSP::EffectProduct, ""};
    Audio::DSP::CProcessInfo m_processInfo{2, 2};
};

/// An instance that consists of its parameters. Its files lie in a home folder: "factory/" and "user/" have the presets.
class CToyInstance : public IPluginInstance, public IStaticSettings, private Serialization::ISerializable {
public:
    explicit CToyInstance(const CUserHome& home) : m_paths(home), m_defaultSettings(m_paths), m_params(3) {
        m_infos.GetItem(0) = CParamInfo(DataModel::Objects::kTwoState, 0, 1, 0, "Bypass", "", "");
        for (int i = 1; i < 3; ++i)
            m_infos.GetItem(i) = CParamInfo(filter.GetInputParamsInfo().Get(i - 1));
        for (int i = 0; i < 3; ++i)
            m_params.GetItem(i).GetWritableInfo() = m_infos.GetItem(i);
        ResetInputsToDefaults();
    }

    /// All values, such as "0 1 1".
    std::string GetValues() const {
        std::string text;
        for (int i = 0; i < m_params.GetCount(); ++i)
            text += (i ? " " : "") + std::to_string(m_params.Get(i).GetValue()).substr(0, 3);
        return text;
    }

    Serialization::ISerializable& GetState() override { return *this; }
    const CPluginSettingsRecord& GetSettingsRecord() const override { return settings; }
    IStaticSettings& GetStaticSettings() const override { return const_cast<CToyInstance&>(*this); }
    Audio::DSP::IFilter& GetProcessor() const override { return const_cast<CSilentFilter&>(filter); }
    const IPluginInstance::ParamInfos& GetInputParamsInfo() const override { return m_infos; }
    const IPluginInstance::ParamInfos& GetOutputParamsInfo() const override { return filter.GetOutputParamsInfo(); }
    Containers::IVector<DataModel::ICaptureParam>* GetInputParams() const override {
        return hasParams ? &const_cast<CToyInstance&>(*this).m_params : nullptr;
    }
    void ResetInputsToDefaults() override {
        for (int i = 0; i < m_params.GetCount(); ++i)
            m_params.Get(i).SetValue(m_infos.Get(i).GetDefaultValue());
    }

    void Initialize(const IStaticSettings::ParamInfos&, const IStaticSettings::ParamInfos&) override {}
    CAudioPluginDefaultSettings& GetDefaultSettings() override { return m_defaultSettings; }
    const IAudioPluginDataPath& GetDataPath() const override { return m_paths; }

    CSilentFilter filter;
    CPluginSettingsRecord settings;
    bool hasParams = true;
    bool canSave = true;
    CPresetsManager* presets = nullptr;

private:
    struct CPaths : CAudioPluginFilePathsBase {
        explicit CPaths(const CUserHome& home) {
            m_factoryPresetsFolder = (home / "factory/").c_str();
            m_userPresetsFolder = (home / "user/").c_str();
            std::filesystem::create_directory(home / "user");
        }
    };

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        presets->WriteCurrentPreset(stream);
        for (int i = 0; i < m_params.GetCount(); ++i)
            stream.WriteDouble(("p" + std::to_string(i)).c_str(), m_params.Get(i).GetValue());
        return canSave;
    }
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        presets->ReadCurrentPreset(stream);
        for (int i = 0; i < m_params.GetCount(); ++i) {
            double value = m_infos.Get(i).GetDefaultValue();
            stream.ReadDouble(("p" + std::to_string(i)).c_str(), value);
            m_params.Get(i).SetValue(value);
        }
        return true;
    }

    CPaths m_paths;
    CAudioPluginDefaultSettings m_defaultSettings;
    CParamInfos m_infos{3};
    CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                      Containers::IVector<DataModel::ICaptureParam>,
                                      Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>
        m_params;
};

/// A preset document with this name and this value of the first input.
inline std::string MakePreset(const std::string& name, int value) {
    return "<Preset progName='" + name + "' p1='" + std::to_string(value) + "'/>";
}

}
