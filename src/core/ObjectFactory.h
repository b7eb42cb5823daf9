#pragma once

#include "core/TypeInfo.h"

#include <cstring>
#include <memory>
#include <string_view>
#include <type_traits>

namespace Nexel::Runtime {

/// Creates objects from the identifiers of their class and of the interface wanted.
class IObjectFactory {
public:
    /// A new object, owned by the caller, already converted to the interface; null for identifiers that the factory
    /// does not know. Cast the result to exactly that interface.
    virtual void* Create(const char* classId, const char* interfaceId) const = 0;

    /// For classes that are their own interface.
    virtual void* Create(const char* id) const = 0;

    virtual ~IObjectFactory() = default;
};

/// Creates class C as interface I.
template <class C, class I>
class TObjectFactory : public virtual IObjectFactory {
    static_assert(std::is_same_v<C, I> || std::string_view(TypeIdOf<C>()) != TypeIdOf<I>(),
                  "the class has no identifier of its own: it inherits the interface's");

public:
    static const TObjectFactory& GetInstance() {
        static const TObjectFactory factory;
        return factory;
    }

    void* Create(const char* classId, const char* interfaceId) const override {
        if (std::strcmp(classId, TypeIdOf<C>()) != 0 || std::strcmp(interfaceId, TypeIdOf<I>()) != 0)
            return nullptr;
        return static_cast<I*>(new C());
    }

    void* Create(const char* id) const override { return Create(id, id); }
};

/// The process-wide registry of factories. It fills while the module loads and is only read afterwards, from any
/// thread; there is no lock.
class CObjectsFactory : public IObjectFactory {
public:
    static CObjectsFactory& GetInstance();

    CObjectsFactory();
    ~CObjectsFactory() override;
    CObjectsFactory(const CObjectsFactory&) = delete;
    CObjectsFactory& operator=(const CObjectsFactory&) = delete;

    /// The factory is not owned and must stay. False when the pair is taken: the first registration stays in force.
    bool Register(const char* classId, const char* interfaceId, const IObjectFactory& factory);
    bool IsRegistered(const char* classId, const char* interfaceId) const;
    void Unregister(const char* classId, const char* interfaceId);

    void* Create(const char* classId, const char* interfaceId) const override;
    void* Create(const char* id) const override;

private:
    struct SRegistrations;
    std::unique_ptr<SRegistrations> m_registrations;
};

bool IsObjectRegistered(const char* classId, const char* interfaceId);
void* CreateObject(const char* classId, const char* interfaceId);
void* CreateObject(const char* id);
bool RegisterObjectFactory(const char* classId, const char* interfaceId, const IObjectFactory& factory);
void UnregisterObjectFactory(const char* classId, const char* interfaceId);

/// A new object of a registered class as interface I, owned by the caller, or null.
template <class I>
std::unique_ptr<I> CreateObjectAs(const char* classId) {
    return std::unique_ptr<I>(static_cast<I*>(CreateObject(classId, TypeIdOf<I>())));
}

/// Registers class C as creatable through interface I. The unit that defines the class does it while the module
/// loads, one line for each interface:
///
///     [[maybe_unused]] const bool registered = Runtime::TStaticFactory<CAffineFunction, IFunction>::Register();
template <class C, class I = C>
struct TStaticFactory {
    static inline bool registered = false;

    static bool Register() {
        registered = RegisterObjectFactory(TypeIdOf<C>(), TypeIdOf<I>(), TObjectFactory<C, I>::GetInstance());
        return registered;
    }
};

}
