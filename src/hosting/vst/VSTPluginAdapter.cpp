#include "hosting/vst/VSTPluginAdapter.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>

#include "core/DecimalPoint.h"
#include "core/FilePath.h"
#include "core/SerializationTemplates.h"
#include "hosting/PluginTurn.h"
#include "platform/appkit/WindowManagerNames.h"

namespace Nexel::Audio::VSTHost {

using Core::CCharString;
using System::CModuleLoader;

namespace {

constexpr std::int32_t kStateVersion = 2;
/// Before it, a state was that of the present program only.
constexpr std::int32_t kVersionWithAllPrograms = 2;

/// Far more parameters, programs or plug-ins than any module has.
constexpr std::int32_t kMaxItems = 1 << 18;

constexpr int kProductCodes[] = {DSP::UnspecifiedProduct, DSP::EffectProduct, DSP::InstrumentProduct, DSP::AnalysisProduct,
                                 DSP::DynamicsProduct,    DSP::OtherProduct,  DSP::OtherProduct,      DSP::OtherProduct,
                                 DSP::OtherProduct,       DSP::OtherProduct,  DSP::OtherProduct,      DSP::GeneratorProduct};

/// Has a value while an entry function runs: which plug-in of a shell is wanted.
thread_local std::optional<std::int32_t> wantedPluginID;

CCharString GetModuleName(const char* path) {
    return CCharString(System::CFilePath(path).GetFileNameWithoutExtension(), true);
}

bool IsUsable(const AEffect& effect) {
    const bool hasAccess = effect.numParams == 0 || (effect.getParameter && effect.setParameter);
    return effect.processReplacing && hasAccess && effect.numParams >= 0 && effect.numParams <= kMaxItems &&
           CVSTAudioProcessor::HasPossiblePins(effect);
}

void CopyHostText(void* buffer, const char* text) {
    constexpr std::size_t kSize = 64;
    if (!buffer)
        return;
    std::strncpy(static_cast<char*>(buffer), text, kSize - 1);
    static_cast<char*>(buffer)[kSize - 1] = 0;
}

bool CanHostDo(const char* ability) {
    constexpr std::string_view kAbilities[] = {"sizeWindow",       "sendVstEvents", "sendVstMidiEvent", "receiveVstMidiEvent",
                                               "receiveVstEvents", "shellCategory", "sendVstTimeInfo"};
    return std::find(std::begin(kAbilities), std::end(kAbilities), ability) != std::end(kAbilities);
}

}

/// An effect in its bundle. Both go with it, unless the bundle has to stay.
class CVSTPluginAdapter::CEffectModule {
public:
    static std::unique_ptr<CEffectModule> Load(const char* path, std::int32_t shellPluginID) {
        const AppKit::WindowManagerNames names;
        std::unique_ptr<CEffectModule> module(new CEffectModule);
        module->m_bundle = CModuleLoader::LoadBundle(path);
        if (!module->m_bundle)
            return nullptr;
        void* entry = CModuleLoader::GetBundleFunction(module->m_bundle, "VSTPluginMain");
        if (!entry)
            entry = CModuleLoader::GetBundleFunction(module->m_bundle, "main");
        if (!entry)
            return nullptr;

        wantedPluginID = shellPluginID;
        AEffect* effect = reinterpret_cast<VSTPluginEntryFunction>(entry)(&HostCallback);
        wantedPluginID.reset();
        if (!effect || effect->magic != kEffectMagic || !effect->dispatcher) {
            // Nothing can be closed, so the threads that it may have started go on. Its code has to stay for them.
            module->KeepLoaded();
            return nullptr;
        }
        effect->resvd1 = effect->resvd2 = 0;
        module->m_effect = effect;
        return module;
    }
    ~CEffectModule() {
        if (m_effect)
            Ask(*m_effect, effClose);
        CModuleLoader::ReleaseBundle(m_bundle);
    }
    CEffectModule(const CEffectModule&) = delete;
    CEffectModule& operator=(const CEffectModule&) = delete;

