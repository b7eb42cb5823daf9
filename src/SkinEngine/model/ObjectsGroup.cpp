#include "SkinEngine/model/ObjectsGroup.h"

#include <memory>
#include <set>

#include "SkinEngine/model/ModelObjectContent.h"

namespace Nexel::AppEngine {
namespace {

using DataModel::IConstObjectsGroup;
using Runtime::IDynamicObject;

/// Whether the object is that group or has it among its members, at any depth.
bool Holds(const IDynamicObject& object, const IConstObjectsGroup& group, std::set<const IConstObjectsGroup*>& searched) {
    const IConstObjectsGroup* other = Runtime::QueryObject<IConstObjectsGroup>(object);
    if (other == &group)
        return true;
    if (!other || !searched.insert(other).second)
        return false;
    const std::unique_ptr<Containers::IConstIterator<IDynamicObject>> member(other->GetObjects().CreateConstIterator());
    for (member->First(); !member->IsEnd(); member->Next())
        if (Holds(*member->Get(), group, searched))
            return true;
    return false;
}

/// Calls `operation(name, object)` for all members and answers whether all calls succeeded.
template <class Dictionary, class Operation>
bool ForEachMember(Dictionary& objects, Operation operation) {
    const auto object = [&] {
        if constexpr (std::is_const_v<Dictionary>)
            return std::unique_ptr<Containers::IConstIterator<IDynamicObject>>(objects.CreateConstIterator());
        else
            return std::unique_ptr<Containers::IIterator<IDynamicObject>>(objects.CreateIterator());
    }();
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(objects.CreateNamesIterator());
    bool ok = true;
    object->First();
    for (name->First(); !name->IsEnd(); name->Next(), object->Next())
        ok = operation(name->GetValue(), *object->Get()) && ok;
    return ok;
}

}

CObjectsGroup::CObjectsGroup()
    : m_addedListener(this, &CObjectsGroup::OnObjectAdded),
      m_removedListener(this, &CObjectsGroup::OnObjectRemoved),
      m_memberListener(this, &CObjectsGroup::OnObjectChanged) {
    m_objects.GetEntryAddedEvent().AddListener(m_addedListener);
    m_objects.GetEntryRemovedEvent().AddListener(m_removedListener);
}

CObjectsGroup::~CObjectsGroup() {
    CObjectsGroup::Disconnect();
}

bool CObjectsGroup::AddObject(const char* name, IDynamicObject& object) {
    // Whoever walks through a group's members would never come to an end.
    std::set<const IConstObjectsGroup*> searched;
    if (Holds(object, *this, searched))
        return false;
    return m_objects.AddObject(name, &object, false);
}

void CObjectsGroup::Disconnect() {
    m_objects.Clear();
}

void CObjectsGroup::OnObjectAdded(Entry& entry) {
    if (auto* source = Runtime::QueryObject<Core::IValueChangedEventProvider>(*entry.object))
        source->GetValueChangedEvent().AddListener(m_memberListener);
}

void CObjectsGroup::OnObjectRemoved(Entry& entry) {
    // Under two names the member has two registrations, and one of them stays.
    Core::ICommand* listener = &m_memberListener;
    if (auto* source = Runtime::QueryObject<Core::IValueChangedEventProvider>(*entry.object))
        source->GetValueChangedEvent().RemoveListener(listener, false);
}

void CObjectsGroup::OnObjectChanged() {
    m_changed.Notify();
}

bool CObjectsGroupContentSerializer::Serialize(Serialization::IWriteDataStream& stream) const {
    return ForEachMember(m_group->GetObjects(),
                         [&](const char* name, const IDynamicObject& object) { return WriteObjectContent(stream, name, object); });
}

bool CObjectsGroupContentDeSerializer::DeSerialize(Serialization::IReadDataStream& stream) {
    return ForEachMember(m_group->GetObjects(),
                         [&](const char* name, IDynamicObject& object) { return ReadObjectContent(stream, name, object); });
}

}
