#pragma once

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::AngelScriptEngine {

/// A compiled piece of script. With a log, the messages of the run go there instead of the engine's log.
/// It may outlive its engine and then only fails.
class IASScript {
public:
    /// True when it ran to its end.
    virtual bool Execute(Core::IMessageLog* log = nullptr) = 0;

    /// Runs it and copies what it returns to the address, which must hold an object of that type; of a handle it gets a
    /// reference of its own. `typeId` is the script library's number for the type. False, and nothing is copied, when the
    /// script failed or returns something else.
    virtual bool Evaluate(void* result, int typeId, Core::IMessageLog* log = nullptr) = 0;

    virtual ~IASScript() = default;
};

}
