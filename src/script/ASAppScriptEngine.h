#pragma once

#include <list>
#include <optional>
#include <string>

#include "SkinEngine/IAppScriptEngine.h"
#include "core/Command.h"
#include "script/ASCommand.h"
#include "script/ASEngine.h"
#include "script/ObjectPublication.h"

namespace Nexel::AppEngineAngelScript {

/// The scripts of a skin, which see the objects of its model by their names: `dsp.gain = dsp.gain + 1;`
///
/// Use it in this order: add scripts and create commands, `DeclareObjects`, `PublishObjects`, `Build`. Commands that come later
/// are compiled by the next `Build`; scripts cannot come later. The logs that are given are for the compiler; what fails while
/// commands run is not reported.
class CASAppScriptEngine : public AppEngine::IAppScriptEngine {
public:
    CASAppScriptEngine();
    ~CASAppScriptEngine() override;
    CASAppScriptEngine(const CASAppScriptEngine&) = delete;
    CASAppScriptEngine& operator=(const CASAppScriptEngine&) = delete;

    /// Starts from scratch. Nothing works before it.
    bool Initialize();

    /// Forgets the objects and the scripts. The commands stay and do nothing.
    void Disconnect() override;

    Core::ICommand* CreateCommand(const char* text, const char* ownerName) override;
    bool DeclareObjects(AppEngine::ISkinDynamicObjectsDictionary& objects) override;
    bool PublishObjects(AppEngine::ISkinDynamicObjectsDictionary& objects) override;

    bool AddScriptFile(const char* path, Core::IMessageLog* log) override;
    bool AddScriptSection(const char* name, const char* text, Core::IMessageLog* log) override;
    bool LoadExtension(const char* name) override;
    bool Build(Core::IMessageLog* log) override;

private:
    struct SCommand {
        AngelScriptEngine::CASCommand command;
        /// Until it is compiled.
        std::string text;
        bool isPending;
    };

    // Around changes of collections; the objects are published anew after the last one.
    void BeginUpdate() { ++m_updateDepth; }
    void EndUpdate();

    AngelScriptEngine::CASEngine m_engine;
    Core::TCommand<CASAppScriptEngine> m_beginUpdate{this, &CASAppScriptEngine::BeginUpdate};
    Core::TCommand<CASAppScriptEngine> m_endUpdate{this, &CASAppScriptEngine::EndUpdate};
    CObjectPublication m_publication{m_beginUpdate, m_endUpdate};
    AppEngine::ISkinDynamicObjectsDictionary* m_objects = nullptr;
    CASProxyBlock* m_block = nullptr;
    int m_blockSize = 0;
    int m_updateDepth = 0;
    /// Whether the module has compiled, once that was tried.
    std::optional<bool> m_isBuilt;
    /// A list, since callers keep the addresses.
    std::list<SCommand> m_commands;
};

/// All skins get their engines from one that this layer registers when it is loaded.
class CASAppScriptEngineFactory : public AppEngine::IAppScriptEngineFactory {
public:
    AppEngine::IAppScriptEngine* Create() override;
};

}
