#include "plugin/PresetsManager.h"

#include <algorithm>

#include "audio/IFilter.h"
#include "audio/ILegacyPresets.h"
#include "core/DirectoryWalker.h"
#include "core/FilePath.h"
#include "core/IDataStream.h"
#include "core/INamedAttributes.h"
#include "core/ISerializable.h"
#include "core/StringFunctions.h"
#include "core/VisitedFolders.h"
#include "core/XmlDataObject.h"
#include "plugin/AudioPluginDescription.h"
#include "plugin/AudioPluginLegacyPresets.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IPluginInstance.h"
#include "plugin/IStaticSettings.h"
#include "plugin/PluginStateDocument.h"
#include "plugin/XMLPresetFile.h"

namespace Nexel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;
using System::CFilePath;

namespace {

using CPresetFiles = CoreUtilities::TDynamicCollection<CXMLPresetFile, IPreset>;

constexpr const char* kExtension = ".preset";
constexpr const char* kDefaultName = "Default";
constexpr const char* kDefaultFile = "Default.preset";

/// What lies below a folder of presets. Folders come before the files beside them, all else is in the system's order.
struct SScan {
    std::vector<CCharString> files;
    std::vector<CCharString> folders;

    bool operator==(const SScan& other) const = default;
};

/// `banks` receives the position of the first preset of each folder in this one, and that of the files in it.
void ScanPresetFolder(const char* path, Containers::Folder<int>& node, SScan& scan, std::vector<int>* banks,
                      System::CVisitedFolders& visited) {
    visited.Enter(path);
    std::vector<CCharString> folders, files;
    System::CDirectoryWalker walker(path);
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        const CCharString name(walker.GetValue());
        if (name == "." || name == "..")
            continue;
        CFilePath entry(path);
        entry.Append(name.GetString());
        if (visited.Enter(entry.GetPath()))
            folders.push_back(name);
        else if (!CFilePath::IsFolder(entry.GetPath()) && CCharString(CFilePath(name.GetString()).GetExtension(), true) == kExtension)
            files.push_back(entry.GetPath());
    }

    const auto addBank = [&] {
        if (banks)
            banks->push_back(static_cast<int>(scan.files.size()));
    };
    for (const CCharString& name : folders) {
        CFilePath folder(path);
        folder.Append(name.GetString());
        scan.folders.push_back(folder.GetPath());
        addBank();
        ScanPresetFolder(folder.GetPath(), node.AddSubFolder(name.GetString()), scan, nullptr, visited);
    }
    if (!files.empty())
        addBank();
    for (CCharString& file : files) {
        node.AddItem(static_cast<int>(scan.files.size()));
        scan.files.push_back(std::move(file));
    }
}

void FillPresets(CPresetFiles& presets, const SScan& scan, int firstProgram, CPresetsManager& target) {
    presets.SetSize(static_cast<int>(scan.files.size()));
    for (int i = 0; i < presets.GetCount(); ++i) {
        presets.GetItem(i).SetFile(firstProgram + i, scan.files[i].GetString());
        presets.GetItem(i).SetTarget(&target);
    }
}

/// Only the folder itself is searched, not those in it.
IPreset* FindDefault(IPresetsManager::IPresets& presets, const Containers::Folder<int>& folder) {
    for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
        IPreset& preset = presets.Get(folder.GetItems().Get(i));
        if (Core::StrEquals(preset.GetName(), kDefaultName))
            return &preset;
    }
    return nullptr;
}

bool BelongsToUndo(const Containers::INamedAttributes* attributes) {
    return attributes && Core::StrEquals(attributes->GetAttribute("ApplicativeContext"), "Undo");
}

}

struct CPresetsManager::SPresetList {
    SScan scan;
    CPresetFiles presets;
    Containers::Folder<int> folder{"User Presets"};
    /// The first program of every bank after 0.
    std::vector<int> banks;
    IPreset* defaultPreset = nullptr;
};

CPresetsManager::CPresetsManager(IPluginInstance& instance) : m_instance(instance) {
    const int legacyCount = instance.GetProcessor().GetLegacyPresets().GetCount();
    if (legacyCount > 0) {
        m_factoryPresets = std::make_unique<CAudioPluginLegacyPresets>(instance, *this);
        for (int i = 0; i < legacyCount; ++i)
            m_factoryFolder.AddItem(i);
    } else {
        SScan scan;
        System::CVisitedFolders visited;
        ScanPresetFolder(GetDataPath().GetFactoryPresetsFolder(), m_factoryFolder, scan, nullptr, visited);
        auto presets = std::make_unique<CPresetFiles>();
        FillPresets(*presets, scan, 0, *this);
        m_factoryPresets = std::move(presets);
    }
    m_factoryDefault = FindDefault(*m_factoryPresets, m_factoryFolder);
    RescanPresets();
}

