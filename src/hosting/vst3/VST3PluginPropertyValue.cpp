#include "hosting/vst3/VST3PluginPropertyValue.h"

#include <cstring>

#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"
#include "hosting/PluginFormat.h"
#include "hosting/TypedValue.h"
#include "hosting/vst3/VST3PluginAdapter.h"

namespace Nexel::Audio::VST3Host {

using Core::CCharString;

namespace {

[[maybe_unused]] const bool registered[] = {
    Runtime::TStaticFactory<CVST3PluginPropertyValue, DataModel::Objects::IDynamicPropertyValue>::Register(),
    Runtime::TStaticFactory<CVST3PluginPropertyValue, PluginHost::IAudioPluginPropertyValue>::Register(),
};

}

CCharString GetClassIDText(const FUID& classID) {
    FUID::String text;
    classID.toString(text);
    return text;
}

bool ReadClassIDText(const char* text, FUID& classID) {
    // The SDK only counts the characters.
    return text && !text[std::strspn(text, "0123456789ABCDEFabcdef")] && classID.fromString(text);
}

const void* CVST3PluginPropertyValue::GetObject(const char* name) const {
    return PluginHost::IsTypeName<CVST3PluginPropertyValue>(name) ? this : CModulePluginPropertyValue::GetObject(name);
}

void* CVST3PluginPropertyValue::GetObject(const char* name) {
    return PluginHost::IsTypeName<CVST3PluginPropertyValue>(name) ? this : CModulePluginPropertyValue::GetObject(name);
}

bool CVST3PluginPropertyValue::IsSamePlugin(const CAudioPluginPropertyValue& other) const {
    const auto* value = Runtime::QueryObject<CVST3PluginPropertyValue>(other);
    return value && value->m_classID == m_classID && CCharString(value->GetPath()) == GetPath();
}

bool CVST3PluginPropertyValue::LoadPlugin(const char* path, const FUID& classID) {
    std::unique_ptr<CVST3PluginAdapter> plugin = CVST3PluginAdapter::Create(path, classID);
    const bool samePlugin = classID == m_classID;
    SetPath(path);
    m_classID = classID;
    SetPlugin(std::move(plugin), samePlugin);
    return GetPlugin();
}

CCharString CVST3PluginPropertyValue::GetStateKey() const {
    CCharString key("plugin");
    key.Append(GetClassIDText(m_classID));
    return key;
}

std::unique_ptr<PluginHost::CPluginStateData> CVST3PluginPropertyValue::CreateStateData() const {
    return std::make_unique<CVST3StateData>();
}

void CVST3PluginPropertyValue::WriteIdentity(Serialization::IWriteDataStream& stream) const {
    WritePath(stream);
    stream.WriteString("pluginID", GetClassIDText(m_classID).GetString());
}

bool CVST3PluginPropertyValue::ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) {
    FUID classID;
    if (stream.IsIncremental())
        classID = m_classID;
    CCharString idText, path;
    const bool hasID = Serialization::ReadValue(stream, "pluginID", idText);
    if (hasID)
        ReadClassIDText(idText.GetString(), classID);
    const bool hasPath = ReadPath(stream, path);
    if ((hasID || hasPath) && (classID != m_classID || !(path == GetPath()))) {
        LoadPlugin(path.GetString(), classID);
        reloaded = true;
    }
    return hasPath && hasID;
}

const PluginHost::SPluginFormat& GetPluginFormat() {
    static constexpr PluginHost::SPluginFormat format = {
        "Load VST3...",
        "VST3 Plug-In",
        GetVST3PluginExtension(),
        GetDefaultVST3PluginsFolder(),
        "VST3 Plug-In Shell - Select",
        "VST3 plug-in.",
        []() -> std::unique_ptr<PluginHost::CAudioPluginPropertyValue> { return std::make_unique<CVST3PluginPropertyValue>(); },
        [](const char* path) {
            std::vector<VST3PluginClass> classes = CVST3PluginAdapter::GetPluginClasses(path);
            if (classes.empty())
                classes.emplace_back();
            std::vector<PluginHost::SPluginChoice> choices;
            for (const VST3PluginClass& found : classes)
                choices.push_back(
                    {found.name, [path = CCharString(path), id = found.classID](PluginHost::CAudioPluginPropertyValue& value) {
                         auto* own = Runtime::QueryObject<CVST3PluginPropertyValue>(value);
                         return own && own->LoadPlugin(path.GetString(), id);
                     }});
            return choices;
        },
    };
    return format;
}

}
