#include "script/ASEventProviderProxy.h"

#include <algorithm>
#include <string>
#include <utility>

#include "SkinEngine/model/RemovedItems.h"
#include "core/IEventProvider.h"
#include "script/ASRuntime.h"
#include "script/ScriptType.h"

namespace Nexel::AppEngineAngelScript {
namespace {

using AngelScriptEngine::CASRuntime;

/// Two functions with the same key are the same for scripts; of a method, its object doesn't count.
std::string GetKey(const asIScriptFunction& callback) {
    const asIScriptFunction* function = callback.GetFuncType() == asFUNC_DELEGATE ? callback.GetDelegateFunction() : &callback;
    return function ? function->GetDeclaration(true, true, true) : "";
}

}

CASEventProviderProxy::CASEventProviderProxy(CASProxyBlock& block, Core::IEventProvider* event)
    : CASProxyBase(block, 11), m_event(event), m_listener(this, &CASEventProviderProxy::OnEvent) {}

void CASEventProviderProxy::Invalidate() {
    if (Core::IEventProvider* event = std::exchange(m_event, nullptr); event && !m_callbacks.empty())
        event->RemoveListener(&m_listener);
    CASRuntime::Release(std::exchange(m_callbacks, {}));
}

void CASEventProviderProxy::Destroy() {
    Invalidate();
    this->~CASEventProviderProxy();
}

CASEventProviderProxy& CASEventProviderProxy::AddCallback(asIScriptFunction* callback) {
    if (!m_event) {
        ReportDeadObject();
        if (callback)
            callback->Release();
    } else if (callback) {
        m_callbacks.push_back(callback);
        if (m_callbacks.size() == 1)
            m_event->AddListener(m_listener);
    }
    return *this;
}

CASEventProviderProxy& CASEventProviderProxy::RemoveCallback(asIScriptFunction* callback) {
    if (!m_event)
        ReportDeadObject();
    if (!callback)
        return *this;
    const auto last = std::find_if(m_callbacks.rbegin(), m_callbacks.rend(),
                                   [key = GetKey(*callback)](const auto* each) { return GetKey(*each) == key; });
    if (m_event && last != m_callbacks.rend()) {
        asIScriptFunction* removed = *last;
        m_callbacks.erase(std::next(last).base());
        if (m_callbacks.empty())
            m_event->RemoveListener(&m_listener);
        removed->Release();
    }
    callback->Release();
    return *this;
}

void CASEventProviderProxy::OnEvent() {
    if (!asGetActiveContext() || m_callbacks.empty())
        return;
    // The script that is running may be one of another section of the skin, with an engine of its own.
    const std::shared_ptr<CASRuntime> runtime = CASRuntime::GetOwner(*m_callbacks.front());
    const CASRuntime::CRun run(runtime, nullptr);
    const AppEngine::CRemovedItems::CWait wait;
    // The functions may add and remove others, and end this proxy's object.
    const std::vector<asIScriptFunction*> callbacks = m_callbacks;
    for (asIScriptFunction* callback : callbacks)
        callback->AddRef();
    for (asIScriptFunction* callback : callbacks)
        if (std::find(m_callbacks.begin(), m_callbacks.end(), callback) != m_callbacks.end())
            runtime->Run(*callback, nullptr, asTYPEID_VOID);
    CASRuntime::Release(callbacks);
}

bool CASEventProviderProxy::Register(asIScriptEngine* engine, const char* className) {
    const char* name = className ? className : GetScriptTypeName();
    if (!CASProxyBase::Register(engine, name))
        return false;
    CScriptType type(*engine, name);
    const bool ok = className || engine->RegisterFuncdef("void CallbackFunc()") >= 0;
    type.Add("Event& opAddAssign(CallbackFunc@ cb)", asMETHOD(CASEventProviderProxy, AddCallback))
        .Add("Event& opSubAssign(CallbackFunc@ cb)", asMETHOD(CASEventProviderProxy, RemoveCallback));
    if (className)
        type.AddConversion(GetScriptTypeName());
    return ok && type.IsOk();
}

}
