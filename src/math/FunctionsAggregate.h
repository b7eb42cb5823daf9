#pragma once

#include "core/DynamicVector.h"
#include "core/IVector.h"
#include "math/IFunction.h"

namespace Nexel::Math {

/// The base of functions that are made of a numbered list of others. A slot may be empty.
///
/// Either the aggregate owns all its functions or none. Copies own clones, and after reading a document it owns what it
/// holds, so that a function of someone else is never changed in place.
template <class T>
class TNFunctionsAggregate : public virtual T, public virtual Containers::ICount {
public:
    TNFunctionsAggregate(int count, bool owned);
    TNFunctionsAggregate(const TNFunctionsAggregate& other);
    TNFunctionsAggregate& operator=(const TNFunctionsAggregate&) = delete;
    ~TNFunctionsAggregate() override;

    /// Leaves no slot.
    void Clear();

    int GetCount() const override { return m_functions.GetSize(); }
    /// New slots are empty.
    void SetCount(int count) override;

    /// Null for an empty slot.
    T* GetFunction(int index) const { return m_functions[index]; }
    /// Puts a function, or none, into a slot, under the ownership given at construction. An index beyond the slots
    /// changes nothing: the function stays with the caller.
    void SetFunction(int index, T* function);
    bool IsOwner() const { return m_owned; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    TNFunctionsAggregate* Clone() const override = 0;

private:
    /// Replaces the function of a slot, which exists, and deletes the old one when it was owned.
    void Replace(int index, T* function);
    void TakeClones();

    Core::TDynamicVector<T*> m_functions;
    bool m_owned;
};

extern template class TNFunctionsAggregate<IFunction>;

}
