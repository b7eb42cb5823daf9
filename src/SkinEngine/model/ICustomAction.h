#pragma once

namespace Nexel::Containers {
class IConstNamedAttributes;
}

namespace Nexel::Core {
class IMessageLog;
}

namespace Nexel::Runtime {
class IDynamicObject;
}

namespace Nexel::System {
class IThreadInvoker;
class ITimerProvider;
}

namespace Nexel::AppEngine {

/// A skin's model as actions and custom widgets see it.
class IAppModelConnect {
public:
    /// Null when there is none of that name.
    virtual Runtime::IDynamicObject* GetObject(const char* name) = 0;
    virtual System::IThreadInvoker& GetThreadInvoker() const = 0;
    virtual System::ITimerProvider& GetTimerProvider() const = 0;
    virtual ~IAppModelConnect() = default;
};

/// What one ACTION element of a registered type does.
class ICustomAction {
public:
    /// Where problems are reported; nowhere at all when null. Returns the log before.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;

    /// Looks up every object that the action needs, and forgets those of an earlier call first. False when one is missing.
    /// Also called on trial with a model that has no objects, only to learn the names.
    virtual bool Connect(IAppModelConnect& model) = 0;
    virtual void Disconnect() = 0;

    virtual void Execute() = 0;
    virtual ~ICustomAction() = default;
};

/// Makes the actions of one type.
class ICustomActionFactory {
public:
    /// Returns the log before.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;

    /// A new action, owned by the caller; null when the element's attributes don't allow one.
    virtual ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const = 0;
    virtual ~ICustomActionFactory() = default;
};

}
