#pragma once

#include <string>

#include "script/AngelScript.h"

namespace Nexel::AppEngineAngelScript {

/// Adds operations to a script type of the namespace Nx, which is the engine's current one meanwhile.
class CScriptType {
public:
    CScriptType(asIScriptEngine& engine, const char* name);
    ~CScriptType();
    CScriptType(const CScriptType&) = delete;
    CScriptType& operator=(const CScriptType&) = delete;

    /// A member function of the proxy.
    CScriptType& Add(const char* declaration, const asSFuncPtr& method) { return Add(declaration, method, asCALL_THISCALL); }
    /// A function whose last argument is the proxy.
    CScriptType& AddFunction(const char* declaration, const asSFuncPtr& function) {
        return Add(declaration, function, asCALL_CDECL_OBJLAST);
    }
    /// The proxy can also be used as one of the other type.
    CScriptType& AddConversion(const char* typeName);

    bool IsOk() const { return m_ok; }

private:
    CScriptType& Add(const char* declaration, const asSFuncPtr& function, int convention);

    asIScriptEngine& m_engine;
    const char* m_name;
    std::string m_outerNamespace;
    bool m_ok = true;
};

}
