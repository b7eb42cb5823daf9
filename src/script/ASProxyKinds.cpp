#include "script/ASProxyKinds.h"

#include <new>

#include "SkinEngine/model/ICollection.h"
#include "core/IDynamicObject.h"
#include "core/IEventProvider.h"
#include "script/ASCollectionProxy.h"
#include "script/ASEventProviderProxy.h"
#include "script/ASValueProxies.h"
#include "script/AngelScript.h"

namespace Nexel::AppEngineAngelScript {
namespace {

struct SKind {
    const char* interfaceId;
    const char* typeName;
    int size;
    bool (*registerClass)(asIScriptEngine* engine, const char* className);
    void (*construct)(void* place, CASProxyBlock& block, Runtime::IDynamicObject* object);
};

template <class I, class T>
constexpr SKind MakeKind() {
    return {Runtime::TypeIdOf<I>(), T::GetScriptTypeName(), int(sizeof(T)), T::Register,
            [](void* place, CASProxyBlock& block, Runtime::IDynamicObject* object) {
                new (place) T(block, object ? Runtime::QueryObject<I>(*object) : nullptr);
            }};
}

const SKind kKinds[] = {
    {nullptr, CASProxyBase::GetScriptTypeName(), int(sizeof(CASProxyBase)), CASProxyBase::Register,
     [](void* place, CASProxyBlock& block, Runtime::IDynamicObject*) { new (place) CASProxyBase(block); }},
    MakeKind<DataModel::ICaptureParam, CASCaptureParamProxy>(),
    MakeKind<DataModel::IConstCaptureParam, CASConstCaptureParamProxy>(),
    MakeKind<DataModel::ICaptureString, CASCaptureStringProxy>(),
    MakeKind<DataModel::IConstCaptureString, CASConstCaptureStringProxy>(),
    MakeKind<DataModel::ICaptureCurve, CASCaptureCurveProxy>(),
    MakeKind<DataModel::IConstCaptureCurve, CASConstCaptureCurveProxy>(),
    MakeKind<DataModel::ICaptureSurface, CASCaptureSurfaceProxy>(),
    MakeKind<DataModel::IConstCaptureSurface, CASConstCaptureSurfaceProxy>(),
    MakeKind<DataModel::Objects::IConstAction, CASConstActionProxy>(),
    // Needs more than an object: see CObjectPublication.
    {Runtime::TypeIdOf<DataModel::IConstCollection>(), CASCollectionProxy::GetScriptTypeName(), int(sizeof(CASCollectionProxy)),
     nullptr, nullptr},
    MakeKind<Core::IEventProvider, CASEventProviderProxy>(),
};

const SKind& GetKind(int kind) {
    return kKinds[kind > 0 && kind < int(std::size(kKinds)) ? kind : 0];
}

}

int GetProxyKind(const Runtime::IDynamicObject* object) {
    for (int kind = 1; object && kind < int(std::size(kKinds)); ++kind)
        if (object->GetObject(kKinds[kind].interfaceId))
            return kind;
    return 0;
}

const char* GetProxyTypeName(int kind) {
    return GetKind(kind).typeName;
}
int GetProxySize(int kind) {
    return GetKind(kind).size;
}

bool RegisterProxyClass(int kind, asIScriptEngine* engine, const char* className, const char* elementClassName) {
    const SKind& each = GetKind(kind);
    return each.registerClass ? each.registerClass(engine, className)
                              : CASCollectionProxy::Register(engine, className, elementClassName);
}

void ConstructProxy(int kind, void* place, CASProxyBlock& block, Runtime::IDynamicObject* object) {
    GetKind(kind).construct(place, block, object);
}

}
