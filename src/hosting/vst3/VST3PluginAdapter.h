#pragma once

#include <memory>
#include <vector>

#include "audio/FilterProductInfo.h"
#include "hosting/vst3/VST3AudioProcessor.h"
#include "hosting/vst3/VST3EditorAdapter.h"
#include "hosting/vst3/VST3Module.h"
#include "hosting/vst3/VST3State.h"
#include "plugin/IAudioPlugin.h"

namespace Nexel::Audio::VST3Host {

/// One of the plug-ins in a module.
struct VST3PluginClass {
    FUID classID;
    Core::CCharString name;
};

/// A loaded VST3 plug-in with its module. The main thread makes and closes it (see `PluginHost::CPluginTurn`).
class CVST3PluginAdapter : public virtual Plugin::IAudioPlugin {
public:
    /// Null when the module has no such plug-in that can be used.
    static std::unique_ptr<CVST3PluginAdapter> Create(const char* path, const FUID& classID);
    /// Loads the module only to look. Empty when it is none.
    static std::vector<VST3PluginClass> GetPluginClasses(const char* path);

    ~CVST3PluginAdapter() override;
    CVST3PluginAdapter(const CVST3PluginAdapter&) = delete;
    CVST3PluginAdapter& operator=(const CVST3PluginAdapter&) = delete;

    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return m_productInfo; }
    Plugin::IAudioProcessor& GetAudioProcessor() override { return *m_processor; }
    Plugin::IPluginEditor* GetEditor() override { return m_editor.get(); }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return m_presets; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    static std::unique_ptr<CVST3PluginAdapter> CreateHere(const char* path, const FUID& classID);
    static std::vector<VST3PluginClass> ReadPluginClasses(const char* path);
    explicit CVST3PluginAdapter(std::shared_ptr<CVST3Module> module);

    bool CreateComponent(const FUID& classID);
    void FindController();
    void ConnectHalves(bool connect);
    void ReadProductInfo(const FUID& classID);
    /// When everything else is there.
    void Complete();
    void CreateEditor();
    void ReadPresets();
    void Terminate(Steinberg::IPluginBase& half);

    /// Goes last: all that follows is code of its own.
    std::shared_ptr<CVST3Module> m_module;
    IPtr<CVST3HostApplication> m_host = Make<CVST3HostApplication>();
    IPtr<Vst::IComponent> m_component;
    IPtr<Vst::IAudioProcessor> m_audioInterface;
    /// May be none, or the component itself.
    IPtr<Vst::IEditController> m_controller;
    bool m_isSingleObject = false;
    CControllerLink m_controllerLink;
    DSP::CFilterProductInfo m_productInfo;
    std::unique_ptr<CVST3AudioProcessor> m_processor;
    IPtr<CVST3ComponentHandler> m_handler;
    std::unique_ptr<CVST3EditorAdapter> m_editor;
    CoreUtilities::TDynamicCollection<CVST3Preset, Plugin::IPreset> m_presets;
};

}
