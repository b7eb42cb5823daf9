#include "script/ScriptMemory.h"

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "script/AngelScript.h"
#include <angelscript/scriptarray.h>

namespace Nexel::AngelScriptEngine {
namespace {

thread_local CScriptMemory* t_memory = nullptr;

void* Allocate(std::size_t size) {
    void* block = std::malloc(size);
    if (block)
        CScriptMemory::Add(std::ptrdiff_t(malloc_usable_size(block)));
    return block;
}

void Free(void* block) {
    if (block)
        CScriptMemory::Add(-std::ptrdiff_t(malloc_usable_size(block)));
    std::free(block);
}

/// Arrays know what to do without memory; the library itself doesn't.
void* AllocateArray(std::size_t size) {
    return CScriptMemory::HasRoom(size) ? Allocate(size) : nullptr;
}

}

CScriptMemory::CScope::CScope(CScriptMemory& memory) : m_outer(std::exchange(t_memory, &memory)) {}

CScriptMemory::CScope::~CScope() {
    t_memory = m_outer;
}

void CScriptMemory::Install() {
    asSetGlobalMemoryFunctions(Allocate, Free);
    CScriptArray::SetMemoryFunctions(AllocateArray, Free);
}

bool CScriptMemory::HasRoom(std::size_t size) {
    return !t_memory || (size <= kLimit && t_memory->GetUsed() + size <= kLimit);
}

void CScriptMemory::Add(std::ptrdiff_t size) {
    if (t_memory)
        t_memory->m_used += size;
}

void CScriptMemory::AddText(std::ptrdiff_t size) {
    if (t_memory)
        t_memory->m_texts = std::size_t(std::max<std::ptrdiff_t>(0, std::ptrdiff_t(t_memory->m_texts) + size));
}

}
