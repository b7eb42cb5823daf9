#pragma once

#include "core/IDisconnect.h"
#include "SkinEngine/model/Forward.h"

namespace Nexel::Core {
class ICommand;
class IMessageLog;
}

namespace Nexel::AppEngine {

/// Takes the scripts of a skin. All answer whether they succeeded, and report problems to the log.
class IScriptLoader {
public:
    virtual bool AddScriptFile(const char* path, Core::IMessageLog* log) = 0;
    /// The name is for messages.
    virtual bool AddScriptSection(const char* name, const char* text, Core::IMessageLog* log) = 0;
    virtual bool LoadExtension(const char* name) = 0;
    /// Compiles everything that was added, and the commands of the engine.
    virtual bool Build(Core::IMessageLog* log) = 0;
    virtual ~IScriptLoader() = default;
};

/// Runs the scripts of one skin model.
class IAppScriptEngine : public virtual Core::IDisconnect, public virtual IScriptLoader {
public:
    /// A command that runs the text, in which the word "this" stands for the owner when it has a name. It belongs to the
    /// engine and does nothing before `Build`. Null when there can be none.
    virtual Core::ICommand* CreateCommand(const char* text, const char* ownerName) = 0;

    /// Tells the names and kinds of the objects that scripts will see.
    virtual bool DeclareObjects(ISkinDynamicObjectsDictionary& objects) = 0;
    /// Gives scripts the objects themselves. The dictionary must outlive the engine or its `Disconnect`.
    virtual bool PublishObjects(ISkinDynamicObjectsDictionary& objects) = 0;
};

class IAppScriptEngineFactory {
public:
    /// Owned by the caller; null when there can be none.
    virtual IAppScriptEngine* Create() = 0;
    virtual ~IAppScriptEngineFactory() = default;
};

/// What skins get unless their model factory is given another one. The script engine registers itself while the module
/// loads; it is not owned. Without one, skins have no scripts.
void SetDefaultScriptEngineFactory(IAppScriptEngineFactory* factory);
IAppScriptEngineFactory* GetDefaultScriptEngineFactory();

}
