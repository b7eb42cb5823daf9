#include "hosting/au/AUPluginPropertyValue.h"

#include <string>

#include "core/FilePath.h"
#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"
#include "hosting/au/AUPluginAdapter.h"
#include "hosting/PluginFormat.h"
#include "hosting/TypedValue.h"

namespace Nexel::Audio::AUHost {

using Core::CCharString;

namespace {

[[maybe_unused]] const bool registered[] = {
    Runtime::TStaticFactory<CAUPluginPropertyValue, DataModel::Objects::IDynamicPropertyValue>::Register(),
    Runtime::TStaticFactory<CAUPluginPropertyValue, PluginHost::IAudioPluginPropertyValue>::Register(),
};

constexpr struct {
    const char* name;
    std::uint32_t AUPluginID::*code;
} kCodes[] = {{"pluginID.type", &AUPluginID::type},
              {"pluginID.subType", &AUPluginID::subType},
              {"pluginID.manufacturer", &AUPluginID::manufacturer}};

}

const void* CAUPluginPropertyValue::GetObject(const char* name) const {
    return PluginHost::IsTypeName<CAUPluginPropertyValue>(name) ? this : CAudioPluginPropertyValue::GetObject(name);
}

void* CAUPluginPropertyValue::GetObject(const char* name) {
    return PluginHost::IsTypeName<CAUPluginPropertyValue>(name) ? this : CAudioPluginPropertyValue::GetObject(name);
}

bool CAUPluginPropertyValue::IsSamePlugin(const CAudioPluginPropertyValue& other) const {
    const auto* value = Runtime::QueryObject<CAUPluginPropertyValue>(other);
    return value && value->m_id == m_id;
}

bool CAUPluginPropertyValue::LoadPlugin(const AUPluginID& id, const char* name) {
    std::unique_ptr<CAUPluginAdapter> plugin = CAUPluginAdapter::Create(id);
    const bool samePlugin = id == m_id;
    m_id = id;
    SetPlugin(std::move(plugin), samePlugin);
    SetPluginName(name);
    return GetPlugin();
}

CCharString CAUPluginPropertyValue::GetStateKey() const {
    return ("plugin" + std::to_string(m_id.type) + "_" + std::to_string(m_id.manufacturer) + "_" + std::to_string(m_id.subType))
        .c_str();
}

std::unique_ptr<PluginHost::CPluginStateData> CAUPluginPropertyValue::CreateStateData() const {
    return std::make_unique<CAUStateData>();
}

void CAUPluginPropertyValue::WriteIdentity(Serialization::IWriteDataStream& stream) const {
    for (const auto& code : kCodes)
        stream.WriteInt(code.name, static_cast<std::int32_t>(m_id.*code.code));
}

bool CAUPluginPropertyValue::ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) {
    AUPluginID id = m_id;
    bool complete = stream.HasValue("type") && stream.HasValue("pluginName");
    for (const auto& code : kCodes) {
        std::int32_t value = static_cast<std::int32_t>(id.*code.code);
        complete = stream.ReadInt(code.name, value) && complete;
        id.*code.code = static_cast<std::uint32_t>(value);
    }
    if (!(id == m_id)) {
        LoadPlugin(id, "");
        reloaded = true;
    }
    return complete;
}

const PluginHost::SPluginFormat& GetPluginFormat() {
    static constexpr PluginHost::SPluginFormat format = {
        "Load AU...",
        "Audio Unit",
        GetAUPluginExtension(),
        GetDefaultAUPluginsFolder(),
        "AU Plug-In Shell - Select",
        "Audio Unit plug-in.",
        []() -> std::unique_ptr<PluginHost::CAudioPluginPropertyValue> { return std::make_unique<CAUPluginPropertyValue>(); },
        [](const char* path) {
            std::vector<AUPluginComponent> components = GetPluginComponents(path);
            if (components.empty())
                components.push_back({{}, CCharString(System::CFilePath(path).GetFileNameWithoutExtension(), true)});
            std::vector<PluginHost::SPluginChoice> choices;
            for (const AUPluginComponent& component : components)
                choices.push_back({component.name, [component](PluginHost::CAudioPluginPropertyValue& value) {
                                       auto* own = Runtime::QueryObject<CAUPluginPropertyValue>(value);
                                       return own && own->LoadPlugin(component.id, component.name.GetString());
                                   }});
            return choices;
        },
    };
    return format;
}

}
