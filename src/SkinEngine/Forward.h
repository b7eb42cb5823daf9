#pragma once

#include "SkinEngine/model/Forward.h"

namespace Nexel::AppEngine {

class IParserElementHandler;
class CSkinParser;

class IParsedTemplate;
class IParsedTemplateInstance;
class IParsedTemplatesMap;
class CTemplateParser;

class CSkinModelFactory;
class CSkinModelCollectionItemFactory;

class IAppScriptEngine;
class IAppScriptEngineFactory;
class IScriptLoader;

}