CPresetsManager::~CPresetsManager() = default;

const IAudioPluginDataPath& CPresetsManager::GetDataPath() const {
    return m_instance.GetStaticSettings().GetDataPath();
}

CPresetsManager::SPresetList& CPresetsManager::GetUserList() const {
    CAutoLock hold(m_lock);
    return *m_userLists.back();
}

IPreset* CPresetsManager::FindProgram(int index) const {
    const int factoryCount = m_factoryPresets->GetCount();
    IPresets& presets = index < factoryCount ? *m_factoryPresets : GetUserList().presets;
    const int position = index < factoryCount ? index : index - factoryCount;
    return position >= 0 && position < presets.GetCount() ? &presets.Get(position) : nullptr;
}

IPresetsManager::IPresets& CPresetsManager::GetFactoryPresets() {
    return *m_factoryPresets;
}
const IPresetsManager::IPresetsFolder& CPresetsManager::GetFactoryPresetsFolder() const {
    return m_factoryFolder;
}
IPresetsManager::IPresets& CPresetsManager::GetUserPresets() {
    return GetUserList().presets;
}
const IPresetsManager::IPresetsFolder& CPresetsManager::GetUserPresetsFolder() const {
    return GetUserList().folder;
}

void CPresetsManager::RescanPresets() {
    auto list = std::make_unique<SPresetList>();
    CAutoLock hold(m_lock);
    System::CVisitedFolders visited;
    ScanPresetFolder(GetDataPath().GetUserPresetsFolder(), list->folder, list->scan, &list->banks, visited);
    if (!m_userLists.empty() && m_userLists.back()->scan == list->scan)
        return;
    const int firstProgram = m_factoryPresets->GetCount();
    FillPresets(list->presets, list->scan, firstProgram, *this);
    for (int& bank : list->banks)
        bank += firstProgram;
    list->defaultPreset = FindDefault(list->presets, list->folder);
    m_userLists.push_back(std::move(list));
}

char* CPresetsManager::GetCurrentPresetName() const {
    CAutoLock hold(m_lock);
    return m_currentName.Duplicate();
}

char* CPresetsManager::GetCurrentPresetPath() const {
    CAutoLock hold(m_lock);
    return m_currentPath.Duplicate();
}

int CPresetsManager::GetCurrentProgram() const {
    CAutoLock hold(m_lock);
    return m_currentIndex;
}

void CPresetsManager::SetCurrentProgram(int index) {
    {
        CAutoLock hold(m_lock);
        SetProgramNumber(index);
        if (const IPreset* preset = FindProgram(index))
            m_currentName = preset->GetName();
        m_currentPath.Clear();
    }
    m_presetChangeEvent.Notify();
}

void CPresetsManager::SetProgramNumber(int index) {
    CAutoLock hold(m_lock);
    m_currentIndex = index;
    m_failedSteps = 0;
    const std::vector<int>& banks = GetUserList().banks;
    m_currentBank = index < m_factoryPresets->GetCount()
                        ? 0
                        : static_cast<int>(std::upper_bound(banks.begin(), banks.end(), index) - banks.begin());
}

bool CPresetsManager::LoadProgram(int index, const char* path) {
    CAutoLock load(m_loadLock);
    if (!LoadPreset(path))
        return false;
    SetProgramNumber(index);
    m_presetChangeEvent.Notify();
    return true;
}

bool CPresetsManager::SelectPreset(int step) {
    CAutoLock load(m_loadLock);
    IPreset* preset;
    {
        CAutoLock hold(m_lock);
        const int count = m_factoryPresets->GetCount() + GetUserList().presets.GetCount();
        if (count == 0) {
            m_currentIndex = 0;
            return true;
        }
        // Counts as failed until a program has come of it.
        m_failedSteps = m_failedSteps * step > 0 ? m_failedSteps + step : step;
        const bool isListed = m_currentIndex >= 0 && m_currentIndex < count;
        const int from = isListed ? m_currentIndex : step > 0 ? -1 : count;
        preset = FindProgram(((from + m_failedSteps) % count + count) % count);
    }
    return preset->Apply();
}

