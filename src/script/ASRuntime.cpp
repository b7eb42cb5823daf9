#include "script/ASRuntime.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <new>
#include <stdexcept>
#include <utility>

#include "core/FileContent.h"
#include "core/IMessageLog.h"
#include "datamodel/ChangeCause.h"
#include "script/ScriptAssertions.h"
#include "script/ScriptGarbage.h"
#include "script/ScriptNesting.h"
#include "script/ScriptOpenGL.h"
#include <angelscript/scriptarray.h>
#include <angelscript/scriptdictionary.h>
#include <angelscript/scriptfile.h>
#include <angelscript/scripthandle.h>
#include <angelscript/scriptmath.h>
#include <angelscript/scriptstdstring.h>

namespace Nexel::AngelScriptEngine {
namespace {

thread_local CASRuntime::CRun* t_outermostRun = nullptr;

/// Where endless recursion ends: the bytes for the variables of one script, the calls within it, and those from scripts to the
/// application and back, which take the thread's own stack.
constexpr asPWORD kMaxStackSize = 64 << 20;
constexpr asPWORD kMaxCalls = 100000;
constexpr asPWORD kMaxNestedCalls = 1000;
/// While a state is restored, which may refuse them.
constexpr int kMaxWrites = 100000;
constexpr const char* kTooManyWrites = "Too many writes while a state is restored";

/// The library's own preparation for several threads, once for each process.
class CLibrary {
public:
    static void Prepare() { static const CLibrary library; }

private:
    CLibrary() { asPrepareMultithread(); }
    ~CLibrary() { asUnprepareMultithread(); }
};

void RegisterAddOns(asIScriptEngine* engine) {
    // The first engine makes the store of string constants that all share, and the add-on takes no lock for that.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    RegisterStdString(engine);
    RegisterScriptArray(engine, true);
    RegisterStdStringUtils(engine);
    RegisterScriptMath(engine);
    RegisterScriptFile(engine);
    RegisterScriptHandle(engine);
    RegisterScriptAny(engine);
    RegisterScriptDictionary(engine);
}

std::string AddPlace(const std::string& text, const char* section, int row, int column) {
    return section && *section ? text + " in " + section + "(" + std::to_string(row) + ":" + std::to_string(column) + ")" : text;
}

/// What `eval` makes of an expression.
std::string WrapExpression(const std::string& text) {
    if (text.find("return") != std::string::npos)
        return text;
    const std::size_t length = text.size() - text.ends_with(';');
    return "return any(" + text.substr(0, length) + ");";
}

}

/// The engine must not find functions in use when it ends, so it takes them back from the scripts first.
class CASRuntime::CScript : public IASScript {
public:
    /// Takes over the reference.
    CScript(std::shared_ptr<CASRuntime> runtime, asIScriptFunction* function) : m_runtime(std::move(runtime)), m_function(function) {
        m_runtime->m_scripts.insert(this);
    }
    ~CScript() override {
        m_runtime->m_scripts.erase(this);
        Release();
    }
    CScript(const CScript&) = delete;
    CScript& operator=(const CScript&) = delete;

    bool Execute(Core::IMessageLog* log) override { return Run(nullptr, asTYPEID_VOID, log); }

    bool Evaluate(void* result, int typeId, Core::IMessageLog* log) override {
        return m_function && m_function->GetReturnTypeId() == typeId && Run(result, typeId, log);
    }

    void Release() {
        if (!m_function)
            return;
        const CRun run(m_runtime, nullptr);
        std::exchange(m_function, nullptr)->Release();
    }

private:
    bool Run(void* result, int typeId, Core::IMessageLog* log) {
        if (!m_function)
            return false;
        // The script may delete this object.
        const std::shared_ptr<CASRuntime> runtime = m_runtime;
        const CRun run(runtime, log);
        return runtime->Run(*m_function, result, typeId) == asEXECUTION_FINISHED;
    }

