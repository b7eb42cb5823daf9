#include "plugin/AudioPluginModel.h"

#include <map>
#include <string>
#include <utility>

#include "SkinEngine/model/ModelState.h"
#include "SkinEngine/model/SkinModel.h"
#include "core/FilePath.h"
#include "core/MemDataObject.h"
#include "core/MemMessageLog.h"
#include "core/NeverDestroyed.h"
#include "datamodel/ChangeCause.h"
#include "plugin/GlobalModelAutoLoadSaveUtility.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/LoadModelFile.h"

namespace Nexel::Audio::Plugin {
namespace {

using AppEngine::CSkinModel;
using CModelPointer = std::shared_ptr<CSkinModel>;

/// The models that all instances of the process share, by file. For the model thread.
std::map<std::string, std::weak_ptr<CSkinModel>>& GetSharedModels() {
    static Core::TNeverDestroyed<std::map<std::string, std::weak_ptr<CSkinModel>>> models;
    return models.Get();
}

/// `read(model, log)`. Null when it reports any error.
template <class Read>
CModelPointer LoadModel(System::CMessageLoop& thread, Read read) {
    CoreUtilities::CMemMessageLog log;
    auto model = std::make_shared<CSkinModel>(thread.GetTimerSerializer(), thread, &log);
    read(*model, log);
    // However long that took, all timers begin together.
    thread.GetTimerSerializer().ResetCounters();
    model->SetMessageLog(nullptr);
    return log.GetCount(Core::IMessageLog::Error) > 0 ? nullptr : model;
}

/// The model that another instance has loaded from the file, or a new one, for which `onLoaded(model)` is called.
template <class OnLoaded>
CModelPointer GetSharedModel(System::CMessageLoop& thread, const char* path, OnLoaded onLoaded) {
    std::weak_ptr<CSkinModel>& entry = GetSharedModels()[path];
    if (CModelPointer model = entry.lock())
        return model;
    const CModelPointer model = LoadModel(thread,
                                          [path](CSkinModel& target, Core::IMessageLog& log) { LoadModelFile(path, target, log); });
    if (model)
        onLoaded(*model);
    entry = model;
    return model;
}

void KeepValues(CSkinModel& model, const char* modelPath, const char* folder) {
    if (!*folder || !System::CFilePath::CreateFolderRecursive(folder))
        return;
    const Core::CCharString modelFile(System::CFilePath(modelPath).GetFileName(), true);
    Core::CCharString name(GetStorageName(model, modelFile.GetString()));
    name.Append(".xml");
    System::CFilePath file(folder);
    file.Append(name.GetString());
    model.AddDestroyable(new CoreUtilities::TDestroyAdapter(new CGlobalModelAutoLoadSaveUtility(model, file.GetPath())));
}

/// Under which the instance's own model lies in the saved state.
const char* GetStateName(const CSkinModel& model) {
    return GetStorageName(model, "model");
}

}

CAudioPluginModel::CAudioPluginModel() = default;

CAudioPluginModel::~CAudioPluginModel() {
    CAudioPluginModel::Connect(nullptr);
}

template <class Function>
void CAudioPluginModel::RunOnModelThread(Function function) const {
    struct CRun : Core::ICommand {
        explicit CRun(Function& function) : function(function) {}
        void Execute() override { function(); }
        Function& function;
    } run(function);
    m_modelThread.Get()->Invoke(&run, false);
}

void CAudioPluginModel::Connect(const IPluginGUIConnections* connections) {
    m_connections.Assign(connections);
    const IAudioPluginDataPath* paths = m_connections.GetDataPath();
    const auto getFile = [paths](const char* (IAudioPluginDataPath::*get)() const) {
        const char* path = paths ? (paths->*get)() : "";
        return System::CFilePath::Exists(path) ? path : nullptr;
    };
    const char* globalFile = getFile(&IAudioPluginDataPath::GetGlobalModelFilePath);
    const char* sharedFile = getFile(&IAudioPluginDataPath::GetSharedModelFilePath);
    const char* pluginFile = getFile(&IAudioPluginDataPath::GetModelFilePath);
    // Without a model nobody needs the thread.
    if (!globalFile && !sharedFile && !pluginFile && !m_globalModel && !m_sharedModel && !m_pluginModel)
        return;

    RunOnModelThread([&] {
        System::CMessageLoop& thread = *m_modelThread.Get();
        // It may hold objects of the others.
        SetPluginModel(nullptr);
        if (!connections) {
            SetSharedModel(nullptr);
            m_globalModel.reset();
            std::erase_if(GetSharedModels(), [](const auto& entry) { return entry.second.expired(); });
            return;
        }
        if (!m_globalModel && globalFile)
            m_globalModel = Plugin::GetSharedModel(
                thread, globalFile, [&](CSkinModel& model) { KeepValues(model, globalFile, paths->GetGlobalDataFolder()); });
        if (!m_sharedModel && sharedFile)
            SetSharedModel(Plugin::GetSharedModel(thread, sharedFile, [](CSkinModel&) {}));
        if (pluginFile)
            SetPluginModel(LoadModel(thread, [&](CSkinModel& model, Core::IMessageLog& log) {
                LoadPluginModelFile(pluginFile, model, m_connections, log, &m_stateChange.notify, &m_modification.notify,
                                    m_sharedModel.get(), m_globalModel.get());
            }));
    });
}

void CAudioPluginModel::Listen(CSkinModel& model, bool listen) {
    const auto set = [listen](Core::IEventProvider& event, SRelay& relay) {
        if (listen)
            event.AddListener(relay.notify);
        else
            event.RemoveListener(&relay.notify);
    };
    set(model.GetStateChangeEvent(), m_stateChange);
    set(model.GetTrackedStateChangeEvent(), m_modification);
}

void CAudioPluginModel::SetSharedModel(CModelPointer model) {
    if (m_sharedModel)
        Listen(*m_sharedModel, false);
    m_sharedModel = std::move(model);
    if (m_sharedModel)
        Listen(*m_sharedModel, true);
}

void CAudioPluginModel::SetPluginModel(CModelPointer model) {
    if (m_pluginModel) {
        Listen(*m_pluginModel, false);
        m_pluginModel->GetEnableChangeEvent().RemoveListener(&m_enableChange.notify);
    }
    m_pluginModel = std::move(model);
    m_hasPluginModel = m_pluginModel != nullptr;
    if (m_pluginModel) {
        Listen(*m_pluginModel, true);
        m_pluginModel->GetEnableChangeEvent().AddListener(m_enableChange.notify);
    }
}

bool CAudioPluginModel::IsEnabled() const {
    bool enabled = true;
    WithPluginModel([&](const CSkinModel& model) { enabled = model.IsEnabled(); });
    return enabled;
}

void CAudioPluginModel::SetEnabled(bool enabled) {
    WithPluginModel([=](CSkinModel& model) {
        const DataModel::CChangeCause restored(DataModel::ECause::State);
        model.SetEnabled(enabled);
        if (enabled)
            return;
        // The state that comes may not tell of every value. The others are to stay as they are, too.
        AppEngine::CModelState present;
        model.SaveState(present);
        model.LoadState(present, true);
    });
}

template <class Function>
void CAudioPluginModel::WithPluginModel(Function function) const {
    if (!m_hasPluginModel)
        return;
    RunOnModelThread([&] {
        if (m_pluginModel)
            function(*m_pluginModel);
    });
}

AppEngine::ISkinModel* CAudioPluginModel::GetPluginModel() const {
    return m_pluginModel.get();
}
AppEngine::ISkinModel* CAudioPluginModel::GetSharedModel() const {
    return m_sharedModel.get();
}
AppEngine::ISkinModel* CAudioPluginModel::GetGlobalModel() const {
    return m_globalModel.get();
}

void CAudioPluginModel::EndGlides() const {
    WithPluginModel([](CSkinModel& model) { model.GetGlides().End(); });
}

bool CAudioPluginModel::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = true;
    WithPluginModel([&](const CSkinModel& model) { ok = stream.WriteObject(GetStateName(model), model); });
    return ok;
}

bool CAudioPluginModel::DeSerialize(Serialization::IReadDataStream& stream) {
    bool fits = true;
    WithPluginModel([&](CSkinModel& model) {
        const unsigned limitsMet = model.GetLimitsMet();
        const bool read = stream.ReadObject(GetStateName(model), model);
        fits = model.GetLimitsMet() == limitsMet;
        // What a whole document lacks goes back to its default; one that only tells of changes has none to tell.
        if (!read && fits && !stream.IsIncremental())
            model.DeSerialize(*std::make_unique<Serialization::CMemDataObject>());
    });
    return fits;
}

}
