#include "script/ScriptAssertions.h"

#include <csetjmp>
#include <cstdio>
#include <cstdlib>

namespace AngelScript {

/// The library's class behind asIScriptEngine, of which there is no header.
class asCScriptEngine {
public:
    void BuildCompleted();
};

}

namespace Nexel::AngelScriptEngine {
namespace {

/// An exception would not do: the library was compiled in the belief that none comes from an assertion.
thread_local std::jmp_buf* t_wayOut = nullptr;

}

bool SurviveAssertions(AngelScript::asIScriptEngine& engine, const std::function<void()>& compile) {
    std::jmp_buf wayOut;
    if (setjmp(wayOut) != 0) {
        t_wayOut = nullptr;
        reinterpret_cast<AngelScript::asCScriptEngine&>(engine).BuildCompleted();
        return false;
    }
    t_wayOut = &wayOut;
    compile();
    t_wayOut = nullptr;
    return true;
}

/// The library calls this in the place of the system's function: see cmake/ScriptLibrary.cmake.
extern "C" [[noreturn]] void NexelScriptAssertionFailed(const char* condition, const char* file, unsigned line) {
    if (t_wayOut)
        std::longjmp(*t_wayOut, 1);
    std::fprintf(stderr, "%s:%u: Assertion `%s' failed.\n", file, line, condition);
    std::abort();
}

}
