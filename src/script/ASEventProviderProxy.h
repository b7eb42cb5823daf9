#pragma once

#include <vector>

#include "core/Command.h"
#include "script/ASProxyBase.h"

namespace Nexel::Core {
class IEventProvider;
}

namespace Nexel::AppEngineAngelScript {

/// "Event": scripts add functions to it with `+=` and take them away with `-=`, which looks for the last one added that has the
/// same declaration. They run when the event fires while a script is running on the same thread, within that script.
class CASEventProviderProxy : public CASProxyBase {
public:
    CASEventProviderProxy(CASProxyBlock& block, Core::IEventProvider* event);

    void Invalidate() override;
    void Destroy() override;

    static const char* GetScriptTypeName() { return "Event"; }
    static bool Register(AngelScript::asIScriptEngine* engine, const char* className = nullptr);

private:
    // They take over the reference to the function.
    CASEventProviderProxy& AddCallback(AngelScript::asIScriptFunction* callback);
    CASEventProviderProxy& RemoveCallback(AngelScript::asIScriptFunction* callback);
    void OnEvent();

    Core::IEventProvider* m_event;
    Core::TCommand<CASEventProviderProxy> m_listener;
    /// Each with a reference.
    std::vector<AngelScript::asIScriptFunction*> m_callbacks;
};

}
