#include "SkinEngine/IAppScriptEngine.h"

namespace Nexel::AppEngine {
namespace {

IAppScriptEngineFactory* g_factory = nullptr;

}

void SetDefaultScriptEngineFactory(IAppScriptEngineFactory* factory) {
    g_factory = factory;
}

IAppScriptEngineFactory* GetDefaultScriptEngineFactory() {
    return g_factory;
}

}
