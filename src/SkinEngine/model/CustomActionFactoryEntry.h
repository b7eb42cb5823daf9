#pragma once

#include <memory>

#include "core/CharString.h"
#include "core/ICommand.h"
#include "core/Ownership.h"
#include "SkinEngine/model/Forward.h"
#include "SkinEngine/model/ICustomAction.h"

namespace Nexel::Core {
class IEnable;
}

namespace Nexel::DataModel {
class IObjectInfo;
}

namespace Nexel::AppEngine {

/// What a registered action type needs of the model factory that keeps it.
class ICustomActionOwner {
public:
    /// May be null.
    virtual Core::IMessageLog* GetMessageLog() const = 0;

    /// Where the actions go.
    virtual ISkinModel& GetTargetModel() const = 0;

    // The model in which names are looked up: for the item of a collection, that of the whole skin.
    virtual ISkinModelExposure& GetUsedNames() const = 0;
    virtual ISkinDynamicObjectsDictionary& GetObjects() const = 0;

    /// Runs once all objects exist. Takes the command over.
    virtual void AddLinkCommand(std::unique_ptr<Core::TIReturnCommand<bool>> command) = 0;

    // Attributes that all elements have in common.
    virtual bool ExposeEnabledState(Core::IEnable& object, const Containers::IConstNamedAttributes& attributes) = 0;
    virtual void ApplyNameAndComment(DataModel::IObjectInfo& info, const Containers::IConstNamedAttributes& attributes) = 0;

    virtual ~ICustomActionOwner() = default;
};

/// A registered type of action. Both operations take the attributes of an ACTION element and answer whether it was handled.
class CCustomActionFactoryEntry {
public:
    CCustomActionFactoryEntry(ICustomActionOwner& owner, const char* typeName, ICustomActionFactory* factory, bool owned);

    /// The first pass: adds the names of the objects that the action will need to the used names.
    bool PreParseAction(const Containers::IConstNamedAttributes& attributes);

    /// The second pass: makes the action, if anything uses it, and connects it once all objects exist.
    bool ParseAction(const Containers::IConstNamedAttributes& attributes);

    const char* GetTypeName() const { return m_typeName.GetString(); }

private:
    Core::CCharString m_typeName;
    Core::TOwnership<ICustomActionFactory> m_factory;
    ICustomActionOwner& m_owner;
};

}
