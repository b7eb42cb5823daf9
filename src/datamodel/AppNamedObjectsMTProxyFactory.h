#pragma once

#include "core/DynamicObject.h"

namespace Nexel::System {
class IThreadInvoker;
}

namespace Nexel::AppEngine {

/// Gives other threads access to the named texts of a model. A proxy that it makes belongs to the thread that asked for
/// it and must go before the model does.
class CAppNamedObjectsMTProxyFactory : public Runtime::INamedObjectsFactory {
public:
    /// `modelInvoker` is that of the model's thread, `updateInvoker` that of the thread on which the proxies are used;
    /// without the latter they read through. Everything must outlive the proxies.
    CAppNamedObjectsMTProxyFactory(const Runtime::IDynamicObjectsDictionary& objects, System::IThreadInvoker& modelInvoker,
                                   System::IThreadInvoker* updateInvoker);

    /// Serves ICaptureString and IConstCaptureString. Null for any other interface, an object that does not offer it and
    /// an unknown name.
    void* Create(const char* name, const char* interfaceId) override;

private:
    const Runtime::IDynamicObjectsDictionary& m_objects;
    System::IThreadInvoker& m_modelInvoker;
    System::IThreadInvoker* m_updateInvoker;
};

}
