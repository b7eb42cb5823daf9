#include "plugin/LoadModelFile.h"

#include "SkinEngine/model/IModelFileReader.h"
#include "SkinEngine/model/ISkinModel.h"
#include "SkinEngine/model/ModelMerging.h"
#include "core/IMessageLog.h"
#include "plugin/ExposePluginObjects.h"

namespace Nexel::Audio::Plugin {
namespace {

std::unique_ptr<AppEngine::IModelFileReader> CreateReader(AppEngine::ISkinModel& model, Core::IMessageLog& log) {
    if (AppEngine::IModelFileReaderFactory* factory = AppEngine::GetModelFileReaderFactory())
        return factory->Create(model, log);
    log.Log(Core::IMessageLog::Error, "This plug-in cannot read model files.", 0);
    return nullptr;
}

}

bool LoadModelFile(const char* path, AppEngine::ISkinModel& model, Core::IMessageLog& log) {
    const auto reader = CreateReader(model, log);
    return reader && reader->PreParse(path) && reader->Parse(path);
}

bool LoadPluginModelFile(const char* path, AppEngine::ISkinModel& model, const IPluginGUIConnections& connections,
                         Core::IMessageLog& log, Core::ICommand* onChange, Core::ICommand* onModification,
                         AppEngine::ISkinModel* sharedModel, AppEngine::ISkinModel* globalModel) {
    const auto reader = CreateReader(model, log);
    if (!reader)
        return false;
    DefinePluginConstants(connections, reader->GetVariables());
    if (!reader->PreParse(path))
        return false;

    const AppEngine::ISkinModelExposure* usedNames = &model.GetUsedNames();
    ExposePluginObjects(connections, model, usedNames, onChange, onModification, nullptr, nullptr, false);
    for (AppEngine::ISkinModel* other : {sharedModel, globalModel})
        if (other)
            AppEngine::MergeModel(model, *other, usedNames);
    return reader->Parse(path);
}

}
