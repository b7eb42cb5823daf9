#pragma once

namespace Nexel::Runtime {
class INamedObjectsFactory;
}

namespace Nexel::Audio::Plugin {

// Offered by values of custom properties that want to find objects of the plug-in by name. The directory is good during
// the call only; what it creates belongs to the value.

/// Objects of the plug-in's model, which hold what the user prefers.
class IPreferencesConnect {
public:
    static constexpr const char* kTypeName = "IPreferencesConnect";
    static constexpr const char* kTypeId = "{E00CA5A9-58FA-4e78-B724-556D1F9F9E2D}";

    virtual void ConnectPreferences(Runtime::INamedObjectsFactory& directory) = 0;
    virtual void DisconnectPreferences() = 0;
    virtual ~IPreferencesConnect() = default;
};

/// Objects that describe the property.
class IMetadataConnect {
public:
    static constexpr const char* kTypeName = "IMetadataConnect";
    static constexpr const char* kTypeId = "{0C7CC0AC-17AF-464C-B487-4463DAC47516}";

    virtual void ConnectMetadata(Runtime::INamedObjectsFactory& directory) = 0;
    virtual void DisconnectMetadata() = 0;
    virtual ~IMetadataConnect() = default;
};

}
