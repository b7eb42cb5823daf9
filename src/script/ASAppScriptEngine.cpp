#include "script/ASAppScriptEngine.h"

#include <memory>
#include <string_view>
#include <utility>

#include "script/ASCollectionProxy.h"
#include "script/ASEventProviderProxy.h"
#include "script/ASValueProxies.h"
#include "script/ObjectNameNode.h"

namespace Nexel::AppEngineAngelScript {
namespace {

bool IsWordCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

/// An object's name as scripts write it.
std::string GetScriptPath(std::string_view name) {
    std::string path;
    for (std::size_t start = 0; start <= name.size();) {
        const std::size_t end = std::min(name.find('.', start), name.size());
        path += GetScriptName(name.substr(start, end - start));
        if (end < name.size())
            path += '.';
        start = end + 1;
    }
    return path;
}

/// Puts the owner in the place of each whole word "this", wherever it stands.
std::string ReplaceThis(std::string_view text, const std::string& owner) {
    constexpr std::string_view word = "this";
    std::string result;
    std::size_t copied = 0;
    for (std::size_t at = text.find(word); at != text.npos; at = text.find(word, at + word.size())) {
        const std::size_t end = at + word.size();
        if ((at > 0 && IsWordCharacter(text[at - 1])) || (end < text.size() && IsWordCharacter(text[end])))
            continue;
        result.append(text.substr(copied, at - copied)).append(owner);
        copied = end;
    }
    return result.append(text.substr(copied));
}

}

CASAppScriptEngine::CASAppScriptEngine() = default;

CASAppScriptEngine::~CASAppScriptEngine() {
    CASAppScriptEngine::Disconnect();
}

bool CASAppScriptEngine::Initialize() {
    Disconnect();
    if (!m_engine.Initialize())
        return false;
    AngelScript::asIScriptEngine* engine = m_engine.GetEngine();
    return CASProxyBase::Register(engine) && CASEventProviderProxy::Register(engine) && CASConstCaptureParamProxy::Register(engine) &&
           CASCaptureParamProxy::Register(engine) && CASConstCaptureCurveProxy::Register(engine) &&
           CASCaptureCurveProxy::Register(engine) && CASConstCaptureSurfaceProxy::Register(engine) &&
           CASCaptureSurfaceProxy::Register(engine) && CASConstCaptureStringProxy::Register(engine) &&
           CASCaptureStringProxy::Register(engine) && CASConstActionProxy::Register(engine);
}

void CASAppScriptEngine::Disconnect() {
    for (SCommand& each : m_commands) {
        each.command.SetScript(nullptr, false);
        each.isPending = false;
    }
    m_objects = nullptr;
    CASProxyBlock* block = std::exchange(m_block, nullptr);
    if (block)
        block->InvalidateProxies();
    m_blockSize = 0;
    m_updateDepth = 0;
    m_isBuilt.reset();
    m_publication.Clear();
    m_engine.Clear();
    // Only now: the destructors of scripts run as the engine ends, and a script may have called this. Both still refer to the proxies.
    if (block)
        AngelScriptEngine::CallAfterScripts([block] { block->Release(); });
}

Core::ICommand* CASAppScriptEngine::CreateCommand(const char* text, const char* ownerName) {
    const std::string_view script = text ? text : "", owner = ownerName ? ownerName : "";
    m_commands.emplace_back(AngelScriptEngine::CASCommand(),
                            owner.empty() ? std::string(script) : ReplaceThis(script, GetScriptPath(owner)), true);
    return &m_commands.back().command;
}

bool CASAppScriptEngine::DeclareObjects(AppEngine::ISkinDynamicObjectsDictionary& objects) {
    if (AngelScript::asIScriptEngine* engine = m_engine.GetEngine())
        m_blockSize = m_publication.Declare(*engine, CObjectNameNode(objects));
    return true;
}

bool CASAppScriptEngine::PublishObjects(AppEngine::ISkinDynamicObjectsDictionary& objects) {
    AngelScript::asIScriptEngine* engine = m_engine.GetEngine();
    if (!engine)
        return true;
    m_objects = &objects;
    if (m_block)
        m_block->Release();
    m_block = new CASProxyBlock(m_blockSize);
    m_publication.Instantiate(*engine, CObjectNameNode(objects), *m_block);
    return true;
}

bool CASAppScriptEngine::AddScriptFile(const char* path, Core::IMessageLog* log) {
    return m_engine.AddScriptFile(path, log);
}

bool CASAppScriptEngine::AddScriptSection(const char* name, const char* text, Core::IMessageLog* log) {
    return m_engine.AddScriptSection(name, text, log);
}

bool CASAppScriptEngine::LoadExtension(const char* name) {
    return m_engine.LoadExtension(name);
}

bool CASAppScriptEngine::Build(Core::IMessageLog* log) {
    if (!m_isBuilt.has_value())
        m_isBuilt = m_engine.Build(log);
    if (m_isBuilt != true)
        return false;
    bool ok = true;
    for (SCommand& each : m_commands) {
        if (!std::exchange(each.isPending, false))
            continue;
        AngelScriptEngine::IASScript* script = m_engine.Compile(std::exchange(each.text, {}).c_str(), log);
        each.command.SetScript(script, true);
        ok = script && ok;
    }
    return ok;
}

void CASAppScriptEngine::EndUpdate() {
    if (m_updateDepth == 0 || --m_updateDepth > 0 || !m_objects || !m_block)
        return;
    m_publication.Refresh(CObjectNameNode(*m_objects), *m_block);
}

AppEngine::IAppScriptEngine* CASAppScriptEngineFactory::Create() {
    auto engine = std::make_unique<CASAppScriptEngine>();
    return engine->Initialize() ? engine.release() : nullptr;
}

namespace {

CASAppScriptEngineFactory g_factory;
[[maybe_unused]] const bool g_isRegistered = (AppEngine::SetDefaultScriptEngineFactory(&g_factory), true);

}

}
