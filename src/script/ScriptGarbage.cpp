#include "script/ScriptGarbage.h"

#include "script/AngelScript.h"
#include <angelscript/scriptarray.h>
#include <angelscript/scripthandle.h>

namespace Nexel::AngelScriptEngine {
namespace {

/// Enough for the garbage of most scripts to go from the outside in, so that destructors find their members whole.
constexpr int kOrderlyPasses = 16;

/// Makes a circle that holds all objects and that nothing else holds.
void Encircle(asIScriptEngine& engine) {
    const asUINT count = CountCollectable(engine);
    asITypeInfo* circleType = engine.GetTypeInfoByDecl("array<ref>");
    CScriptArray* circle = circleType ? CScriptArray::Create(circleType, count + 1) : nullptr;
    if (!circle)
        return;
    // The array is one of the objects now.
    for (asUINT index = 0; index < circle->GetSize(); ++index) {
        void* object = nullptr;
        asITypeInfo* type = nullptr;
        if (engine.GetObjectInGC(index, nullptr, &object, &type) >= 0)
            static_cast<CScriptHandle*>(circle->At(index))->Set(object, type);
    }
    circle->Release();
}

}

unsigned CountCollectable(const asIScriptEngine& engine) {
    asUINT count = 0;
    engine.GetGCStatistics(&count);
    return count;
}

void CollectAllGarbage(asIScriptEngine& engine) {
    // The library takes one node off a dead list with each pass over all objects, which makes minutes of a long one. What
    // hangs on a dead circle it frees all at once.
    for (int pass = 0; pass < kOrderlyPasses; ++pass)
        engine.GarbageCollect(asGC_ONE_STEP | asGC_DESTROY_GARBAGE, CountCollectable(engine) + 1);
    if (CountCollectable(engine) > 0)
        Encircle(engine);
    engine.GarbageCollect(asGC_FULL_CYCLE);
}

}
