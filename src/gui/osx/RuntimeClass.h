#pragma once

#include <unordered_map>

#include "core/CriticalSection.h"
#include "gui/Forward.h"
#include "platform/appkit/Application.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Class.h"
#include "platform/foundation/Selector.h"

/// Our classes for the platform are made at run time. Their names begin with the address of this module, so that several modules of
/// this system in one process don't get into each other's way.
namespace Nexel::GUI::OSX {

/// Variables of native objects that lead to their widget or window object.
constexpr const char* kWidgetVariable = "m_GUIWidgetBaseMember";
constexpr const char* kWindowVariable = "m_GUIWindowBaseMember";

/// For whoever speaks to the platform: what that makes on the way is released at the end.
class CAutoreleasePool {
public:
    CAutoreleasePool() { AppKit::LoadApplication(); }

private:
    Foundation::AutoreleasePool m_pool;
};

/// A new class derived from `superclass`, to which methods and variables can be added; none gives NSObject. Its name comes from
/// `role` and the superclass, or from `role` alone when there is none. Register it afterwards.
Foundation::Class* AllocateClass(const char* role, Foundation::Class* superclass = nullptr);
/// The class that was registered for this role and superclass, or none.
Foundation::Class* FindClass(const char* role, Foundation::Class* superclass = nullptr);
/// From now on the class can have instances. It is disposed of when the module is unloaded.
bool RegisterClass(Foundation::Class* created);

/// A pointer variable.
void AddPointerVariable(Foundation::Class* created, const char* name);
/// The nearest class without the method `marker`, which all of ours for such objects have: where the platform's own methods are.
Foundation::Class* GetPlatformClass(NativeObject* object, Foundation::Selector marker);

/// All views, or windows, that have an adapter. When the module is unloaded, they get their own classes back. For any thread.
template <class Adapter>
class TAdapterMap {
public:
    ~TAdapterMap() {
        // An adapter removes itself when it goes.
        while (Adapter* adapter = GetAny())
            delete adapter;
        m_gone = true;
    }

    void Add(NativeObject* object, Adapter* adapter) {
        const Core::CAutoLock lock(m_lock);
        m_adapters.emplace(object, adapter);
    }
    void Remove(NativeObject* object) {
        const Core::CAutoLock lock(m_lock);
        m_adapters.erase(object);
    }
    /// None when the object has no adapter.
    Adapter* Find(NativeObject* object) {
        if (m_gone)
            return nullptr;
        const Core::CAutoLock lock(m_lock);
        const auto found = m_adapters.find(object);
        return found == m_adapters.end() ? nullptr : found->second;
    }

private:
    Adapter* GetAny() {
        const Core::CAutoLock lock(m_lock);
        return m_adapters.empty() ? nullptr : m_adapters.begin()->second;
    }

    /// Views and windows that the main thread's last pool holds are released after the map has gone with the module.
    static inline bool m_gone = false;
    System::CCriticalSection m_lock;
    std::unordered_map<NativeObject*, Adapter*> m_adapters;
};

}
