#pragma once

#include "core/IDisconnect.h"
#include "core/IEventProvider.h"
#include "datamodel/IObjectInfo.h"
#include "SkinEngine/model/ISkinDynamicObjectsDictionary.h"

namespace Nexel::DataModel {

/// Model objects gathered under one name, with one event for the changes of all. The members keep their owners.
class IConstObjectsGroup : public virtual Core::IDisconnect, public virtual Core::IValueChangedEventProvider {
public:
    static constexpr const char* kTypeName = "IConstObjectsGroup";
    static constexpr const char* kTypeId = "{0779F8E6-34E0-4DA5-9307-ECC37BE0FA8A}";

    virtual const IObjectInfo& GetInfo() const = 0;
    virtual IObjectInfo& GetInfo() = 0;

    /// The members, by the names that they have inside the group.
    virtual const AppEngine::ISkinDynamicObjectsDictionary& GetObjects() const = 0;
};

class IObjectsGroup : public virtual IConstObjectsGroup {
public:
    static constexpr const char* kTypeName = "IObjectsGroup";
    static constexpr const char* kTypeId = "{12663D68-42B5-49C5-B0FD-980E2E9CC844}";

    /// False when the name is taken.
    virtual bool AddObject(const char* name, Runtime::IDynamicObject& object) = 0;

    using IConstObjectsGroup::GetObjects;
    virtual AppEngine::ISkinDynamicObjectsDictionary& GetObjects() = 0;
};

}
