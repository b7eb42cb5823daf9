// Which skin the editor shows, and how that and the skin's values are saved.

#include <cctype>
#include <utility>

#include "core/DirectoryWalker.h"
#include "core/FilePath.h"
#include "core/IDataStream.h"
#include "core/VisitedFolders.h"
#include "editor/AudioPluginSkinGUI.h"
#include "gui/OS.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;
using System::CFilePath;

namespace {

constexpr int kVersion = 1;
// Stand for folders that lie elsewhere on every machine.
constexpr const char* kFactorySkins = "%FACTORY_SKINS_PATH%/";
constexpr const char* kUserSkins = "%USER_SKINS_PATH%/";
constexpr const char* kSkinExtension = ".xml";

/// Reads the skin's own part of the document.
class CSkinStateReader : public Serialization::IDeSerialize {
public:
    explicit CSkinStateReader(AppEngine::CGUISkinWindow& window) : m_window(window) {}
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        m_window.ReadState(stream);
        return true;
    }

private:
    AppEngine::CGUISkinWindow& m_window;
};

CCharString Normalize(const char* text) {
    CFilePath path(text);
    path.Normalize();
    return CCharString(path.Detach(), true);
}

}

CCharString CAudioPluginSkinGUI::GetSkinFile() const {
    CAutoLock hold(m_settingsLock);
    return m_skinFile;
}

bool CAudioPluginSkinGUI::UsesGlobalSkin() const {
    CAutoLock hold(m_settingsLock);
    return m_useGlobalSkin;
}

void CAudioPluginSkinGUI::SetSkin(const char* path, bool global) {
    CAutoLock hold(m_settingsLock);
    m_skinFile = path;
    m_useGlobalSkin = global;
}

CCharString CAudioPluginSkinGUI::GetGlobalSkinFile() const {
    const IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    return settings ? CCharString(settings->GetSkinFile(), true) : GetSkinFile();
}

void CAudioPluginSkinGUI::FollowGlobalSkin() {
    const CCharString path = GetGlobalSkinFile();
    CAutoLock hold(m_settingsLock);
    if (m_useGlobalSkin || m_skinFile.IsEmpty())
        SetSkin(path.GetString(), true);
}

// The document.

bool CAudioPluginSkinGUI::Serialize(Serialization::IWriteDataStream& stream) const {
    bool global;
    CCharString skinFile;
    {
        CAutoLock hold(m_settingsLock);
        global = m_useGlobalSkin;
        skinFile = m_skinFile;
    }
    bool ok = stream.WriteInt("version", kVersion);
    ok = stream.WriteBool("useDefault", global) && ok;
    if (!global)
        ok = stream.WriteString("skinFile", EncodeSkinPath(skinFile).GetString()) && ok;
    ok = stream.WriteBool("changedSincePresetLoaded", m_modified) && ok;
    return stream.WriteObject("skin", m_window) && ok;
}

bool CAudioPluginSkinGUI::DeSerialize(Serialization::IReadDataStream& stream) {
    // The skin first, so that the editor's thread doesn't give its values to the old one.
    if (ReadSkinSettings(stream))
        m_skinChanged = true;
    CSkinStateReader reader(m_window);
    if (!stream.ReadObject("skin", reader) && !stream.IsIncremental())
        m_window.ReadState(Serialization::CMemDataObject());
    // Another skin may have questions for the user, and these must not hold up an instance that is half restored.
    if (m_skinChanged)
        m_host.GetThreadInvoker()->InvokeAsync(new Core::TCommand(this, &CAudioPluginSkinGUI::ApplyRestoredState), true);
    else
        RunOnEditorThread([this] { ApplyRestoredState(); });
    return true;
}

bool CAudioPluginSkinGUI::ReadSkinSettings(Serialization::IReadDataStream& stream) {
    const CCharString previousFile = GetSkinFile();
    const bool previousGlobal = UsesGlobalSkin();

    std::int32_t version = 0;
    stream.ReadInt("version", version);
    bool global = previousGlobal;
    const bool isGiven = stream.ReadBool("useDefault", global);
    CCharString skinFile = global ? GetGlobalSkinFile() : previousFile;
    char* text = nullptr;
    if (!global && (isGiven || stream.IsIncremental()) && stream.ReadString("skinFile", text))
        skinFile = DecodeSkinPath(CCharString(text, true).GetString());
    SetSkin(skinFile.GetString(), global);

    if (version > 0 || stream.IsIncremental()) {
        bool modified = m_modified;
        stream.ReadBool("changedSincePresetLoaded", modified);
        SetModified(modified);
    }
    return global != previousGlobal || !(skinFile == previousFile);
}

void CAudioPluginSkinGUI::ApplyRestoredState() {
    if (m_skinChanged && !LoadSkinOrReport())
        return;
    // The update that this belongs to may not be over.
    if (m_modelUpdates > 0)
        m_window.GetSkinUI().GetSkinModel().SetEnabled(false);
    m_window.ApplyState();
}

