#include "script/ScriptFunctions.h"

#include <cstring>

#include "script/AngelScript.h"

namespace Nexel::AngelScriptEngine {
namespace {

/// By more than that many references, or through one of the anonymous functions in it.
bool IsUsed(asIScriptFunction& function, int ownReferences) {
    function.AddRef();
    if (function.Release() > ownReferences)
        return true;
    asUINT length = 0;
    const asDWORD* code = function.GetByteCode(&length);
    for (asUINT at = 0; at < length;) {
        const asSBCInfo& instruction = asBCInfo[*reinterpret_cast<const asBYTE*>(code + at)];
        if (instruction.bc == asBC_FuncPtr) {
            asIScriptFunction* inner = nullptr;
            std::memcpy(&inner, code + at + 1, sizeof inner);
            if (inner && inner->GetName()[0] == '$' && IsUsed(*inner, 0))
                return true;
        }
        at += asUINT(asBCTypeSize[instruction.type]);
    }
    return false;
}

}

void CScriptFunctions::Add(asIScriptFunction& function) {
    if (m_functions.size() > m_releaseAbove)
        ReleaseUnused();
    function.AddRef();
    m_functions.push_back(&function);
}

bool CScriptFunctions::ReleaseUnused() {
    std::erase_if(m_functions, [](asIScriptFunction* function) { return !IsUsed(*function, 1) && function->Release() == 0; });
    m_releaseAbove = 2 * m_functions.size();
    return m_functions.empty();
}

}
