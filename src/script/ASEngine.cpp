#include "script/ASEngine.h"

#include <cstring>
#include <utility>

#include "script/ASRuntime.h"

namespace Nexel::AngelScriptEngine {

/// The runtime outlives the call, whatever becomes of the engine during it.
template <class F>
auto CASEngine::Call(Core::IMessageLog* log, F function) -> decltype(function(std::declval<CASRuntime&>())) {
    const std::shared_ptr<CASRuntime> runtime = m_runtime;
    if (!runtime)
        return decltype(function(*runtime))();
    const CASRuntime::CRun run(runtime, log);
    return function(*runtime);
}

CASEngine::CASEngine(Core::IMessageLog* log) : m_log(log) {}

CASEngine::~CASEngine() {
    CASEngine::Clear();
}

void CASEngine::Clear() {
    if (const std::shared_ptr<CASRuntime> runtime = std::exchange(m_runtime, nullptr))
        runtime->Retire();
}

bool CASEngine::Initialize(Core::IMessageLog* log) {
    Clear();
    m_runtime = std::make_shared<CASRuntime>(m_log);
    return Call(log, [](CASRuntime& runtime) { return runtime.Initialize(); });
}

void CASEngine::SetMessageLog(Core::IMessageLog* log) {
    m_log = log;
    if (m_runtime)
        m_runtime->SetMessageLog(log);
}

asIScriptEngine* CASEngine::GetEngine() const {
    return m_runtime ? m_runtime->GetEngine() : nullptr;
}
asIScriptContext* CASEngine::GetContext() const {
    return m_runtime ? m_runtime->GetContext() : nullptr;
}
asIScriptModule* CASEngine::GetModule() const {
    return m_runtime ? m_runtime->GetModule() : nullptr;
}

bool CASEngine::LoadExtension(const char* name) {
    return name && std::strcmp(name, "OpenGL") == 0 && Call(nullptr, [](CASRuntime& runtime) { return runtime.LoadOpenGL(); });
}

bool CASEngine::StartNewModule(const char* name, Core::IMessageLog* log) {
    return Call(log, [=](CASRuntime& runtime) { return runtime.StartNewModule(name); });
}

bool CASEngine::AddScriptFile(const char* path, Core::IMessageLog* log) {
    return path && Call(log, [=](CASRuntime& runtime) { return runtime.AddFile(path); });
}

bool CASEngine::AddScriptSection(const char* name, const char* text, Core::IMessageLog* log) {
    return Call(log, [=](CASRuntime& runtime) { return runtime.AddSection(name ? name : "", text ? text : ""); });
}

bool CASEngine::Build(Core::IMessageLog* log) {
    return Call(log, [](CASRuntime& runtime) { return runtime.Build(); });
}

bool CASEngine::RegisterGlobalProperty(const char* declaration, void* address, Core::IMessageLog* log) {
    return Call(log, [=](CASRuntime& runtime) {
        return runtime.GetEngine() && runtime.GetEngine()->RegisterGlobalProperty(declaration, address) >= 0;
    });
}

IASScript* CASEngine::Compile(const char* text, Core::IMessageLog* log) {
    return Compile(text, asTYPEID_VOID, log);
}

IASScript* CASEngine::Compile(const char* text, int typeId, Core::IMessageLog* log) {
    return Call(log, [=](CASRuntime& runtime) { return runtime.CompileScript(text, typeId); });
}

bool CASEngine::Execute(const char* text, Core::IMessageLog* log) {
    return Evaluate(text, nullptr, asTYPEID_VOID, log);
}

bool CASEngine::Evaluate(const char* text, void* result, int typeId, Core::IMessageLog* log) {
    return Call(log, [=](CASRuntime& runtime) { return runtime.RunText(text, result, typeId) == asEXECUTION_FINISHED; });
}

void CASEngine::CollectGarbageStep() {
    CollectGarbage(asGC_ONE_STEP);
}
void CASEngine::CollectGarbage() {
    CollectGarbage(asGC_FULL_CYCLE);
}

void CASEngine::CollectGarbage(unsigned flags) {
    Call(nullptr, [=](CASRuntime& runtime) { return runtime.CollectGarbage(flags); });
}

}
