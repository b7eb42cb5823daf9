#pragma once

#include "core/IIterator.h"

namespace Nexel::Containers {

/// Texts by name, as a skin element or a document carries them. Names differ by letter case too.
class IConstNamedAttributes {
public:
    /// The value, good until it is changed or removed; null when the name is null or absent. An empty value gives
    /// the empty text.
    virtual const char* GetAttribute(const char* name) const = 0;

    /// Both iterators walk the pairs in the same order, which is neither that of the names nor that of insertion.
    /// The caller deletes them.
    virtual IConstValueIterator<const char*>* CreateNamesIterator() const = 0;
    virtual IConstValueIterator<const char*>* CreateValuesIterator() const = 0;

    virtual ~IConstNamedAttributes() = default;
};

class INamedAttributes : public virtual IConstNamedAttributes {
public:
    /// Sets or replaces a value; null stores the empty text. A null or empty name is ignored.
    virtual void SetAttribute(const char* name, const char* value) = 0;
    virtual void RemoveAttribute(const char* name) = 0;
    virtual void Clear() = 0;
};

}
