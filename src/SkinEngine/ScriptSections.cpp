#include "SkinEngine/ScriptSections.h"

#include <algorithm>
#include <utility>

namespace Nexel::AppEngine {

void CScriptSections::AddDrawing(const char* text, const char* ownerName, std::function<void(Core::ICommand*)> take) {
    m_drawings.push_back({text, ownerName ? ownerName : "", m_endedEngines, std::move(take)});
}

bool CScriptSections::DeclareObjects(ISkinDynamicObjectsDictionary& objects) {
    bool ok = true;
    for (IAppScriptEngine* engine : m_engines) {
        if (!m_drawings.empty())
            engine->LoadExtension("OpenGL");
        ok = engine->DeclareObjects(objects) && ok;
    }
    return ok;
}

bool CScriptSections::PublishObjects(ISkinDynamicObjectsDictionary& objects) {
    bool ok = true;
    for (IAppScriptEngine* engine : m_engines)
        ok = engine->PublishObjects(objects) && ok;
    return ok;
}

bool CScriptSections::Build(Core::IMessageLog& log) {
    bool ok = true;
    for (IAppScriptEngine* engine : m_engines)
        ok = engine->Build(&log) && ok;
    for (const SDrawing& drawing : m_drawings)
        ok = Build(drawing, log) && ok;
    return ok;
}

bool CScriptSections::Build(const SDrawing& drawing, Core::IMessageLog& log) const {
    const std::size_t following = std::min(drawing.followingEngine, m_engines.size() - 1);
    std::size_t chosen = following;
    for (std::size_t turn = 0; turn < m_engines.size(); ++turn) {
        const std::size_t index = turn <= following ? following - turn : turn;
        if (drawing.Compile(*m_engines[index], nullptr)) {
            chosen = index;
            break;
        }
    }
    // Once more, for what the compiler has to say.
    return drawing.Compile(*m_engines[chosen], &log);
}

bool CScriptSections::SDrawing::Compile(IAppScriptEngine& engine, Core::IMessageLog* log) const {
    take(engine.CreateCommand(text.c_str(), ownerName.c_str()));
    return engine.Build(log);
}

}
