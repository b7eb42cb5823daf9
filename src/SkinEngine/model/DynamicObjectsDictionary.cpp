#include "SkinEngine/model/DynamicObjectsDictionary.h"

#include <utility>

#include "core/IMessageLog.h"
#include "core/StdIterators.h"

namespace Nexel::AppEngine {
namespace {

using Runtime::IDynamicObject;

struct SObjectAdapt {
    template <class E>
    IDynamicObject* operator()(E& entry) const {
        return entry.second.GetObject();
    }
};

void Report(Core::IMessageLog* log, const Core::CCharString& text) {
    if (log)
        log->Log(Core::IMessageLog::Error, text.GetString(), 0);
}

}

void ReportUnknownObject(const ISkinDynamicObjectsDictionary& dictionary, const char* name, const char* kind) {
    Core::CCharString text(name);
    if (kind) {
        text.Append(": Unknown ");
        text.Append(kind);
        text.Append(" identifier (wrong object type).");
    } else {
        text.Append(": Unknown identifier (object does not exist).");
    }
    Report(dictionary.GetMessageLog(), text);
}

CDynamicObjectsDictionary::~CDynamicObjectsDictionary() {
    CDynamicObjectsDictionary::Clear();
}

void CDynamicObjectsDictionary::Clear() {
    while (!m_entries.empty())
        Take(m_entries.begin());
}

bool CDynamicObjectsDictionary::AddObject(const char* name, IDynamicObject* object, bool owned) {
    Core::TOwnership<IDynamicObject> holder(object, owned);
    const auto [position, added] = m_entries.try_emplace(Core::CCharString(name), std::move(holder));
    if (!added) {
        Core::CCharString text("'");
        text.Append(name);
        text.Append("' : this object identifier already exists, use another identifier.");
        Report(m_log, text);
        return false;
    }
    Entry entry{position->first.GetString(), object};
    m_entryAdded.Notify(entry);
    return true;
}

IDynamicObject* CDynamicObjectsDictionary::DetachObject(const char* name, bool& owned) {
    const auto position = Find(name);
    if (position == m_entries.end())
        return nullptr;
    Core::TOwnership<IDynamicObject> holder = Take(position);
    IDynamicObject* object = holder.GetObject();
    owned = holder.IsOwned();
    holder.Set(object, false);
    return object;
}

void CDynamicObjectsDictionary::RemoveObject(const char* name) {
    const auto position = Find(name);
    if (position != m_entries.end())
        Take(position);
}

IDynamicObject* CDynamicObjectsDictionary::GetObject(const char* name) const {
    if (!name)
        return nullptr;
    const auto position = Core::FindText(m_entries, name);
    return position == m_entries.end() ? nullptr : position->second.GetObject();
}

Containers::IIterator<IDynamicObject>* CDynamicObjectsDictionary::CreateIterator() {
    return new Containers::TStdIterator<IDynamicObject, CEntries, SObjectAdapt>(m_entries);
}

Containers::IConstIterator<IDynamicObject>* CDynamicObjectsDictionary::CreateConstIterator() const {
    return new Containers::TStdConstIterator<IDynamicObject, CEntries, SObjectAdapt>(m_entries);
}

Containers::IConstValueIterator<const char*>* CDynamicObjectsDictionary::CreateNamesIterator() const {
    return new Containers::TStdConstValueIterator<const char*, CEntries, Containers::CFirstAdapt>(m_entries);
}

Core::IMessageLog* CDynamicObjectsDictionary::SetMessageLog(Core::IMessageLog* log) {
    return std::exchange(m_log, log);
}

CDynamicObjectsDictionary::CEntries::iterator CDynamicObjectsDictionary::Find(const char* name) {
    return name ? Core::FindText(m_entries, name) : m_entries.end();
}

Core::TOwnership<IDynamicObject> CDynamicObjectsDictionary::Take(CEntries::iterator position) {
    Entry entry{position->first.GetString(), position->second.GetObject()};
    m_entryRemoved.Notify(entry);
    Core::TOwnership<IDynamicObject> holder = std::move(position->second);
    m_entries.erase(position);
    return holder;
}

}
