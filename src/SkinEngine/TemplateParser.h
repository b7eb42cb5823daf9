#pragma once

#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/TextMap.h"
#include "SkinEngine/IParsedTemplate.h"

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AppEngine {

class CTemplateNode;
class CTemplateRootNode;

/// Records elements as templates, by name.
class CTemplateParser {
public:
    /// `rootElement`: what templates are written as, so that one inside another is part of it. `innerContent`: the element
    /// that marks the place for what a use of the template holds. Either may be null, as may the log.
    CTemplateParser(const char* rootElement, const char* innerContent, Core::IMessageLog* log);
    ~CTemplateParser();
    CTemplateParser(const CTemplateParser&) = delete;
    CTemplateParser& operator=(const CTemplateParser&) = delete;

    /// The template is named by the attribute "id"; the others are its parameters, with their defaults. Until `EndTemplate`
    /// elements belong to it. They belong nowhere when this fails, since the name is missing or taken.
    bool BeginTemplate(const Containers::IConstNamedAttributes& attributes);
    void EndTemplate();

    void StartElement(const char* name, const Containers::IConstNamedAttributes& attributes);
    void EndElement(const char* name);

    void Clear();

    IParsedTemplatesMap& GetTemplatesMap();

private:
    class CTemplatesMap;

    Core::IMessageLog* m_log;
    Core::CCharString m_rootElement;
    Core::CCharString m_innerContent;
    std::unique_ptr<CTemplatesMap> m_templates;
    /// The template itself first, then the elements that are open in it.
    std::vector<CTemplateNode*> m_openNodes;
    bool m_hasInnerContent = false;
    /// Templates that are open inside the recorded one.
    int m_innerTemplates = 0;
};

}