CCharString CAudioPluginSkinGUI::EncodeSkinPath(const CCharString& path) const {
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

CCharString CAudioPluginSkinGUI::DecodeSkinPath(const char* encoded) const {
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

// While another thread changes the whole state, the skin must not answer to the first half of it.

void CAudioPluginSkinGUI::BeginModelUpdate() {
    m_window.SuspendTimers(true);
    RunOnEditorThread([this] {
        ++m_modelUpdates;
        m_window.GetSkinUI().GetSkinModel().SetEnabled(false);
        m_window.SuspendTimers(false);
    });
}

void CAudioPluginSkinGUI::EndModelUpdate() {
    RunOnEditorThread([this] {
        if (m_modelUpdates > 0 && --m_modelUpdates == 0 && m_window.IsLoaded())
            m_window.GetSkinUI().GetSkinModel().SetEnabled(true);
    });
}

// Extensions.

bool CAudioPluginSkinGUI::AddActionFactory(const char* name, AppEngine::ICustomActionFactory* factory, bool owned) {
    return m_window.GetModelFactory().AddActionFactory(name, factory, owned);
}

bool CAudioPluginSkinGUI::AddCustomWidgetFactory(const char* name, AppEngine::ICustomWidgetFactory* factory, bool owned) {
    return m_window.GetUIFactory().AddCustomWidgetFactory(name, factory, owned);
}

void CAudioPluginSkinGUI::SetSkinConstant(const char* name, const char* value) {
    m_skinConstants.SetAttribute(name, value);
}

// Choosing another skin.

void CAudioPluginSkinGUI::OnSkinChosen() {
    SetModified(true);
    RecordHistoryState();
    m_stateChangeEvent.Notify();
}

void CAudioPluginSkinGUI::ChangeSkin(const char* path, bool global) {
    const CLife instance = m_instanceLife;
    const bool isAnother = !(GetSkinFile() == path);
    SetSkin(path, global);
    if (isAnother)
        LoadSkinOrReport();
    if (!instance.expired())
        OnSkinChosen();
}

void CAudioPluginSkinGUI::SaveDefaultSettings() {
    if (!m_connections.GetDefaultSettings()->Save())
        GUI::OS::ShowErrorMessage(GetView(), "Could not save global settings.", "Error");
}

void CAudioPluginSkinGUI::SetSkinFile(const char* path) {
    if (GetSkinFile() == Normalize(path))
        return;
    SetSkin(path, false);
    OnSkinChosen();
}

/// Also the skin that is shown is read again: its author may have changed it.
void CAudioPluginSkinGUI::SelectSkinFile(const char* path) {
    const Core::C2DPoint position = m_window.GetPosition();
    SetSkin(path, false);
    if (!LoadSkinOrReport())
        return;
    m_window.SetPosition(position);
    OnSkinChosen();
}

void CAudioPluginSkinGUI::LoadSkinFromFile() {
    if (!IsOpen())
        return;
    const Core::C2DPoint position = m_window.GetPosition();
    const CLife load = BeginSkinLoad();
    if (ChooseSkinFile(load, false)) {
        m_window.SetPosition(position);
        OnSkinChosen();
    } else if (!load.expired() && !m_window.IsLoaded()) {
        LoadSkinOrReport();
    }
}

void CAudioPluginSkinGUI::UseGlobalSkin() {
    if (!UsesGlobalSkin())
        ChangeSkin(GetGlobalSkinFile().GetString(), true);
}

void CAudioPluginSkinGUI::SaveAsGlobalSkin() {
    IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    if (!settings)
        return;
    SetModified(!UsesGlobalSkin());
    const CCharString skinFile = GetSkinFile();
    const bool isNew = !(skinFile == GetGlobalSkinFile());
    settings->SetSkinFile(skinFile.GetString());
    SetSkin(skinFile.GetString(), true);
    m_stateChangeEvent.Notify();
    if (isNew)
        SaveDefaultSettings();
}

int CAudioPluginSkinGUI::ScanSkinFolder(CSkinFolder& folder, const char* path, bool withSubFolders) {
    int count = 0;
    System::CVisitedFolders visited;
    visited.Enter(path);
    System::CDirectoryWalker walker(path);
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        const CCharString entry(walker.GetValue());
        if (entry == "." || entry == "..")
            continue;
        CFilePath fullPath(path);
        fullPath.Append(entry.GetString());
        CCharString name(CFilePath(entry.GetString()).GetFileNameWithoutExtension(), true);
        if (char* first = name.GetBuffer())
            *first = static_cast<char>(std::toupper(static_cast<unsigned char>(*first)));

        if (withSubFolders && CFilePath::IsFolder(fullPath.GetPath())) {
            if (!visited.Enter(fullPath.GetPath()))
                continue;
            CSkinFolder inner(name.GetString());
            const int found = ScanSkinFolder(inner, fullPath.GetPath(), false);
            if (found == 1)
                folder.AddItem({name, inner.GetItems().Get(0).path});
            else if (found > 1)
                folder.AddSubFolder(name.GetString()) = inner;
            count += found;
        } else if (CCharString(CFilePath(entry.GetString()).GetExtension(), true) == kSkinExtension) {
            folder.AddItem({name, fullPath.GetPath()});
            ++count;
        }
    }
    return count;
}

}