bool CPresetsManager::SelectPreviousPreset() {
    return SelectPreset(-1);
}
bool CPresetsManager::SelectNextPreset() {
    return SelectPreset(1);
}

void CPresetsManager::SelectMIDIProgram(int bank, int program) {
    if (bank < 0 || program < 0)
        return;
    CAutoLock load(m_loadLock);
    if (bank > 0)
        RescanPresets();
    IPreset* preset = nullptr;
    {
        CAutoLock hold(m_lock);
        const SPresetList& list = GetUserList();
        const int factoryCount = m_factoryPresets->GetCount();
        const int bankCount = static_cast<int>(list.banks.size());
        if (bank > bankCount)
            return;
        const int first = bank == 0 ? 0 : list.banks[bank - 1];
        const int end = bank == 0 ? factoryCount : bank == bankCount ? factoryCount + list.presets.GetCount() : list.banks[bank];
        if (program < end - first)
            preset = FindProgram(first + program);
    }
    if (preset)
        preset->Apply();
}

Core::IEventProvider& CPresetsManager::GetPresetChangeEvent() const {
    return m_presetChangeEvent;
}

bool CPresetsManager::SavePreset(const char* path) {
    if (!path || !*path)
        return false;
    CAutoLock load(m_loadLock);
    {
        CAutoLock hold(m_lock);
        m_currentName.Attach(CFilePath(path).GetFileNameWithoutExtension());
        m_currentPath = path;
    }
    Serialization::CXmlDataObject document(kStateRoot, Serialization::kXmlAttributes);
    const bool saved = (!m_instance.GetSettingsRecord().saveState || m_instance.GetState().Serialize(document)) &&
                       document.SaveFile(path);
    RescanPresets();
    m_presetChangeEvent.Notify();
    return saved;
}

bool CPresetsManager::LoadPreset(const char* path) {
    Serialization::CXmlDataObject document(kStateRoot, Serialization::kXmlAttributes);
    if (!path || !document.LoadFile(path) || !IsStateDocument(document))
        return false;
    CAutoLock load(m_loadLock);
    if (!m_instance.GetState().DeSerialize(document))
        return false;
    {
        CAutoLock hold(m_lock);
        m_currentPath = path;
    }
    m_presetChangeEvent.Notify();
    return true;
}

CCharString CPresetsManager::GetDefaultPresetPath() const {
    CFilePath path(GetDataPath().GetUserPresetsFolder());
    // Without a folder for the user's presets the file would lie wherever the host happens to be.
    if (*path.GetPath())
        path.Append(kDefaultFile);
    return path.GetPath();
}

bool CPresetsManager::SaveDefaultPreset() {
    return SavePreset(GetDefaultPresetPath().GetString());
}

bool CPresetsManager::LoadDefaultPreset() {
    CAutoLock load(m_loadLock);
    IPreset* preset = GetUserList().defaultPreset;
    if (!preset)
        preset = m_factoryDefault;
    if (preset)
        return preset->Apply();
    m_instance.ResetInputsToDefaults();
    return true;
}

void CPresetsManager::DeleteDefaultPreset() {
    CFilePath::DeleteFile(GetDefaultPresetPath().GetString());
    RescanPresets();
}

bool CPresetsManager::WriteCurrentPreset(Serialization::IWriteDataStream& stream) const {
    CCharString name, path;
    {
        CAutoLock hold(m_lock);
        name = m_currentName;
        path = m_currentPath;
    }
    bool ok = stream.WriteString("progName", name.GetString());
    if (BelongsToUndo(stream.GetNamedAttributes()))
        ok &= stream.WriteString("currentPresetFilePath", path.GetString());
    return ok;
}

void CPresetsManager::ReadCurrentPreset(const Serialization::IReadDataStream& stream) {
    const auto read = [&](const char* key, const char* missing, CCharString& text) {
        char* value = nullptr;
        if (stream.ReadString(key, value))
            text.Attach(value);
        else if (!stream.IsIncremental())
            text = missing;
    };
    {
        CAutoLock hold(m_lock);
        read("progName", kDefaultName, m_currentName);
        if (BelongsToUndo(stream.GetNamedAttributes()))
            read("currentPresetFilePath", "", m_currentPath);
        else
            m_currentPath.Clear();
    }
    m_presetChangeEvent.Notify();
}

}
