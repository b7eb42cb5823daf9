#include "script/ASRuntime.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <utility>

#include "core/Clock.h"
#include "core/FileContent.h"
#include "core/IMessageLog.h"
#include "script/ScriptException.h"
#include "script/ScriptNesting.h"
#include "script/ScriptOpenGL.h"
#include <angelscript/scriptarray.h>
#include <angelscript/scriptdictionary.h>
#include <angelscript/scripthandle.h>
#include <angelscript/scriptmath.h>

namespace Nexel::AngelScriptEngine {
namespace {

thread_local CASRuntime::CRun* t_outermostRun = nullptr;

/// For the variables of one script, in bytes, the calls within it, and those from scripts to the application and back.
constexpr asPWORD kMaxStackSize = 1 << 20;
constexpr asPWORD kMaxCalls = 10000;
constexpr asPWORD kMaxNestedCalls = 32;

/// Between two looks at the clock.
constexpr unsigned kLinesPerCheck = 256;

/// At the end of a run, in nanoseconds: as a rule, and when there is no memory for further scripts.
constexpr std::uint64_t kCollectionTime = 20000000;
constexpr std::uint64_t kRescueTime = 1000000000;
/// Objects that are not worth collecting. What is left counts as alive and puts the next collection off, so it has to be little.
constexpr asUINT kLittleGarbage = 100;

/// The library's own preparation for several threads, once for each process.
class CLibrary {
public:
    static void Prepare() { static const CLibrary library; }

private:
    CLibrary() {
        CScriptMemory::Install();
        asPrepareMultithread();
    }
    ~CLibrary() { asUnprepareMultithread(); }
};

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

CASRuntime::CRun::CRun(std::shared_ptr<CASRuntime> runtime, Core::IMessageLog* log)
    : m_runtime(std::move(runtime)), m_memory(m_runtime->m_memory), m_outerLog(m_runtime->m_callLog) {
    if (!t_outermostRun)
        t_outermostRun = this;
    if (log)
        m_runtime->m_callLog = log;
    if (m_runtime->m_runs++ == 0)
        m_runtime->StartClock();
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

CASRuntime::~CASRuntime() {
    Shutdown();
}

bool CASRuntime::Initialize() {
    CLibrary::Prepare();
    m_engine = asCreateScriptEngine(ANGELSCRIPT_VERSION);
    if (!m_engine)
        return false;
    if (m_engine->SetMessageCallback(asFUNCTION(OnMessage), this, asCALL_CDECL) < 0)
        return false;
    m_engine->SetContextCallbacks(CreateContext, ReleaseContext, this);

    m_engine->SetEngineProperty(asEP_AUTO_GARBAGE_COLLECT, 0);
    m_engine->SetEngineProperty(asEP_ALLOW_UNSAFE_REFERENCES, 1);
    m_engine->SetEngineProperty(asEP_OPTIMIZE_BYTECODE, 1);
    if (m_engine->SetEngineProperty(asEP_USE_CHARACTER_LITERALS, 1) < 0)
        return false;
    // Scripts can only be stopped between two lines, so these must be in the bytecode.
    m_engine->SetEngineProperty(asEP_BUILD_WITHOUT_LINE_CUES, 0);
    m_engine->SetEngineProperty(asEP_MAX_STACK_SIZE, kMaxStackSize);
    m_engine->SetEngineProperty(asEP_MAX_CALL_STACK_SIZE, kMaxCalls);
    m_engine->SetEngineProperty(asEP_MAX_NESTED_CALLS, kMaxNestedCalls);
    // `Build` does it, with a clock of its own.
    m_engine->SetEngineProperty(asEP_INIT_GLOBAL_VARS_AFTER_BUILD, 0);

    RegisterScriptText(*m_engine);
    RegisterScriptArray(m_engine, true);
    RegisterScriptTextArrays(*m_engine);
    RegisterScriptMath(m_engine);
    RegisterScriptFile(*m_engine, m_folders);
    RegisterScriptHandle(m_engine);
    RegisterScriptAny(m_engine);
    RegisterScriptDictionary(m_engine);
    m_anyTypeId = m_engine->GetTypeIdByDecl("any@");
    if (!RegisterFunctions())
        return false;

    m_context = CreateContext(m_engine, this);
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

    add("bool exec(const string &in)", asMETHOD(CASRuntime, ExecuteText));
    add("bool exec(const bytecode &in)", asMETHOD(CASRuntime, ExecuteBytecode));
    add("bytecode@ compile(const string &in)", asMETHOD(CASRuntime, CompileText));
    add("any@ eval(const string &in)", asMETHOD(CASRuntime, EvaluateText));
    add("any@ eval(const bytecode &in)", asMETHOD(CASRuntime, EvaluateBytecode));
    add("bytecode@ compileEval(const string &in)", asMETHOD(CASRuntime, CompileExpression));
    return result >= 0;
}

void CASRuntime::Retire() {
    m_retired = true;
    m_log = nullptr;
    if (m_runs == 0)
        Shutdown();
}

void CASRuntime::Shutdown() {
    if (!m_engine || std::exchange(m_ending, true))
        return;
    const CScriptMemory::CScope memory(m_memory);
    StartClock();
    if (m_context)
        std::exchange(m_context, nullptr)->Release();
    for (CScript* script : std::exchange(m_scripts, {}))
        script->Release();
    if (m_module)
        std::exchange(m_module, nullptr)->Discard();
    Collect(kRescueTime);
    // Destructors of scripts may still run and come back here.
    std::exchange(m_engine, nullptr)->ShutDownAndRelease();
    m_builder.reset();
    asThreadCleanup();
}

asUINT CASRuntime::CountGarbage() const {
    asUINT count = 0;
    m_engine->GetGCStatistics(&count);
    return count;
}

void CASRuntime::Collect(std::uint64_t time) {
    // In steps, since a whole cycle passes over a long list once for each of its nodes.
    StartClock();
    const std::uint64_t end = System::GetClock().GetTicks() + time;
    while (CountGarbage() > kLittleGarbage && System::GetClock().GetTicks() < end)
        m_engine->GarbageCollect(asGC_ONE_STEP, 100);
}

void CASRuntime::CollectMuch() {
    if (!m_engine || m_retired || (CountGarbage() <= m_collectAbove && !m_memory.IsScarce()))
        return;
    Collect(m_memory.IsScarce() ? kRescueTime : kCollectionTime);
    m_collectAbove = 2 * CountGarbage() + 1000;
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
    if (!m_builder || !m_engine || m_builder->StartNewModule(m_engine, name ? name : "") < 0)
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
    m_folders.AddFolderOf(file);
    return AddText(file.c_str(), text);
}

bool CASRuntime::AddSection(const char* name, const char* text) {
    // Skins name a section after the file that it was made from.
    if (std::filesystem::path(name).is_absolute())
        m_folders.AddFolderOf(name);
    return EnsureModule() && AddText(name, text ? text : "");
}

bool CASRuntime::AddText(const char* name, const std::string& text) {
    return IsCompilable(name, text) && (text.empty() || m_builder->AddSectionFromMemory(name, text.c_str(), asUINT(text.size())) >= 0);
}

bool CASRuntime::IsCompilable(const char* section, const std::string& text) {
    if (AngelScriptEngine::IsCompilable(*m_engine, text))
        return true;
    m_engine->WriteMessage(section, 0, 0, asMSGTYPE_ERROR, "The script is nested too deeply");
    return false;
}

int CASRuntime::OnInclude(const char* path, const char* from, CScriptBuilder*, void* runtime) {
    const std::filesystem::path file = std::filesystem::path(from).parent_path() / path;
    return static_cast<CASRuntime*>(runtime)->AddFile(file.c_str()) ? 0 : -1;
}

bool CASRuntime::Build() {
    if (!EnsureModule() || m_builder->BuildModule() < 0)
        return false;
    StartClock();
    return m_module->ResetGlobalVars() >= 0;
}

asIScriptFunction* CASRuntime::CompileFunction(const char* text, int typeId) {
    if (!m_context || !EnsureModule())
        return nullptr;
    const char* type = typeId == asTYPEID_VOID ? "void" : m_engine->GetTypeDeclaration(typeId, true);
    if (!type || !IsCompilable("_LocalScript_", text))
        return nullptr;
    const std::string code = std::string(type) + " _LocalScript_() {\n" + text + "\n;}";
    asIScriptFunction* function = nullptr;
    return m_module->CompileFunction("_LocalScript_", code.c_str(), -1, 0, &function) < 0 ? nullptr : function;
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
    if (!m_engine || m_retired)
        return -1;
    // A script that is running lends its context, unless it belongs to another engine.
    asIScriptContext* active = asGetActiveContext();
    if (active && active->GetEngine() == m_engine) {
        if (active->PushState() < 0)
            return -1;
        const int state = Execute(*active, function, result, typeId);
        active->PopState();
        return state;
    }
    if (m_runs == 1)
        StartClock();
    if (m_context->GetState() != asEXECUTION_ACTIVE) {
        const int state = Execute(*m_context, function, result, typeId);
        // What the script has left behind goes now, not with the next script.
        if (m_context)
            m_context->Unprepare();
        return state;
    }
    asIScriptContext* context = CreateContext(m_engine, this);
    if (!context)
        return -1;
    const int state = Execute(*context, function, result, typeId);
    context->Release();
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

void CASRuntime::Print(const CScriptText& text) {
    if (Core::IMessageLog* log = GetLog())
        log->Log(Core::IMessageLog::Info, text.text.c_str(), 0);
    else
        std::fputs(text.text.c_str(), stdout);
}

bool CASRuntime::ExecuteText(const CScriptText& text) {
    return RunText(text.text.c_str(), nullptr, asTYPEID_VOID) == 0;
}

bool CASRuntime::ExecuteBytecode(const CBytecode& code) {
    return code.Get().Execute();
}

CScriptAny* CASRuntime::EvaluateText(const CScriptText& text) {
    CScriptAny* value = nullptr;
    RunText(WrapExpression(text.text).c_str(), &value, m_anyTypeId);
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

CASRuntime::CBytecode* CASRuntime::CompileText(const CScriptText& text) {
    return MakeBytecode(CompileScript(text.text.c_str(), asTYPEID_VOID));
}

CASRuntime::CBytecode* CASRuntime::CompileExpression(const CScriptText& text) {
    return MakeBytecode(CompileScript(WrapExpression(text.text).c_str(), m_anyTypeId));
}

// The library uses these two as well when it runs scripts by itself: initial values, destructors, comparisons.

asIScriptContext* CASRuntime::CreateContext(asIScriptEngine* engine, void* data) {
    auto* runtime = static_cast<CASRuntime*>(data);
    if (runtime->m_runs == 0 && runtime->m_engine)
        runtime->StartClock();
    asIScriptContext* context = engine->CreateContext();
    if (!context)
        return nullptr;
    context->SetExceptionCallback(asFUNCTION(OnException), runtime, asCALL_CDECL);
    context->SetLineCallback(asFUNCTION(OnLine), runtime, asCALL_CDECL);
    return context;
}

void CASRuntime::ReleaseContext(asIScriptEngine*, asIScriptContext* context, void*) {
    if (context)
        context->Release();
}

void CASRuntime::StartClock() {
    m_deadline = System::GetClock().GetTicks() + std::uint64_t(std::max(0, m_timeLimit)) * 1000000;
    m_lines = 0;
    m_stopReported = false;
}

void CASRuntime::OnLine(asIScriptContext* context, CASRuntime* runtime) {
    if (runtime->m_retired && runtime->m_engine)
        context->Abort();
    else if (runtime->m_memory.IsExhausted())
        runtime->StopScript(*context, "The script takes too much memory");
    else if (++runtime->m_lines % kLinesPerCheck == 0 && System::GetClock().GetTicks() > runtime->m_deadline)
        runtime->StopScript(*context, "The script takes too long");
}

void CASRuntime::StopScript(asIScriptContext& context, const char* reason) {
    // Scripts around it are stopped too, each in its turn.
    if (!std::exchange(m_stopReported, true)) {
        int column = 0;
        const char* section = nullptr;
        const int line = context.GetLineNumber(0, &column, &section);
        Log(Core::IMessageLog::Error, std::string("Exception: ") + reason, section, line, column);
    }
    // The next line of whatever still runs must not get far.
    m_lines = kLinesPerCheck - 1;
    context.Abort();
}

void CASRuntime::OnException(asIScriptContext* context, CASRuntime* runtime) {
    if (context->WillExceptionBeCaught())
        return;
    int column = 0;
    const char* section = nullptr;
    const int line = context->GetExceptionLineNumber(&column, &section);
    runtime->Log(Core::IMessageLog::Error, std::string("Exception: ") + context->GetExceptionString(), section, line, column);
}

void CASRuntime::OnMessage(const asSMessageInfo* message, CASRuntime* runtime) {
    if (!message)
        return runtime->Log(Core::IMessageLog::Info, "Unknown Error", nullptr, 0, 0);
    const bool error = message->type == asMSGTYPE_ERROR, warning = message->type == asMSGTYPE_WARNING;
    runtime->Log(error     ? Core::IMessageLog::Error
                 : warning ? Core::IMessageLog::Warning
                           : Core::IMessageLog::Info,
                 (error     ? "Error: "
                  : warning ? "Warning: "
                            : "") +
                     std::string(message->message),
                 message->section, message->row, message->col);
}

void CASRuntime::Log(int type, const std::string& text, const char* section, int row, int column) {
    Core::IMessageLog* log = GetLog();
    if (!log)
        return;
    const std::string place = section && *section
                                  ? " in " + std::string(section) + "(" + std::to_string(row) + ":" + std::to_string(column) + ")"
                                  : "";
    log->Log(type, (text + place).c_str(), 0);
}

}
