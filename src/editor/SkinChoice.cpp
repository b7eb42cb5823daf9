#include "editor/SkinChoice.h"

#include "core/FilePath.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/PluginFolders.h"

namespace Nexel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;
using System::CFilePath;

namespace {

// Stand for folders that lie elsewhere on every machine.
constexpr const char* kFactorySkins = "%FACTORY_SKINS_PATH%/";
constexpr const char* kUserSkins = "%USER_SKINS_PATH%/";

}

CSkinChoice::CSkinChoice(const IPluginGUIConnections& connections)
    : m_connections(connections), m_dataFolder(GetPluginDataPath(), true) {}

CCharString CSkinChoice::GetSkinFile() const {
    CAutoLock hold(m_lock);
    return m_skinFile;
}

bool CSkinChoice::UsesGlobalSkin() const {
    CAutoLock hold(m_lock);
    return m_useGlobalSkin;
}

void CSkinChoice::SetSkin(const char* path, bool global) {
    CAutoLock hold(m_lock);
    m_skinFile = path;
    m_useGlobalSkin = global;
}

void CSkinChoice::FollowGlobalSkin() {
    const CCharString path = GetGlobalSkinFile();
    CAutoLock hold(m_lock);
    if (m_useGlobalSkin || m_skinFile.IsEmpty())
        SetSkin(path.GetString(), true);
}

CCharString CSkinChoice::GetGlobalSkinFile() const {
    const IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    return settings ? CCharString(settings->GetSkinFile(), true) : GetSkinFile();
}

CCharString CSkinChoice::GetFactorySkinFile() const {
    const IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    return settings ? CCharString(settings->GetDefaultSkinFile(), true) : GetSkinFile();
}

// The document.

bool CSkinChoice::WriteSkinSettings(Serialization::IWriteDataStream& stream) const {
    bool global;
    CCharString skinFile;
    {
        CAutoLock hold(m_lock);
        global = m_useGlobalSkin;
        skinFile = m_skinFile;
    }
    const bool ok = stream.WriteBool("useDefault", global);
    return (global || stream.WriteString("skinFile", EncodeSkinPath(skinFile).GetString())) && ok;
}

bool CSkinChoice::ReadSkinSettings(Serialization::IReadDataStream& stream) {
    const CCharString previousFile = GetSkinFile();
    const bool previousGlobal = UsesGlobalSkin();

    bool global = previousGlobal;
    const bool isGiven = stream.ReadBool("useDefault", global);
    CCharString skinFile = global ? GetGlobalSkinFile() : previousFile;
    char* text = nullptr;
    if (!global && (isGiven || stream.IsIncremental()) && stream.ReadString("skinFile", text))
        skinFile = DecodeSkinPath(CCharString(text, true).GetString());
    SetSkin(skinFile.GetString(), global);
    return global != previousGlobal || !(skinFile == previousFile);
}

CCharString CSkinChoice::EncodeSkinPath(const CCharString& path) const {
    CFilePath encoded(path.GetString());
    encoded.Normalize();
    const IAudioPluginDataPath* dataPath = m_connections.GetDataPath();
    if (!dataPath) {
        encoded.MakeRelative(m_dataFolder.GetString());
        return encoded.GetPath();
    }
    CCharString text(encoded.GetPath());
    if (text.Replace(dataPath->GetFactorySkinsFolder(), kFactorySkins) == 0)
        text.Replace(dataPath->GetUserSkinsFolder(), kUserSkins);
    return text;
}

CCharString CSkinChoice::DecodeSkinPath(const char* encoded) const {
    CCharString text(encoded);
    int replaced = 0;
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath()) {
        replaced = text.Replace(kFactorySkins, dataPath->GetFactorySkinsFolder());
        if (replaced == 0)
            replaced = text.Replace(kUserSkins, dataPath->GetUserSkinsFolder());
    }
    CFilePath path(text.GetString());
    path.Normalize();
    if (replaced == 0)
        path.MakeAbsolute(m_dataFolder.GetString());
    return path.GetPath();
}

}
