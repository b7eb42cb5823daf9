#include "script/ASProxyBase.h"

#include <utility>

#include "script/ScriptException.h"
#include "script/ScriptType.h"

namespace Nexel::AppEngineAngelScript {

CASProxyBase::CASProxyBase(CASProxyBlock& block, int kind) : m_kind(kind), m_block(&block) {
    block.m_proxies.push_back(this);
}

void CASProxyBase::AddRef() {
    m_block->AddRef();
}
void CASProxyBase::Release() {
    m_block->Release();
}

void CASProxyBase::ReportDeadObject() {
    AngelScriptEngine::ThrowInScript("Dead object access");
}

bool CASProxyBase::Register(asIScriptEngine* engine, const char* className) {
    if (!engine)
        return false;
    const char* name = className ? className : GetScriptTypeName();
    CScriptType type(*engine, name);
    const bool ok =
        engine->RegisterObjectType(name, 0, asOBJ_REF) >= 0 &&
        engine->RegisterObjectBehaviour(name, asBEHAVE_ADDREF, "void f()", asMETHOD(CASProxyBase, AddRef), asCALL_THISCALL) >= 0 &&
        engine->RegisterObjectBehaviour(name, asBEHAVE_RELEASE, "void f()", asMETHOD(CASProxyBase, Release), asCALL_THISCALL) >= 0;
    if (className)
        type.AddConversion(GetScriptTypeName());
    return ok && type.IsOk();
}

void CASProxyBlock::Release() {
    if (--m_references > 0)
        return;
    // Ending a proxy may make scripts let go of others.
    m_references = 1;
    Clear();
    delete this;
}

void CASProxyBlock::Clear() {
    InvalidateProxies();
    for (CASProxyBase* proxy : std::exchange(m_proxies, {}))
        proxy->Destroy();
    Reallocate(0);
}

void CASProxyBlock::InvalidateProxies() {
    for (std::size_t index = 0; index < m_proxies.size(); ++index)
        m_proxies[index]->Invalidate();
    m_holds.clear();
}

void CASProxyBlock::AddHold(DataModel::CObjectHold hold) {
    if (hold)
        m_holds.push_back(std::move(hold));
}

void CASProxyBlock::Reallocate(int size) {
    m_size = size > 0 ? size : 0;
    m_memory.reset(m_size ? new std::byte[std::size_t(m_size)] : nullptr);
}

}
