#pragma once

#include "core/ArgEventProvider.h"
#include "core/Ownership.h"
#include "core/TextMap.h"
#include "SkinEngine/model/ISkinDynamicObjectsDictionary.h"

namespace Nexel::AppEngine {

/// The dictionary. An object that it does not own must outlive its entry. One thread at a time.
class CDynamicObjectsDictionary : public ISkinDynamicObjectsDictionary {
public:
    explicit CDynamicObjectsDictionary(Core::IMessageLog* log = nullptr) : m_log(log) {}
    ~CDynamicObjectsDictionary() override;
    CDynamicObjectsDictionary(const CDynamicObjectsDictionary&) = delete;
    CDynamicObjectsDictionary& operator=(const CDynamicObjectsDictionary&) = delete;

    void Clear() override;
    bool AddObject(const char* name, Runtime::IDynamicObject* object, bool owned) override;
    Runtime::IDynamicObject* DetachObject(const char* name, bool& owned) override;
    void RemoveObject(const char* name) override;
    Runtime::IDynamicObject* GetObject(const char* name) const override;
    Containers::IIterator<Runtime::IDynamicObject>* CreateIterator() override;
    Containers::IConstIterator<Runtime::IDynamicObject>* CreateConstIterator() const override;
    Containers::IConstValueIterator<const char*>* CreateNamesIterator() const override;

    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override;
    Core::IMessageLog* GetMessageLog() const override { return m_log; }
    CEntryEvent& GetEntryAddedEvent() const override { return m_entryAdded; }
    CEntryEvent& GetEntryRemovedEvent() const override { return m_entryRemoved; }

private:
    using CEntries = Core::TTextMap<Core::TOwnership<Runtime::IDynamicObject>>;

    CEntries::iterator Find(const char* name);
    /// Tells of the removal first.
    Core::TOwnership<Runtime::IDynamicObject> Take(CEntries::iterator position);

    CEntries m_entries;
    Core::IMessageLog* m_log;
    mutable Core::TArgEventProvider<Entry&> m_entryAdded;
    mutable Core::TArgEventProvider<Entry&> m_entryRemoved;
};

}
