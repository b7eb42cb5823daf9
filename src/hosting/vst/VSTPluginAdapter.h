#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "audio/FilterProductInfo.h"
#include "core/CodeModule.h"
#include "hosting/vst/VSTAudioProcessor.h"
#include "hosting/vst/VSTEditorAdapter.h"
#include "hosting/vst/VSTState.h"
#include "plugin/IAudioPlugin.h"

namespace Nexel::Audio::VSTHost {

/// One of the plug-ins in a bundle. The ID is 0 unless the bundle is a shell for several ones.
struct VSTPluginEntry {
    std::int32_t uniqueID = 0;
    Core::CCharString name;
};

/// A loaded VST 2.x plug-in with its bundle. After its editor has been open, the main thread deletes it.
class CVSTPluginAdapter : public virtual Plugin::IAudioPlugin {
public:
    /// `shellPluginID`: which plug-in of a shell; others don't look at it. Null when the bundle has none that can be used.
    static std::unique_ptr<CVSTPluginAdapter> Create(const char* path, std::int32_t shellPluginID);
    /// Loads the bundle only to look. Empty when it is none.
    static std::vector<VSTPluginEntry> EnumeratePlugins(const char* path);

    ~CVSTPluginAdapter() override;
    CVSTPluginAdapter(const CVSTPluginAdapter&) = delete;
    CVSTPluginAdapter& operator=(const CVSTPluginAdapter&) = delete;

    std::int32_t GetUniqueID() const { return (*m_effect)->uniqueID; }

    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return m_productInfo; }
    Plugin::IAudioProcessor& GetAudioProcessor() override { return *m_processor; }
    Plugin::IPluginEditor* GetEditor() override { return m_editor.get(); }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return m_presets; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// A state of another plug-in is refused.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    class CEffectModule;

    static std::unique_ptr<CVSTPluginAdapter> CreateHere(const char* path, std::int32_t shellPluginID);
    CVSTPluginAdapter(std::unique_ptr<CEffectModule> module, const char* path);

    void ReadProductInfo(const char* fileName);
    bool WriteChunk(Serialization::IWriteDataStream& stream) const;
    // The two kinds of states, each with its program.
    bool ReadChunk(Serialization::IReadDataStream& stream);
    bool ReadParameters(Serialization::IReadDataStream& stream);
    void SelectProgram(Serialization::IReadDataStream& stream);
    void ReadProgram(Serialization::IReadDataStream& stream);

    /// What plug-ins call, on any of their threads.
    static std::intptr_t HostCallback(AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr,
                                      float opt);
    std::intptr_t OnHostCall(std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr);

    std::unique_ptr<CEffectModule> m_module;
    CEffectLink m_effect;
    /// Until then the plug-in gets the same answers as from a host that doesn't know it.
    std::atomic<bool> m_complete{false};
    DSP::CFilterProductInfo m_productInfo;
    std::unique_ptr<CVSTAudioProcessor> m_processor;
    std::unique_ptr<CVSTEditorAdapter> m_editor;
    CoreUtilities::TDynamicCollection<CVSTPreset, Plugin::IPreset> m_presets;
    /// Of the document that was read last.
    std::int32_t m_stateVersion = 2;
};

}
