#pragma once

#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

// Both read a model file into a skin model, on that model's thread, and answer whether all went well. What was built before
// a failure stays in the model. Problems go to the log.

bool LoadModelFile(const char* path, AppEngine::ISkinModel& model, Core::IMessageLog& log);

/// The file also sees the instance and what the other two models have made public; both may be null. They must outlive the
/// model. See ExposePluginObjects for the commands.
bool LoadPluginModelFile(const char* path, AppEngine::ISkinModel& model, const IPluginGUIConnections& connections,
                         Core::IMessageLog& log, Core::ICommand* onChange, Core::ICommand* onModification,
                         AppEngine::ISkinModel* sharedModel, AppEngine::ISkinModel* globalModel);

}
