#pragma once

#include "core/IDynamicObject.h"
#include "core/IIterator.h"

#include <memory>

namespace Nexel::Core {
class IVoid;
}

namespace Nexel::Runtime {

/// A directory of the interfaces that an object offers. Whoever exposes an object adds, for each interface I, a
/// `TOwnership<I>` that does not own it under the identifier of I; the directory is then good as long as the object
/// lives. One thread at a time.
class CDynamicObject : public virtual IDynamicObject {
public:
    static constexpr const char* kTypeName = "CDynamicObject";
    static constexpr const char* kTypeId = "{333790A5-1B99-4191-9302-B44A3503D4E4}";

    explicit CDynamicObject(int expectedCount = 0);
    ~CDynamicObject() override;
    CDynamicObject(const CDynamicObject&) = delete;
    CDynamicObject& operator=(const CDynamicObject&) = delete;

    /// Takes the holder over in any case: it is deleted when the name is null, empty or taken, and false returned.
    bool AddObject(Core::IVoid* holder, const char* name);
    void RemoveObject(const char* name);

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;

private:
    struct SHolders;

    Core::IVoid* Find(const char* name) const;

    std::unique_ptr<SHolders> m_holders;
};

/// Creates an object that gives access to a named model object through an interface.
class INamedObjectsFactory {
public:
    /// A new object, owned by the caller, as that interface; or null.
    virtual void* Create(const char* name, const char* interfaceId) = 0;
    virtual ~INamedObjectsFactory() = default;
};

/// The named objects of a model.
class IDynamicObjectsDictionary {
public:
    /// Removes all objects and deletes the owned ones.
    virtual void Clear() = 0;

    /// Refuses a name that is taken; an object handed over as owned is then deleted.
    virtual bool AddObject(const char* name, IDynamicObject* object, bool owned) = 0;

    /// Removes an object without deleting it and tells whether it was owned; null for an absent name.
    virtual IDynamicObject* DetachObject(const char* name, bool& owned) = 0;
    virtual void RemoveObject(const char* name) = 0;
    virtual IDynamicObject* GetObject(const char* name) const = 0;

    /// The three iterators walk in the same order. The caller deletes them.
    virtual Containers::IIterator<IDynamicObject>* CreateIterator() = 0;
    virtual Containers::IConstIterator<IDynamicObject>* CreateConstIterator() const = 0;
    virtual Containers::IConstValueIterator<const char*>* CreateNamesIterator() const = 0;

    virtual ~IDynamicObjectsDictionary() = default;
};

}
