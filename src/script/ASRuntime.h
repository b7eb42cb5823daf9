#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/RandomGenerator.h"
#include "core/RefCountItem.h"
#include "script/ASEngine.h"
#include "script/AngelScript.h"
#include "script/IASScript.h"
#include "script/ScriptException.h"
#include "script/ScriptFunctions.h"
#include <angelscript/scriptany.h>
#include <angelscript/scriptbuilder.h>

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AngelScriptEngine {

/// The library's side of a CASEngine, for its sources only. Everything that calls the library does so within a CRun. When
/// the engine lets go of it, it ends with the last run; scripts that are left over hold what remains.
class CASRuntime : public std::enable_shared_from_this<CASRuntime> {
public:
    /// `bytecode`, a compiled script in a script's hands.
    using CBytecode = Core::IRefCountItem<IASScript&>;

    class CRun {
    public:
        /// The log, unless it is null, replaces that of the runtime for the time of the run.
        CRun(std::shared_ptr<CASRuntime> runtime, Core::IMessageLog* log);
        ~CRun();
        CRun(const CRun&) = delete;
        CRun& operator=(const CRun&) = delete;

    private:
        friend void AngelScriptEngine::CallAfterScripts(std::function<void()> call);
        friend void AngelScriptEngine::CountWrite();

        std::shared_ptr<CASRuntime> m_runtime;
        Core::IMessageLog* m_outerLog;
        /// Of the outermost run on the thread, whichever engines the others belong to.
        std::vector<std::function<void()>> m_callsAfterwards;
        /// While a state is restored.
        int m_writes = 0;
    };

    explicit CASRuntime(Core::IMessageLog* log) : m_log(log) {}

    static std::shared_ptr<CASRuntime> GetOwner(const asIScriptFunction& function);

    bool Initialize();
    /// Ends the library's engine, at once or with the scripts that are running.
    void Retire();

    void SetMessageLog(Core::IMessageLog* log) { m_log = log; }

    asIScriptEngine* GetEngine() const { return m_engine; }
    asIScriptContext* GetContext() const { return m_context; }
    asIScriptModule* GetModule() const { return m_module; }

    bool LoadOpenGL();
    bool StartNewModule(const char* name);
    bool AddFile(const char* path);
    bool AddSection(const char* name, const char* text);
    bool Build();

    /// The caller gets a reference; null when it doesn't compile.
    asIScriptFunction* CompileFunction(const char* text, int typeId);
    IASScript* CompileScript(const char* text, int typeId);

    /// The library's answer, 0 for success. See IASScript::Evaluate about the result, which may be null.
    int Run(asIScriptFunction& function, void* result, int typeId);
    int RunText(const char* text, void* result, int typeId);

    /// The library's add-ons free some values only while a context of their engine is active. So what may let go of values
    /// outside of a script is done in here.
    void CallInContext(const std::function<void()>& call);
    /// For the functions that scripts have handed over, which may hold objects. All are of one engine.
    static void Release(const std::vector<asIScriptFunction*>& functions);
    void CollectGarbage(unsigned flags);

private:
    class CScript;

    // What scripts call.
    void Print(const std::string& text);
    double GetRandom(double min, double max) { return m_random.GetDouble(min, max); }
    void RunCall() { (*std::exchange(m_call, nullptr))(); }
    bool ExecuteText(const std::string& text);
    bool ExecuteBytecode(const CBytecode& code);
    CScriptAny* EvaluateText(const std::string& text);
    CScriptAny* EvaluateBytecode(const CBytecode& code);
    CBytecode* CompileText(const std::string& text);
    CBytecode* CompileExpression(const std::string& text);

    bool RegisterFunctions();
    bool EnsureModule() { return m_module || StartNewModule(nullptr); }
    bool AddText(const char* name, const std::string& text);
    bool IsCompilable(const char* section, const std::string& text);
    /// The function calls the compiler and returns its answer.
    bool Compile(const char* section, const std::function<int()>& compile);
    int Execute(asIScriptContext& context, asIScriptFunction& function, void* result, int typeId);
    int CopyResult(asIScriptContext& context, void* result, int typeId);
    void DiscardModule(asIScriptModule& module);
    void Shutdown();
    /// When much has come together.
    void CollectMuch();

    Core::IMessageLog* GetLog() const { return m_callLog ? m_callLog : m_log; }
    void Log(int type, const std::string& text);
    /// For the bounds of the engine and the compiler, which are told even without a log.
    void ReportBound(const std::string& text);

    static void OnMessage(const asSMessageInfo* message, CASRuntime* runtime);
    static void OnException(asIScriptContext* context, CASRuntime* runtime);
    static void OnAddOnException(asIScriptContext* context, CASRuntime* runtime);
    static asIScriptContext* TakeContext(asIScriptEngine* engine, void* runtime);
    static void ReturnContext(asIScriptEngine* engine, asIScriptContext* context, void* runtime);
    static int OnInclude(const char* path, const char* from, CScriptBuilder* builder, void* runtime);

    asIScriptEngine* m_engine = nullptr;
    /// The first of the contexts. Further ones are made when it is busy with a script and can't lend itself.
    asIScriptContext* m_context = nullptr;
    std::vector<asIScriptContext*> m_idleContexts;
    asIScriptModule* m_module = nullptr;
    std::unique_ptr<CScriptBuilder> m_builder;
    Core::IMessageLog* m_log;
    Core::IMessageLog* m_callLog = nullptr;
    bool m_openGLLoaded = false;
    int m_anyTypeId = 0;
    /// Calls `RunCall`.
    asIScriptFunction* m_callFunction = nullptr;
    const std::function<void()>* m_call = nullptr;
    Core::CRandomGenerator m_random;

    std::set<CScript*> m_scripts;
    CScriptFunctions m_functions;
    /// A function of each discarded module, which keeps it in being.
    std::vector<asIScriptFunction*> m_anchors;

    int m_runs = 0;
    bool m_retired = false;
    bool m_ending = false;
    /// See SurviveAssertions.
    bool m_damaged = false;
    unsigned m_collectAbove = 1000;
};

}
