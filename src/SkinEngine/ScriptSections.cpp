#include "SkinEngine/ScriptSections.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace Nexel::AppEngine {

void CScriptSections::AddDrawing(const char* text, const char* ownerName, const std::vector<int>& templateUses,
                                 std::function<void(Core::ICommand*)> take) {
    m_drawings.push_back({text, ownerName ? ownerName : "", templateUses, m_endedEngines, std::move(take)});
}

bool CScriptSections::DeclareObjects(ISkinDynamicObjectsDictionary& objects) {
    bool ok = true;
    for (const auto& [engine, templateUses] : m_engines) {
        if (!m_drawings.empty())
            engine->LoadExtension("OpenGL");
        ok = engine->DeclareObjects(objects) && ok;
    }
    return ok;
}

bool CScriptSections::PublishObjects(ISkinDynamicObjectsDictionary& objects) {
    bool ok = true;
    for (const auto& [engine, templateUses] : m_engines)
        ok = engine->PublishObjects(objects) && ok;
    return ok;
}

bool CScriptSections::Build(Core::IMessageLog& log) {
    bool ok = true;
    for (const auto& [engine, templateUses] : m_engines)
        ok = engine->Build(&log) && ok;
    for (const SDrawing& drawing : m_drawings)
        ok = Build(drawing, log) && ok;
    return ok;
}

bool CScriptSections::Build(const SDrawing& drawing, Core::IMessageLog& log) const {
    const std::size_t following = std::min(drawing.followingEngine, m_engines.size() - 1);
    std::vector<const SEngine*> engines;
    for (std::size_t turn = 0; turn < m_engines.size(); ++turn)
        engines.push_back(&m_engines[turn <= following ? following - turn : turn]);
    std::ranges::stable_sort(engines, std::greater(), [&drawing](const SEngine* each) {
        return std::ranges::mismatch(drawing.templateUses, each->templateUses).in1 - drawing.templateUses.begin();
    });
    const auto found = std::ranges::find_if(engines, [&](const SEngine* each) { return drawing.Compile(*each->engine, nullptr); });
    // Once more, for what the compiler has to say.
    return drawing.Compile(*(found == engines.end() ? engines.front() : *found)->engine, &log);
}

bool CScriptSections::SDrawing::Compile(IAppScriptEngine& engine, Core::IMessageLog* log) const {
    take(engine.CreateCommand(text.c_str(), ownerName.c_str()));
    return engine.Build(log);
}

}
