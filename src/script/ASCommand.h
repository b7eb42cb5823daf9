#pragma once

#include "core/ICommand.h"
#include "core/Ownership.h"
#include "script/IASScript.h"

namespace Nexel::AngelScriptEngine {

/// Runs a script as the command of any event. Without one it does nothing.
class CASCommand : public Core::ICommand {
public:
    /// The log is not owned; null means the engine's.
    explicit CASCommand(IASScript* script = nullptr, bool owned = false, Core::IMessageLog* log = nullptr)
        : m_script(script, owned), m_log(log) {}

    void Execute() override { Run(); }
    /// Tells whether there was a script and it ran to its end. The script may replace itself and delete the command.
    bool Run() { return m_script.GetObject() && m_script.GetObject()->Execute(m_log); }

    void SetScript(IASScript* script, bool owned) { m_script.Set(script, owned); }

private:
    Core::TOwnership<IASScript> m_script;
    Core::IMessageLog* m_log;
};

}