    AEffect& GetEffect() const { return *m_effect; }
    /// For good.
    void KeepLoaded() { m_bundle = nullptr; }

private:
    CEffectModule() = default;

    CModuleLoader::Bundle m_bundle = nullptr;
    AEffect* m_effect = nullptr;
};

std::unique_ptr<CVSTPluginAdapter> CVSTPluginAdapter::Create(const char* path, std::int32_t shellPluginID) {
    return PluginHost::CPluginTurn().RunHere(path, [&] { return CreateHere(path, shellPluginID); });
}

std::unique_ptr<CVSTPluginAdapter> CVSTPluginAdapter::CreateHere(const char* path, std::int32_t shellPluginID) {
    std::unique_ptr<CEffectModule> module = CEffectModule::Load(path, shellPluginID);
    if (!module)
        return nullptr;
    Ask(module->GetEffect(), effOpen);
    // Some only know their numbers when they are open.
    if (!IsUsable(module->GetEffect()))
        return nullptr;
    return std::unique_ptr<CVSTPluginAdapter>(new CVSTPluginAdapter(std::move(module), path));
}

std::vector<VSTPluginEntry> CVSTPluginAdapter::EnumeratePlugins(const char* path) {
    const PluginHost::CPluginTurn turn;
    const std::unique_ptr<CEffectModule> module = CEffectModule::Load(path, 0);
    if (!module)
        return {};
    AEffect& effect = module->GetEffect();
    if (Ask(effect, effGetPlugCategory) != kPlugCategShell) {
        Ask(effect, effOpen);
        return {{0, GetModuleName(path)}};
    }

    std::vector<VSTPluginEntry> entries;
    while (entries.size() < kMaxItems) {
        char name[kTextBufferSize] = {};
        const auto uniqueID = static_cast<std::int32_t>(Ask(effect, effShellGetNextPlugin, 0, 0, name));
        if (uniqueID == 0)
            break;
        name[kTextBufferSize - 1] = 0;
        entries.push_back({uniqueID, name});
    }
    return entries;
}

CVSTPluginAdapter::CVSTPluginAdapter(std::unique_ptr<CEffectModule> module, const char* path)
    : m_module(std::move(module)),
      m_effect(std::make_shared<AEffect*>(&m_module->GetEffect())),
      m_productInfo("", "", "", "", "", DSP::UnspecifiedProduct, "") {
    AEffect& effect = **m_effect;
    effect.resvd1 = reinterpret_cast<std::intptr_t>(this);
    m_processor = std::make_unique<CVSTAudioProcessor>(m_effect);
    ReadProductInfo(GetModuleName(path).GetString());
    if (effect.flags & effFlagsHasEditor)
        m_editor = std::make_unique<CVSTEditorAdapter>(effect, m_processor->GetHostParams(), path);
    m_presets.SetSize(std::clamp(effect.numPrograms, 0, kMaxItems));
    for (int i = 0; i < m_presets.GetCount(); ++i)
        m_presets.GetItem(i).Bind(m_effect, i);
    m_complete = true;
}

CVSTPluginAdapter::~CVSTPluginAdapter() {
    m_complete = false;
    if (m_editor && m_editor->HasBeenOpen())
        m_module->KeepLoaded();
    // Calls on other threads may use it until the effect has closed.
    if (m_editor)
        m_editor->Close();
    m_processor->Suspend();
    (*m_effect)->resvd1 = 0;
    *m_effect = nullptr;
    m_module.reset();
}

void CVSTPluginAdapter::ReadProductInfo(const char* fileName) {
    AEffect& effect = **m_effect;
    const CCharString name = AskText(effect, effGetEffectName);
    const CCharString vendor = AskText(effect, effGetVendorString);
    m_productInfo.SetName(name.IsEmpty() ? fileName : name.GetString());
    m_productInfo.SetCopyright(vendor.GetString());
    m_productInfo.SetManufacturer(vendor.GetString());
    m_productInfo.SetComment(AskText(effect, effGetProductString).GetString());

    const std::intptr_t category = Ask(effect, effGetPlugCategory);
    const bool known = category >= 0 && category < static_cast<std::intptr_t>(std::size(kProductCodes));
    const int code = known ? kProductCodes[category] : DSP::OtherProduct;
    m_productInfo.SetProductCode(effect.flags & effFlagsIsSynth ? DSP::InstrumentProduct : code);
}

std::intptr_t CVSTPluginAdapter::HostCallback(AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr,
                                              float) {
    // One that is still being made, or that was refused, may have anything in our field.
    const bool isKnown = effect && !wantedPluginID && effect->magic == kEffectMagic;
    auto* adapter = isKnown ? reinterpret_cast<CVSTPluginAdapter*>(effect->resvd1) : nullptr;
    if (adapter && adapter->m_complete)
        return adapter->OnHostCall(opcode, index, value, ptr);
    switch (opcode) {
    case audioMasterVersion: return 2400;
    case audioMasterCurrentId: return wantedPluginID.value_or(0);
    case audioMasterSizeWindow: return 1;
    case audioMasterGetSampleRate: return 44100;
    case audioMasterGetBlockSize: return 512;
    case audioMasterGetVendorString: CopyHostText(ptr, "Tarvel Audio"); return 0;
    case audioMasterGetProductString: CopyHostText(ptr, "Tarvel's VST Host"); return 0;
    case audioMasterGetVendorVersion: return 1000;
    case audioMasterCanDo: return ptr && CanHostDo(static_cast<const char*>(ptr));
    case audioMasterGetLanguage: return 1;
    default: return 0;
    }
}

std::intptr_t CVSTPluginAdapter::OnHostCall(std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr) {
    CVSTHostParamsAdapter& params = m_processor->GetHostParams();
    CVSTHostParamAdapter* param = index >= 0 && index < params.GetCount() ? &params.GetItem(index) : nullptr;
    switch (opcode) {
    case audioMasterAutomate:
        if (param && m_editor)
            m_editor->OnValueChange(*param);
        if (param)
            param->NotifyValueChanged();
        return 0;
    case audioMasterBeginEdit:
        if (param)
            param->BeginEdit();
        return 0;
    case audioMasterEndEdit:
        if (param)
            param->EndCapture();
        return 0;
    case audioMasterGetTime: return reinterpret_cast<std::intptr_t>(&m_processor->GetTimeInfo());
    case audioMasterProcessEvents: return m_processor->ReceiveEvents(static_cast<const VstEvents*>(ptr));
    case audioMasterSizeWindow:
        if (m_editor)
            m_editor->OnPluginResized(index, value);
        return 1;
    case audioMasterGetSampleRate: return static_cast<std::intptr_t>(m_processor->GetSampleRate());
    case audioMasterGetBlockSize: return m_processor->GetMaxBlockSize();
    case audioMasterCanDo:
        if (m_editor && ptr && std::strcmp(static_cast<const char*>(ptr), "sizeWindow") == 0)
            m_editor->StopPolling();
        [[fallthrough]];
    default: return HostCallback(nullptr, opcode, index, value, ptr, 0.0f);
    }
}

bool CVSTPluginAdapter::Serialize(Serialization::IWriteDataStream& stream) const {
    AEffect& effect = **m_effect;
    bool ok = stream.WriteInt("version", kStateVersion);
    ok = stream.WriteBool("bypassed", m_processor->IsBypassed()) && ok;
    ok = stream.WriteInt("uniqueID", effect.uniqueID) && ok;
    if (effect.flags & effFlagsProgramChunks) {
        ok = WriteChunk(stream) && ok;
    } else {
        Serialization::CItemKeys keys("p");
        const auto& params = m_processor->GetHostParams();
        for (int i = 0; i < params.GetCount(); ++i)
            ok = stream.WriteDouble(keys.Item(i), params.Get(i).GetValue()) && ok;
    }
    ok = stream.WriteInt("programNumber", static_cast<std::int32_t>(Ask(effect, effGetProgram))) && ok;
    return stream.WriteString("programName", AskText(effect, effGetProgramName).GetString()) && ok;
}

bool CVSTPluginAdapter::WriteChunk(Serialization::IWriteDataStream& stream) const {
    const Core::CDecimalPoint point;
    // It stays the plug-in's.
    void* chunk = nullptr;
    const std::intptr_t size = Ask(**m_effect, effGetChunk, 0, 0, &chunk);
    if (size < 0 || size > 0x7fffffff || (size > 0 && !chunk))
        return false;
    return stream.WriteData("chunk", chunk, static_cast<unsigned>(size));
}

bool CVSTPluginAdapter::ReadChunk(Serialization::IReadDataStream& stream) {
    const Core::CDecimalPoint point;
    void* chunk = nullptr;
    unsigned size = 0;
    const bool read = stream.ReadData("chunk", chunk, size);
    const std::unique_ptr<char[]> owner(static_cast<char*>(chunk));
    // Not every chunk names its program, and going there afterwards would undo the user's edits.
    SelectProgram(stream);
    if (read && size > 0) {
        // Some take it for a text, whose end they haven't saved.
        std::string text(static_cast<const char*>(chunk), size);
        Ask(**m_effect, effSetChunk, m_stateVersion < kVersionWithAllPrograms, size, text.data());
    }
    ReadProgram(stream);
    return read;
}

bool CVSTPluginAdapter::ReadParameters(Serialization::IReadDataStream& stream) {
    auto& params = m_processor->GetHostParams();
    ReadProgram(stream);

    Serialization::CItemKeys keys("p");
    bool ok = true;
    for (int i = 0; i < params.GetCount(); ++i) {
        double value = params.Get(i).GetValue();
        ok = stream.ReadDouble(keys.Item(i), value) && ok;
        params.Get(i).SetValue(value);
    }
    return ok;
}

void CVSTPluginAdapter::SelectProgram(Serialization::IReadDataStream& stream) {
    AEffect& effect = **m_effect;
    std::int32_t program = 0;
    // Going to the program that is there already would undo what the chunk has brought.
    if (m_stateVersion >= kVersionWithAllPrograms && stream.ReadInt("programNumber", program) && program >= 0 &&
        program < effect.numPrograms && program != Ask(effect, effGetProgram))
        Ask(effect, effSetProgram, 0, program);
}

void CVSTPluginAdapter::ReadProgram(Serialization::IReadDataStream& stream) {
    if (m_stateVersion < kVersionWithAllPrograms)
        return;
    SelectProgram(stream);
    AEffect& effect = **m_effect;
    CCharString name;
    if (!Serialization::ReadValue(stream, "programName", name) || name == AskText(effect, effGetProgramName))
        return;
    if (name.GetLength() > kLongestProgramName)
        name.Truncate(kLongestProgramName);
    Ask(effect, effSetProgramName, 0, 0, const_cast<char*>(name.GetString()));
}

bool CVSTPluginAdapter::DeSerialize(Serialization::IReadDataStream& stream) {
    AEffect& effect = **m_effect;
    std::int32_t uniqueID = 0;
    const bool hasID = stream.ReadInt("uniqueID", uniqueID);
    if (hasID && uniqueID != effect.uniqueID)
        return false;
    if (stream.IsIncremental() && stream.HasValue("programNumber")) {
        // Another program changes everything, also what the undo step leaves out since it is to stay as it is.
        CVSTStateData whole;
        Serialize(whole.GetValues());
        whole.DeSerialize(stream);
        DeSerialize(whole.GetValues());
        return true;
    }

    // An undo step without it has what `Serialize` has written, whatever came before.
    m_stateVersion = stream.IsIncremental() ? kStateVersion : 1;
    stream.ReadInt("version", m_stateVersion);
    bool bypassed = false;
    const bool hasBypass = stream.ReadBool("bypassed", bypassed);
    if (hasBypass)
        m_processor->SetBypass(bypassed);

    const bool ok = effect.flags & effFlagsProgramChunks ? ReadChunk(stream) : ReadParameters(stream);
    return (ok && hasID && hasBypass) || stream.IsIncremental();
}

}
