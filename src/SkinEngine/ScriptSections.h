#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "SkinEngine/IAppScriptEngine.h"

namespace Nexel::AppEngine {

/// The script engines of a document that is being read, which the model owns.
///
/// Each MODEL section has its own, so that the names in its scripts are its own. They are all built when the document ends,
/// and so see the model's objects wherever these stand.
class CScriptSections {
public:
    /// `templateUses`: where it stands, see CSkinParser.
    void Add(IAppScriptEngine& engine, const std::vector<int>& templateUses) { m_engines.push_back({&engine, templateUses}); }
    bool IsEmpty() const { return m_engines.empty(); }
    /// The engines that are added from now on are those of the sections to come.
    void EndSection() { m_endedEngines = m_engines.size(); }

    /// The script of a 3D object, which stands in no section but may call the functions of one. `Build` hands `take` a command
    /// of the first engine that can compile it: that of the section which follows, those before it, the nearest first, or
    /// those to come. Sections that come from the same use of a template have precedence. There must be one.
    void AddDrawing(const char* text, const char* ownerName, const std::vector<int>& templateUses,
                    std::function<void(Core::ICommand*)> take);

    // See IAppScriptEngine. True when all have succeeded.
    bool DeclareObjects(ISkinDynamicObjectsDictionary& objects);
    bool PublishObjects(ISkinDynamicObjectsDictionary& objects);
    bool Build(Core::IMessageLog& log);

private:
    struct SEngine {
        IAppScriptEngine* engine;
        std::vector<int> templateUses;
    };

    struct SDrawing {
        std::string text;
        std::string ownerName;
        std::vector<int> templateUses;
        std::size_t followingEngine;
        std::function<void(Core::ICommand*)> take;

        bool Compile(IAppScriptEngine& engine, Core::IMessageLog* log) const;
    };

    bool Build(const SDrawing& drawing, Core::IMessageLog& log) const;

    std::vector<SEngine> m_engines;
    std::size_t m_endedEngines = 0;
    std::vector<SDrawing> m_drawings;
};

}
