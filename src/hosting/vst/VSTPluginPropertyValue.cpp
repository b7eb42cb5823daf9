#include "hosting/vst/VSTPluginPropertyValue.h"

#include <filesystem>
#include <string>

#include "core/DynamicObject.h"
#include "core/FilePath.h"
#include "core/ObjectFactory.h"
#include "hosting/PluginFormat.h"
#include "hosting/PluginTurn.h"
#include "hosting/TypedValue.h"
#include "hosting/vst/VSTPluginAdapter.h"

namespace Nexel::Audio::VSTHost {

using Core::CCharString;
using DataModel::ICaptureString;

namespace {

[[maybe_unused]] const bool registered[] = {
    Runtime::TStaticFactory<CVSTPluginPropertyValue, DataModel::Objects::IDynamicPropertyValue>::Register(),
    Runtime::TStaticFactory<CVSTPluginPropertyValue, PluginHost::IAudioPluginPropertyValue>::Register(),
};

constexpr const char* kLibraryExtension = "so";

/// A module is a bundle X.vst or a plain library X.so, and documents don't say which. Gives the one for the other.
CCharString GetOtherForm(const CCharString& path) {
    std::filesystem::path other(path.GetString());
    if (other.has_extension())
        other.replace_extension(other.extension() == std::string(".") + kLibraryExtension ? GetVSTPluginExtension()
                                                                                          : kLibraryExtension);
    return other.c_str();
}

/// Null, too, when the file holds another plug-in by now. The ID 0 takes any.
std::unique_ptr<CVSTPluginAdapter> CreateSaved(const CCharString& path, std::int32_t uniqueID) {
    std::unique_ptr<CVSTPluginAdapter> plugin = CVSTPluginAdapter::Create(path.GetString(), uniqueID);
    if (plugin && uniqueID != 0 && plugin->GetUniqueID() != uniqueID)
        PluginHost::CPluginTurn::Close(std::move(plugin));
    return plugin;
}

}

CVSTPluginPropertyValue::CVSTPluginPropertyValue(const CVSTPluginPropertyValue& other)
    : CModulePluginPropertyValue(other), m_uniqueID(other.m_uniqueID), m_folderPreference(other.m_folderPreference) {}

const void* CVSTPluginPropertyValue::GetObject(const char* name) const {
    return PluginHost::IsTypeName<CVSTPluginPropertyValue>(name) ? this : CModulePluginPropertyValue::GetObject(name);
}

void* CVSTPluginPropertyValue::GetObject(const char* name) {
    return PluginHost::IsTypeName<CVSTPluginPropertyValue>(name) ? this : CModulePluginPropertyValue::GetObject(name);
}

bool CVSTPluginPropertyValue::IsSamePlugin(const CAudioPluginPropertyValue& other) const {
    const auto* value = Runtime::QueryObject<CVSTPluginPropertyValue>(other);
    return value && value->m_uniqueID == m_uniqueID && CCharString(value->GetPath()) == GetPath();
}

void CVSTPluginPropertyValue::ConnectPreferences(Runtime::INamedObjectsFactory& directory) {
    if (m_folderPreference.GetItem())
        return;
    const char* id = Runtime::TypeIdOf<ICaptureString>();
    void* found = directory.Create("vst_plugins_path", id);
    if (!found)
        found = directory.Create("vst_plugins_path_x86", id);
    m_folderPreference = PluginHost::Share<const DataModel::IConstCaptureString>(static_cast<ICaptureString*>(found));
}

CCharString CVSTPluginPropertyValue::GetPluginsFolder() const {
    System::CFilePath folder(GetDefaultVSTPluginsFolder());
    if (const auto* preference = m_folderPreference.GetItem()) {
        const Core::CAutoLock lock(m_lock);
        // Within an empty one every path would lose its root.
        if (const char* text = preference->Get()->GetValue(); text && *text)
            folder = System::CFilePath(text);
    }
    folder.Normalize();
    return folder.GetPath();
}

void CVSTPluginPropertyValue::Take(std::unique_ptr<CVSTPluginAdapter> plugin, const char* path, std::int32_t uniqueID) {
    const bool samePlugin = uniqueID == m_uniqueID;
    SetPath(path);
    m_uniqueID = uniqueID;
    SetPlugin(std::move(plugin), samePlugin);
}

bool CVSTPluginPropertyValue::LoadPlugin(const char* path, std::int32_t uniqueID) {
    std::unique_ptr<CVSTPluginAdapter> plugin = CVSTPluginAdapter::Create(path, uniqueID);
    const std::int32_t foundID = plugin ? plugin->GetUniqueID() : uniqueID;
    Take(std::move(plugin), path, foundID);
    return GetPlugin();
}

bool CVSTPluginPropertyValue::ReloadPlugin(const char* path) {
    std::unique_ptr<CVSTPluginAdapter> plugin = CVSTPluginAdapter::Create(path, m_uniqueID);
    if (!plugin || plugin->GetUniqueID() != m_uniqueID)
        return false;
    Take(std::move(plugin), path, m_uniqueID);
    return true;
}

CCharString CVSTPluginPropertyValue::GetStateKey() const {
    return ("plugin" + std::to_string(static_cast<std::uint32_t>(m_uniqueID))).c_str();
}

std::unique_ptr<PluginHost::CPluginStateData> CVSTPluginPropertyValue::CreateStateData() const {
    return std::make_unique<CVSTStateData>();
}

void CVSTPluginPropertyValue::WriteIdentity(Serialization::IWriteDataStream& stream) const {
    WritePath(stream);
    stream.WriteInt("pluginID", m_uniqueID);
}

bool CVSTPluginPropertyValue::ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) {
    std::int32_t uniqueID = stream.IsIncremental() ? m_uniqueID : 0;
    const bool hasID = stream.ReadInt("pluginID", uniqueID);
    CCharString path;
    const bool hasPath = ReadPath(stream, path);
    const CCharString otherPath = GetOtherForm(path);
    if ((!hasID && !hasPath) || (uniqueID == m_uniqueID && (path == GetPath() || otherPath == GetPath())))
        return hasPath;

    std::unique_ptr<CVSTPluginAdapter> plugin = CreateSaved(path, uniqueID);
    if (!plugin && System::CFilePath::Exists(otherPath.GetString())) {
        path = otherPath;
        plugin = CreateSaved(path, uniqueID);
    }
    if (plugin)
        uniqueID = plugin->GetUniqueID();
    Take(std::move(plugin), path.GetString(), uniqueID);
    reloaded = true;
    return hasPath;
}

const PluginHost::SPluginFormat& GetPluginFormat() {
    static constexpr PluginHost::SPluginFormat format = {
        "Load VST...",
        "VST Plug-In",
        GetVSTPluginExtension(),
        GetDefaultVSTPluginsFolder(),
        "VST Plug-In Shell - Select",
        "VST plug-in.",
        []() -> std::unique_ptr<PluginHost::CAudioPluginPropertyValue> { return std::make_unique<CVSTPluginPropertyValue>(); },
        [](const char* path) {
            std::vector<VSTPluginEntry> entries = CVSTPluginAdapter::EnumeratePlugins(path);
            if (entries.empty())
                entries.emplace_back();
            std::vector<PluginHost::SPluginChoice> choices;
            for (const VSTPluginEntry& entry : entries)
                choices.push_back(
                    {entry.name, [path = CCharString(path), id = entry.uniqueID](PluginHost::CAudioPluginPropertyValue& value) {
                         auto* own = Runtime::QueryObject<CVSTPluginPropertyValue>(value);
                         return own && own->LoadPlugin(path.GetString(), id);
                     }});
            return choices;
        },
        kLibraryExtension,
    };
    return format;
}

}