    std::shared_ptr<CASRuntime> m_runtime;
    asIScriptFunction* m_function;
};

void CallAfterScripts(std::function<void()> call) {
    if (t_outermostRun)
        t_outermostRun->m_callsAfterwards.push_back(std::move(call));
    else
        call();
}

void CountWrite() {
    if (t_outermostRun && DataModel::CChangeCause::IsCatchingUp() && ++t_outermostRun->m_writes > kMaxWrites)
        ThrowInScript(kTooManyWrites);
}

CASRuntime::CRun::CRun(std::shared_ptr<CASRuntime> runtime, Core::IMessageLog* log)
    : m_runtime(std::move(runtime)), m_outerLog(m_runtime->m_callLog) {
    if (!t_outermostRun)
        t_outermostRun = this;
    if (log)
        m_runtime->m_callLog = log;
    ++m_runtime->m_runs;
}

CASRuntime::CRun::~CRun() {
    if (m_runtime->m_runs == 1)
        m_runtime->CollectMuch();
    if (--m_runtime->m_runs == 0 && m_runtime->m_retired)
        m_runtime->Shutdown();
    m_runtime->m_callLog = m_outerLog;
    if (t_outermostRun != this)
        return;
    while (!m_callsAfterwards.empty())
        for (const auto& call : std::exchange(m_callsAfterwards, {}))
            call();
    t_outermostRun = nullptr;
}

std::shared_ptr<CASRuntime> CASRuntime::GetOwner(const asIScriptFunction& function) {
    return static_cast<CASRuntime*>(function.GetEngine()->GetUserData())->shared_from_this();
}

bool CASRuntime::Initialize() {
    CLibrary::Prepare();
    m_engine = asCreateScriptEngine(ANGELSCRIPT_VERSION);
    if (!m_engine)
        return false;
    if (m_engine->SetMessageCallback(asFUNCTION(OnMessage), this, asCALL_CDECL) < 0)
        return false;
    m_engine->SetUserData(this);
    m_engine->SetContextCallbacks(TakeContext, ReturnContext, this);
    m_engine->SetTranslateAppExceptionCallback(asFUNCTION(OnAddOnException), this, asCALL_CDECL);

    m_engine->SetEngineProperty(asEP_AUTO_GARBAGE_COLLECT, 0);
    m_engine->SetEngineProperty(asEP_ALLOW_UNSAFE_REFERENCES, 1);
    m_engine->SetEngineProperty(asEP_BUILD_WITHOUT_LINE_CUES, 1);
    m_engine->SetEngineProperty(asEP_OPTIMIZE_BYTECODE, 1);
    if (m_engine->SetEngineProperty(asEP_USE_CHARACTER_LITERALS, 1) < 0)
        return false;
    m_engine->SetEngineProperty(asEP_MAX_STACK_SIZE, kMaxStackSize);
    m_engine->SetEngineProperty(asEP_MAX_CALL_STACK_SIZE, kMaxCalls);
    m_engine->SetEngineProperty(asEP_MAX_NESTED_CALLS, kMaxNestedCalls);
    // The library would copy the calls after every ten of them. Memory that is never touched costs nothing.
    m_engine->SetEngineProperty(asEP_INIT_CALL_STACK_SIZE, kMaxCalls);
    // `Build` does it, when the compiler has finished.
    m_engine->SetEngineProperty(asEP_INIT_GLOBAL_VARS_AFTER_BUILD, 0);

    RegisterAddOns(m_engine);
    m_anyTypeId = m_engine->GetTypeIdByDecl("any@");
    if (!RegisterFunctions())
        return false;

    m_context = TakeContext(m_engine, this);
    ReturnContext(m_engine, m_context, this);
    m_builder = std::make_unique<CScriptBuilder>();
    m_builder->SetIncludeCallback(OnInclude, this);
    return m_context;
}

bool CASRuntime::RegisterFunctions() {
    int result = 0;
    const auto add = [&](const char* declaration, const asSFuncPtr& function) {
        result = std::min(result, m_engine->RegisterGlobalFunction(declaration, function, asCALL_THISCALL_ASGLOBAL, this));
    };
    add("void print(const string &in)", asMETHOD(CASRuntime, Print));
    add("double rand(double min=0,double max=1)", asMETHOD(CASRuntime, GetRandom));

    m_engine->RegisterObjectType("bytecode", 0, asOBJ_REF);
    m_engine->RegisterObjectBehaviour("bytecode", asBEHAVE_ADDREF, "void f()", asMETHOD(CBytecode, AddRef), asCALL_THISCALL);
    m_engine->RegisterObjectBehaviour("bytecode", asBEHAVE_RELEASE, "void f()", asMETHOD(CBytecode, Release), asCALL_THISCALL);

    // No script can see this one.
    const asDWORD visible = m_engine->SetDefaultAccessMask(0);
    m_callFunction = m_engine->GetFunctionById(
        m_engine->RegisterGlobalFunction("void _RunCall_()", asMETHOD(CASRuntime, RunCall), asCALL_THISCALL_ASGLOBAL, this));
    m_engine->SetDefaultAccessMask(visible);

    add("bool exec(const string &in)", asMETHOD(CASRuntime, ExecuteText));
    add("bool exec(const bytecode &in)", asMETHOD(CASRuntime, ExecuteBytecode));
    add("bytecode@ compile(const string &in)", asMETHOD(CASRuntime, CompileText));
    add("any@ eval(const string &in)", asMETHOD(CASRuntime, EvaluateText));
    add("any@ eval(const bytecode &in)", asMETHOD(CASRuntime, EvaluateBytecode));
    add("bytecode@ compileEval(const string &in)", asMETHOD(CASRuntime, CompileExpression));
    return result >= 0 && m_callFunction;
}

void CASRuntime::CallInContext(const std::function<void()>& call) {
    const asIScriptContext* active = asGetActiveContext();
    if (active && active->GetEngine() == m_engine)
        return call();
    asIScriptContext* context = TakeContext(m_engine, this);
    m_call = &call;
    if (context && context->Prepare(m_callFunction) >= 0)
        context->Execute();
    // The scripts of other engines may already be nested as deeply as they can be.
    if (m_call)
        RunCall();
    ReturnContext(m_engine, context, this);
}

void CASRuntime::Release(const std::vector<asIScriptFunction*>& functions) {
    if (functions.empty())
        return;
    const std::shared_ptr<CASRuntime> runtime = GetOwner(*functions.front());
    const CRun run(runtime, nullptr);
    runtime->CallInContext([&] {
        for (asIScriptFunction* function : functions)
            function->Release();
    });
}

void CASRuntime::CollectGarbage(unsigned flags) {
    if (m_engine)
        CallInContext([=, this] { m_engine->GarbageCollect(flags, 1); });
}

void CASRuntime::Retire() {
    m_retired = true;
    m_log = nullptr;
    const CRun last(shared_from_this(), nullptr);
}

void CASRuntime::DiscardModule(asIScriptModule& module) {
    // Its variables go now. The rest must stay for as long as there are functions that were compiled from texts.
    asIScriptFunction* anchor = nullptr;
    if (module.CompileFunction("", "void _ModuleAnchor_() {}", 0, asCOMP_ADD_TO_MODULE, &anchor) >= 0)
        m_anchors.push_back(anchor);
    module.Discard();
}

void CASRuntime::Shutdown() {
    // Destructors of scripts run meanwhile and may come back here.
    if (!m_engine || std::exchange(m_ending, true))
        return;
    CallInContext([this] {
        for (CScript* script : std::exchange(m_scripts, {}))
            script->Release();
        m_module = nullptr;
        while (m_engine->GetModuleCount() > 0)
            DiscardModule(*m_engine->GetModuleByIndex(0));
        CollectAllGarbage(*m_engine);
        // Lost memory is better than a lost host. A function is still in use when a destructor has put it back into a variable.
        if (!m_functions.ReleaseUnused() || m_damaged)
            return;
        for (asIScriptFunction* anchor : std::exchange(m_anchors, {}))
            anchor->Release();
        m_engine->ShutDownAndRelease();
    });
    // The contexts still hold the engine.
    std::exchange(m_engine, nullptr)->SetContextCallbacks(nullptr, nullptr);
    m_context = nullptr;
    for (asIScriptContext* context : std::exchange(m_idleContexts, {}))
        context->Release();
    m_builder.reset();
    asThreadCleanup();
}

void CASRuntime::CollectMuch() {
    if (!m_engine || m_retired || CountCollectable(*m_engine) <= m_collectAbove)
        return;
    CallInContext([this] { CollectAllGarbage(*m_engine); });
    m_collectAbove = 2 * CountCollectable(*m_engine) + 1000;
}

bool CASRuntime::LoadOpenGL() {
    if (!m_engine || m_openGLLoaded)
        return false;
    m_openGLLoaded = true;
    RegisterScriptOpenGL(*m_engine);
    return true;
}

bool CASRuntime::StartNewModule(const char* name) {
    m_module = nullptr;
    if (!m_builder || m_ending)
        return false;
    if (asIScriptModule* replaced = m_engine->GetModule(name))
        CallInContext([&] { DiscardModule(*replaced); });
    if (m_builder->StartNewModule(m_engine, name ? name : "") < 0)
        return false;
    m_module = m_builder->GetModule();
    return m_module;
}

bool CASRuntime::AddFile(const char* path) {
    if (!EnsureModule())
        return false;
    std::error_code error;
    const std::string file = std::filesystem::absolute(path, error).lexically_normal().string();
    std::string text;
    if (error || !System::ReadFileContent(file.c_str(), text)) {
        m_engine->WriteMessage(path, 0, 0, asMSGTYPE_ERROR, ("Failed to open script file '" + std::string(path) + "'").c_str());
        return false;
    }
    return AddText(file.c_str(), text);
}

bool CASRuntime::AddSection(const char* name, const char* text) {
    return EnsureModule() && AddText(name, text ? text : "");
}

bool CASRuntime::AddText(const char* name, const std::string& text) {
    return IsCompilable(name, text) && (text.empty() || m_builder->AddSectionFromMemory(name, text.c_str(), asUINT(text.size())) >= 0);
}

bool CASRuntime::IsCompilable(const char* section, const std::string& text) {
    if (AngelScriptEngine::IsCompilable(*m_engine, text))
        return true;
    ReportBound(AddPlace("Error: The script is nested too deeply", section, 0, 0));
    return false;
}

int CASRuntime::OnInclude(const char* path, const char* from, CScriptBuilder*, void* runtime) {
    std::string name = path;
    std::replace(name.begin(), name.end(), '\\', '/');
    const std::filesystem::path file = std::filesystem::path(from).parent_path() / name;
    return static_cast<CASRuntime*>(runtime)->AddFile(file.c_str()) ? 0 : -1;
}

bool CASRuntime::Build() {
    // Not through the builder, which then sorts the metadata that nobody reads, and ends the process on some of them.
    bool ok = EnsureModule();
    if (ok)
        CallInContext([&] { ok = Compile("", [this] { return m_module->Build(); }) && m_module->ResetGlobalVars() >= 0; });
    return ok;
}

bool CASRuntime::Compile(const char* section, const std::function<int()>& compile) {
    int result = -1;
    if (!SurviveAssertions(*m_engine, [&] { result = compile(); })) {
        m_damaged = true;
        ReportBound(AddPlace("Error: The compiler has given up on the script", section, 0, 0));
    }
    return result >= 0;
}

asIScriptFunction* CASRuntime::CompileFunction(const char* text, int typeId) {
    if (!m_context || !EnsureModule())
        return nullptr;
    const char* type = typeId == asTYPEID_VOID ? "void" : m_engine->GetTypeDeclaration(typeId, true);
    if (!type || !IsCompilable("_LocalScript_", text))
        return nullptr;
    const std::string code = std::string(type) + " _LocalScript_() {\n" + text + "\n;}";
    asIScriptFunction* function = nullptr;
    if (!Compile("_LocalScript_", [&] { return m_module->CompileFunction("_LocalScript_", code.c_str(), -1, 0, &function); }))
        return nullptr;
    m_functions.Add(*function);
    return function;
}

IASScript* CASRuntime::CompileScript(const char* text, int typeId) {
    asIScriptFunction* function = CompileFunction(text, typeId);
    return function ? new CScript(shared_from_this(), function) : nullptr;
}

int CASRuntime::RunText(const char* text, void* result, int typeId) {
    asIScriptFunction* function = CompileFunction(text, typeId);
    if (!function)
        return -1;
    const int state = Run(*function, result, typeId);
    function->Release();
    return state;
}

int CASRuntime::Run(asIScriptFunction& function, void* result, int typeId) {
    if (m_ending)
        return -1;
    // A script that is running lends its context, unless it belongs to another engine.
    asIScriptContext* active = asGetActiveContext();
    if (active && active->GetEngine() == m_engine && active->PushState() >= 0) {
        const int state = Execute(*active, function, result, typeId);
        active->PopState();
        return state;
    }
    asIScriptContext* context = TakeContext(m_engine, this);
    if (!context)
        return -1;
    const int state = Execute(*context, function, result, typeId);
    ReturnContext(m_engine, context, this);
    return state;
}

int CASRuntime::Execute(asIScriptContext& context, asIScriptFunction& function, void* result, int typeId) {
    if (const int error = context.Prepare(&function); error < 0)
        return error;
    const int state = context.Execute();
    return state == asEXECUTION_FINISHED && result ? CopyResult(context, result, typeId) : state;
}

int CASRuntime::CopyResult(asIScriptContext& context, void* result, int typeId) {
    void* value = context.GetAddressOfReturnValue();
    if (!value)
        return -1;
    if (typeId & asTYPEID_OBJHANDLE) {
        void* object = *static_cast<void**>(value);
        if (object)
            m_engine->AddRefScriptObject(object, m_engine->GetTypeInfoById(typeId));
        *static_cast<void**>(result) = object;
    } else if (typeId & asTYPEID_MASK_OBJECT) {
        m_engine->AssignScriptObject(result, context.GetReturnObject(), m_engine->GetTypeInfoById(typeId));
    } else {
        std::memcpy(result, value, std::size_t(m_engine->GetSizeOfPrimitiveType(typeId)));
    }
    return asEXECUTION_FINISHED;
}

void CASRuntime::Print(const std::string& text) {
    if (Core::IMessageLog* log = GetLog())
        log->Log(Core::IMessageLog::Info, text.c_str(), 0);
    else
        std::fputs(text.c_str(), stdout);
}

bool CASRuntime::ExecuteText(const std::string& text) {
    return RunText(text.c_str(), nullptr, asTYPEID_VOID) == 0;
}

bool CASRuntime::ExecuteBytecode(const CBytecode& code) {
    return code.Get().Execute();
}

CScriptAny* CASRuntime::EvaluateText(const std::string& text) {
    CScriptAny* value = nullptr;
    RunText(WrapExpression(text).c_str(), &value, m_anyTypeId);
    return value;
}

CScriptAny* CASRuntime::EvaluateBytecode(const CBytecode& code) {
    CScriptAny* value = nullptr;
    code.Get().Evaluate(&value, m_anyTypeId);
    return value;
}

namespace {

CASRuntime::CBytecode* MakeBytecode(IASScript* script) {
    return script ? new Core::RefCountItem<IASScript&, Core::OwnedPtr<IASScript>>(script) : nullptr;
}

}

CASRuntime::CBytecode* CASRuntime::CompileText(const std::string& text) {
    return MakeBytecode(CompileScript(text.c_str(), asTYPEID_VOID));
}

CASRuntime::CBytecode* CASRuntime::CompileExpression(const std::string& text) {
    return MakeBytecode(CompileScript(WrapExpression(text).c_str(), m_anyTypeId));
}

// The library uses these two as well when it runs scripts by itself: initial values, destructors, comparisons.

asIScriptContext* CASRuntime::TakeContext(asIScriptEngine* engine, void* runtime) {
    std::vector<asIScriptContext*>& idle = static_cast<CASRuntime*>(runtime)->m_idleContexts;
    if (!idle.empty()) {
        asIScriptContext* context = idle.back();
        idle.pop_back();
        return context;
    }
    asIScriptContext* context = engine->CreateContext();
    if (context)
        context->SetExceptionCallback(asFUNCTION(OnException), runtime, asCALL_CDECL);
    return context;
}

void CASRuntime::ReturnContext(asIScriptEngine*, asIScriptContext* context, void* runtime) {
    if (!context)
        return;
    // What the script has left behind goes now, not with the next script.
    context->Unprepare();
    static_cast<CASRuntime*>(runtime)->m_idleContexts.push_back(context);
}

void CASRuntime::OnAddOnException(asIScriptContext* context, CASRuntime*) {
    try {
        throw;
    } catch (const std::bad_alloc&) {
        context->SetException("Out of memory");
    } catch (const std::out_of_range&) {
        context->SetException("Out of range");
    } catch (const std::exception& exception) {
        context->SetException(exception.what());
    } catch (...) {
        // The library has a text for these.
    }
}

void CASRuntime::OnException(asIScriptContext* context, CASRuntime* runtime) {
    const std::string reason = context->GetExceptionString();
    if (context->WillExceptionBeCaught()) {
        // An array that can't be filled is handed over all the same. A `catch` would lose it, and the library end the process.
        const asIScriptFunction* function = context->GetSystemFunction();
        if (function && (function->GetReturnTypeId() & asTYPEID_OBJHANDLE))
            context->SetException(reason.c_str(), false);
        return;
    }
    int column = 0;
    const char* section = nullptr;
    const int line = context->GetExceptionLineNumber(&column, &section);
    const std::string text = AddPlace("Exception: " + reason, section, line, column);
    if (reason == "Stack overflow" || reason == "Too many nested calls" || reason == kTooManyWrites)
        runtime->ReportBound(text);
    else
        runtime->Log(Core::IMessageLog::Error, text);
}

void CASRuntime::OnMessage(const asSMessageInfo* message, CASRuntime* runtime) {
    if (!message)
        return runtime->Log(Core::IMessageLog::Info, "Unknown Error");
    const std::string text = AddPlace(message->message, message->section, message->row, message->col);
    if (message->type == asMSGTYPE_ERROR)
        runtime->Log(Core::IMessageLog::Error, "Error: " + text);
    else if (message->type == asMSGTYPE_WARNING)
        runtime->Log(Core::IMessageLog::Warning, "Warning: " + text);
    else
        runtime->Log(Core::IMessageLog::Info, text);
}

void CASRuntime::Log(int type, const std::string& text) {
    if (Core::IMessageLog* log = GetLog())
        log->Log(type, text.c_str(), 0);
}

void CASRuntime::ReportBound(const std::string& text) {
    if (GetLog())
        Log(Core::IMessageLog::Error, text);
    else
        std::fprintf(stderr, "%s\n", text.c_str());
}

}
