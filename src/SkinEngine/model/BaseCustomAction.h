#pragma once

#include <initializer_list>
#include <utility>

#include "core/DynamicObject.h"
#include "core/IMessageLog.h"
#include "SkinEngine/model/ICustomAction.h"

namespace Nexel::AppEngine {

/// The message log of actions and of their factories, which isn't owned.
template <class I>
class TMessageLogOwner : public I {
public:
    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override { return std::exchange(m_log, log); }

protected:
    void Report(std::initializer_list<const char*> parts) const;

    Core::IMessageLog* m_log = nullptr;
};

class CBaseCustomAction : public TMessageLogOwner<ICustomAction> {
protected:
    /// An object of the model by its name; a missing one is reported.
    Runtime::IDynamicObject* FindObject(IAppModelConnect& model, const char* name) const;

    /// The same as interface I, of which `kind` tells in the report.
    template <class I>
    I* FindObjectAs(IAppModelConnect& model, const char* name, const char* kind) const {
        Runtime::IDynamicObject* object = FindObject(model, name);
        if (!object)
            return nullptr;
        I* found = Runtime::QueryObject<I>(*object);
        if (!found)
            Report({name, ": Unknown ", kind, " identifier (wrong object type)."});
        return found;
    }

    /// For attributes that may be left out: without a name nothing is wanted, and `object` stays none. False when it is missing.
    template <class I>
    bool ConnectObject(IAppModelConnect& model, const char* name, const char* kind, I*& object) const {
        object = *name ? FindObjectAs<I>(model, name, kind) : nullptr;
        return object || !*name;
    }
};

using CBaseCustomActionFactory = TMessageLogOwner<ICustomActionFactory>;

/// For actions that are constructed with the attributes of their element.
template <class Action>
class TCustomActionFactory : public CBaseCustomActionFactory {
public:
    ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const override { return new Action(attributes); }
};

}
