#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/rtas/Forward.h"

/// What a bundle shows its host first: who made it, what it is called, and which effect types it has.
/// One exists for each loaded bundle. Main thread only.
class CProcessGroup {
public:
    CProcessGroup();
    virtual ~CProcessGroup();

    CProcessGroup(const CProcessGroup&) = delete;
    CProcessGroup& operator=(const CProcessGroup&) = delete;

    /// Called once after construction; declares the effect types.
    virtual void InitializeGroup();

    void SetManufacturer(const char* name, uint32_t code);

    /// `names` holds one name a line, each shorter than the one before.
    void SetPluginNames(const char* names, int32_t version);

    /// The group owns the type from now on.
    void AddType(CEffectTypeRTAS* type);

    const std::string& GetManufacturer() const { return m_manufacturer; }
    uint32_t GetManufacturerCode() const { return m_manufacturerCode; }
    const std::string& GetPluginNames() const { return m_names; }
    int32_t GetVersion() const { return m_version; }
    const std::vector<std::unique_ptr<CEffectTypeRTAS>>& GetTypes() const { return m_types; }

protected:
    /// The place to add the effect types.
    virtual void DeclareEffectTypes() = 0;

private:
    std::string m_manufacturer;
    uint32_t m_manufacturerCode = 0;
    std::string m_names;
    int32_t m_version = 0;
    std::vector<std::unique_ptr<CEffectTypeRTAS>> m_types;
};

class CDSPProcessGroup : public CProcessGroup {};
class CEffectGroup : public CDSPProcessGroup {};

/// The group of effects that also take or give MIDI.
class CEffectGroupMIDI : public CEffectGroup {};
