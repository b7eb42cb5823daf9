#pragma once

#include "script/Forward.h"

namespace Nexel::Runtime {
class IDynamicObject;
}

namespace Nexel::AppEngineAngelScript {

// The kinds of objects that scripts can see:
//
//     0 none of the others   1 parameter   3 text   5 curve   7 surface    9 action       11 event
//                            2, 4, 6, 8: the same, read only             10 collection

/// The first kind that the object, which may be null, has the interface of.
int GetProxyKind(const Runtime::IDynamicObject* object);

/// "Param" and so on; "Object" for kinds that don't exist.
const char* GetProxyTypeName(int kind);

/// In bytes.
int GetProxySize(int kind);

/// Makes a script type for a single object of that kind. `elementClassName` is for collections: see CASCollectionProxy.
bool RegisterProxyClass(int kind, AngelScript::asIScriptEngine* engine, const char* className, const char* elementClassName);

/// Builds a proxy of that kind, which must not be a collection, where there is room for it. It is dead from the start when the
/// object is null or of another kind.
void ConstructProxy(int kind, void* place, CASProxyBlock& block, Runtime::IDynamicObject* object);

}
