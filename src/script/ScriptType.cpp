#include "script/ScriptType.h"

namespace Nexel::AppEngineAngelScript {
namespace {

void* GetSelf(void* proxy) {
    return proxy;
}

}

CScriptType::CScriptType(asIScriptEngine& engine, const char* name)
    : m_engine(engine), m_name(name), m_outerNamespace(engine.GetDefaultNamespace()) {
    m_engine.SetDefaultNamespace("Nx");
}

CScriptType::~CScriptType() {
    m_engine.SetDefaultNamespace(m_outerNamespace.c_str());
}

CScriptType& CScriptType::Add(const char* declaration, const asSFuncPtr& function, int convention) {
    m_ok = m_engine.RegisterObjectMethod(m_name, declaration, function, asDWORD(convention)) >= 0 && m_ok;
    return *this;
}

CScriptType& CScriptType::AddConversion(const char* typeName) {
    const std::string name(typeName);
    // The library takes the first for handles and values, and the second for references that a function expects.
    return AddFunction((name + "& opImplConv()").c_str(), asFUNCTION(GetSelf))
        .AddFunction((name + "@+ opImplCast()").c_str(), asFUNCTION(GetSelf));
}

}
