#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "script/Forward.h"

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AngelScriptEngine {

/// Compiles and runs scripts.
///
///     CASEngine engine(&log);
///     engine.Initialize();
///     engine.AddScriptFile(path);
///     engine.Build();
///     engine.Execute("start();");
///
/// What compilers and failed scripts have to say goes to the log as "Error: text in section(row:column)", "Warning: ..." or
/// "Exception: ...", and so does what scripts print. A log given to an operation takes the place of the engine's during
/// that call.
///
/// Besides their language, scripts have `print`, `rand`, `exec`, `eval`, `compile` and `compileEval`, the types string,
/// array, dictionary, any, ref and file, and the functions of mathematics.
///
/// Scripts are trusted like programs: they take the time and the memory that they want, and read and write any file. One
/// that calls itself without end is stopped by an exception, and a text that would overflow the compiler's stack is refused;
/// without a log, these two are told on the standard error.
///
/// One thread at a time. A script may run others, clear the engine and delete it: the library's part of the engine then
/// lives until the script has ended.
class CASEngine {
public:
    /// The log is not owned and may be null: what is printed then goes to the standard output.
    explicit CASEngine(Core::IMessageLog* log = nullptr);
    virtual ~CASEngine();
    CASEngine(const CASEngine&) = delete;
    CASEngine& operator=(const CASEngine&) = delete;

    /// Starts from scratch each time. Nothing works before it, and everything answers false or null.
    bool Initialize(Core::IMessageLog* log = nullptr);
    void Clear();

    void SetMessageLog(Core::IMessageLog* log);

    // The library's objects, which belong to the engine.
    AngelScript::asIScriptEngine* GetEngine() const;
    AngelScript::asIScriptContext* GetContext() const;
    AngelScript::asIScriptModule* GetModule() const;

    /// "OpenGL" is the only one: see ScriptOpenGL.h. False when the engine has it already.
    bool LoadExtension(const char* name);

    // Texts are collected in the current module, which `Build` compiles. Without one a module without a name is started.

    bool StartNewModule(const char* name, Core::IMessageLog* log = nullptr);
    /// A file that was added before is passed over, which counts as success.
    bool AddScriptFile(const char* path, Core::IMessageLog* log = nullptr);
    bool AddScriptSection(const char* name, const char* text, Core::IMessageLog* log = nullptr);
    bool Build(Core::IMessageLog* log = nullptr);

    /// Lets scripts use a variable of the application: "double level". It must outlive the engine and its scripts.
    bool RegisterGlobalProperty(const char* declaration, void* address, Core::IMessageLog* log = nullptr);

    // A text here is the inside of a function, which sees the module's declarations. `typeId` is the type that it returns.

    /// Null when it doesn't compile. The caller owns the script.
    IASScript* Compile(const char* text, Core::IMessageLog* log = nullptr);
    IASScript* Compile(const char* text, int typeId, Core::IMessageLog* log = nullptr);
    bool Execute(const char* text, Core::IMessageLog* log = nullptr);
    /// See IASScript::Evaluate.
    bool Evaluate(const char* text, void* result, int typeId, Core::IMessageLog* log = nullptr);

    // Objects that refer to each other in a circle need a collector. The engine also runs it by itself when much has come
    // together.
    virtual void CollectGarbageStep();
    virtual void CollectGarbage();

private:
    template <class F>
    auto Call(Core::IMessageLog* log, F function) -> decltype(function(std::declval<CASRuntime&>()));
    void CollectGarbage(unsigned flags);

    std::shared_ptr<CASRuntime> m_runtime;
    Core::IMessageLog* m_log;
};

/// Calls it when the scripts that are running on this thread have ended, or at once when there are none. For whatever they
/// may still refer to.
void CallAfterScripts(std::function<void()> call);

}
