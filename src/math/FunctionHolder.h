#pragma once

#include "core/Ownership.h"
#include "math/IFunction.h"

namespace Nexel::Math {

/// The function that stands where none was given: the identity, the average, or the constant 0. The first two are
/// shared objects, which nobody deletes.
template <class I>
I& GetDefaultFunction();

template <>
IFunction& GetDefaultFunction<IFunction>();
template <>
IBinaryFunction& GetDefaultFunction<IBinaryFunction>();
template <>
IConstant& GetDefaultFunction<IConstant>();

/// A member that always holds a function, its own or a shared one: none is the default function. Copies hold and own a
/// clone.
template <class I>
class TFunctionHolder {
public:
    explicit TFunctionHolder(const I* function = nullptr, bool owned = false) { Set(function, owned); }

    /// The function held until now is deleted when it was owned, unless it is the same.
    void Set(const I* function, bool owned) {
        if (function)
            m_holder.Set(function, owned);
        else
            m_holder.Set(&GetDefaultFunction<I>(), false);
    }

    const I& operator*() const { return *m_holder.GetObject(); }
    const I* operator->() const { return m_holder.GetObject(); }

    bool Write(Serialization::IWriteDataStream& stream, const char* name) const;

    /// Reads the function that was written under the name. A shared one is never changed, only replaced. What is
    /// missing becomes the default function, or stays in an incremental stream; the result is false either way.
    bool Read(Serialization::IReadDataStream& stream, const char* name);

private:
    Core::TOwnershipWithClone<const I> m_holder;
};

}
