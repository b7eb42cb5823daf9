#include "datamodel/AppNamedObjectsMTProxyFactory.h"

#include <memory>

#include "core/Command.h"
#include "core/StringFunctions.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "datamodel/ObjectHold.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;

struct SLookup {
    void Run() {
        Runtime::IDynamicObject* object = objects.GetObject(name);
        found = object ? object->GetObject(interfaceId) : nullptr;
        hold = HoldObject(object);
    }

    const Runtime::IDynamicObjectsDictionary& objects;
    const char* name;
    const char* interfaceId;
    void* found = nullptr;
    CObjectHold hold = nullptr;
};

/// As the source's interface, which is the one that was asked for.
template <class TProxy, class TSource>
void* CreateProxy(const SLookup& lookup, System::IThreadInvoker* updateInvoker, System::IThreadInvoker& sourceInvoker) {
    struct SHolder {
        CObjectHold hold;
    };
    struct CHoldingProxy : SHolder, TProxy {
        using TProxy::TProxy;
    };
    auto proxy = std::make_unique<CHoldingProxy>(*static_cast<TSource*>(lookup.found), updateInvoker, sourceInvoker);
    proxy->hold = lookup.hold;
    return proxy->IsConnected() ? static_cast<TSource*>(proxy.release()) : nullptr;
}

}

CAppNamedObjectsMTProxyFactory::CAppNamedObjectsMTProxyFactory(const Runtime::IDynamicObjectsDictionary& objects,
                                                               System::IThreadInvoker& modelInvoker,
                                                               System::IThreadInvoker* updateInvoker)
    : m_objects(objects), m_modelInvoker(modelInvoker), m_updateInvoker(updateInvoker) {}

void* CAppNamedObjectsMTProxyFactory::Create(const char* name, const char* interfaceId) {
    const bool writable = Core::StrEquals(interfaceId, Runtime::TypeIdOf<ICaptureString>());
    if (!name || (!writable && !Core::StrEquals(interfaceId, Runtime::TypeIdOf<IConstCaptureString>())))
        return nullptr;

    // The names belong to the model's thread too.
    SLookup lookup{m_objects, name, interfaceId};
    Core::TCommand find(&lookup, &SLookup::Run);
    m_modelInvoker.Invoke(&find, false);
    if (!lookup.found)
        return nullptr;

    return writable ? CreateProxy<TCaptureValueMTProxy<ICaptureString>, ICaptureString>(lookup, m_updateInvoker, m_modelInvoker)
                    : CreateProxy<TConstCaptureValueMTProxy<IConstCaptureString>, IConstCaptureString>(lookup, m_updateInvoker,
                                                                                                       m_modelInvoker);
}

}
