#pragma once

#include <cstddef>

#include "core/IDisconnect.h"
#include "core/IVector.h"

namespace Nexel::Containers {
class IConstNamedAttributes;
}

namespace Nexel::AppEngine {

/// One built item of a collection. It is always disconnected from everything outside it before it is deleted.
class ISkinCollectionItem : public virtual Core::IDisconnect {
public:
    /// As CSkinBudget counts it.
    virtual std::size_t GetSize() const = 0;
};

/// Builds and owns the items of one collection. `GetCount` is the number of its places, which may be empty.
///
/// A change of the count is announced by its sign: places are added by `BeginCountChange`, filled or emptied one by one,
/// and taken away by `EndCountChange`.
class ISkinCollectionItemFactory : public virtual Containers::IConstCount {
public:
    virtual void BeginCountChange(int delta) = 0;

    /// The attributes replace the parameters in the item's content. The place stays empty when the skin has no room for the item.
    virtual void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) = 0;
    /// The same on trial, while the skin is compiled.
    virtual void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) = 0;
    virtual void DeleteItem(int index) = 0;

    /// Null when the place is empty.
    virtual ISkinCollectionItem* GetItem(int index) const = 0;

    virtual void EndCountChange(int delta) = 0;
};

}
