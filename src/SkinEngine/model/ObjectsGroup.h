#pragma once

#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/ISerializable.h"
#include "datamodel/ObjectInfo.h"
#include "SkinEngine/model/DynamicObjectsDictionary.h"
#include "SkinEngine/model/IObjectsGroup.h"

namespace Nexel::AppEngine {

/// The group. Its members must outlive it, or its `Disconnect`, which removes them all.
class CObjectsGroup : public virtual DataModel::IObjectsGroup {
public:
    CObjectsGroup();
    ~CObjectsGroup() override;
    CObjectsGroup(const CObjectsGroup&) = delete;
    CObjectsGroup& operator=(const CObjectsGroup&) = delete;

    bool AddObject(const char* name, Runtime::IDynamicObject& object) override;
    void Disconnect() override;

    const DataModel::IObjectInfo& GetInfo() const override { return m_info; }
    DataModel::IObjectInfo& GetInfo() override { return m_info; }
    const ISkinDynamicObjectsDictionary& GetObjects() const override { return m_objects; }
    ISkinDynamicObjectsDictionary& GetObjects() override { return m_objects; }
    Core::IEventProvider& GetValueChangedEvent() const override { return m_changed; }

private:
    using Entry = ISkinDynamicObjectsDictionary::Entry;

    void OnObjectAdded(Entry& entry);
    void OnObjectRemoved(Entry& entry);
    void OnObjectChanged();

    DataModel::CObjectInfo m_info{"", ""};
    CDynamicObjectsDictionary m_objects;
    mutable Core::CEventProvider m_changed;
    Core::TArgCommand<CObjectsGroup, Entry&> m_addedListener;
    Core::TArgCommand<CObjectsGroup, Entry&> m_removedListener;
    Core::TCommand<CObjectsGroup> m_memberListener;
};

/// Writes each member's value under its name.
class CObjectsGroupContentSerializer : public Serialization::ISerialize {
public:
    explicit CObjectsGroupContentSerializer(const DataModel::IConstObjectsGroup& group) : m_group(&group) {}
    /// False when a member has no value, such as an action. The others are written all the same.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;

private:
    const DataModel::IConstObjectsGroup* m_group;
};

class CObjectsGroupContentDeSerializer : public Serialization::IDeSerialize {
public:
    explicit CObjectsGroupContentDeSerializer(DataModel::IObjectsGroup& group) : m_group(&group) {}
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    DataModel::IObjectsGroup* m_group;
};

}
