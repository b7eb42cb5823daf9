#pragma once

#include "core/CharString.h"
#include "core/CriticalSection.h"
#include "core/IDataStream.h"
#include "plugin/IPluginGUIConnections.h"

namespace Nexel::Audio::Plugin {

/// Which skin a preset shows: one of its own, or the global one, which is the same for all instances of the plug-in. Any thread.
class CSkinChoice {
public:
    explicit CSkinChoice(const IPluginGUIConnections& connections);

    Core::CCharString GetSkinFile() const;
    bool UsesGlobalSkin() const;
    void SetSkin(const char* path, bool global);
    /// Takes the global skin as it is now, unless the preset has one of its own.
    void FollowGlobalSkin();

    // Without default settings, both are the chosen one.
    Core::CCharString GetGlobalSkinFile() const;
    Core::CCharString GetFactorySkinFile() const;

    bool WriteSkinSettings(Serialization::IWriteDataStream& stream) const;
    /// True when the choice is another one afterwards.
    bool ReadSkinSettings(Serialization::IReadDataStream& stream);

private:
    Core::CCharString EncodeSkinPath(const Core::CCharString& path) const;
    Core::CCharString DecodeSkinPath(const char* text) const;

    const IPluginGUIConnections& m_connections;
    const Core::CCharString m_dataFolder;
    /// Guards the two below. Nothing else is called while it is held.
    mutable System::CCriticalSection m_lock;
    bool m_useGlobalSkin = true;
    Core::CCharString m_skinFile;
};

}
