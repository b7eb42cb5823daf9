#pragma once

#include <list>

#include "core/IDynamicPropertyValue.h"
#include "core/SerializationTemplates.h"
#include "math/IFunction.h"
#include "SkinEngine/model/Forward.h"

namespace Nexel::AppEngine {

/// The values of a dictionary's objects, by name. It does not refer to the objects: a skin may be unloaded and loaded
/// again in between.
///
/// It holds what can be written back: parameters, curves, surfaces, texts, custom properties, the counts of collections,
/// and the members of groups.
class CModelState : public virtual Serialization::ISerializable {
public:
    CModelState();
    CModelState(const CModelState& other);
    CModelState(CModelState&& other) noexcept;
    CModelState& operator=(CModelState other) noexcept;
    ~CModelState() override;

    /// Replaces everything by the present values.
    void Capture(const ISkinDynamicObjectsDictionary& objects);

    /// Gives the values back. Objects that are missing or of another kind are reported to the dictionary's log.
    /// `keepUnlisted`: the others keep their values instead of going back to their defaults.
    void Restore(ISkinDynamicObjectsDictionary& objects, bool keepUnlisted) const;

    /// Gives its value to one of the objects, which has come after the others.
    void RestoreObject(const char* name, ISkinDynamicObjectsDictionary& objects) const;

    /// For a state that was captured after `wanted` could only be restored as far as `reached`: adds the values of the objects that
    /// are missing, and takes the wanted counts for those that have not changed since.
    void AddRefused(const CModelState& wanted, const CModelState& reached);

    void Clear();
    bool IsEmpty() const;

    /// By name, as documents have it.
    void Sort();

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// From an incremental document: whatever it holds replaces or adds to what is here.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    template <class T>
    using CValues = std::list<Serialization::TSerializableNamedValue<T>>;
    template <class I>
    using CObjects = std::list<Serialization::TSerializableNamedTypedPointer<I>>;

    template <class Function>
    static void ForEachList(Function function);
    void RestoreCounts(const ISkinDynamicObjectsDictionary& objects) const;
    void ResetUnlisted(ISkinDynamicObjectsDictionary& objects) const;

    CValues<double> m_params;
    CObjects<Math::IFunction> m_curves;
    CObjects<Math::IBinaryFunction> m_surfaces;
    CValues<char*> m_strings;
    CObjects<DataModel::Objects::IDynamicPropertyValue> m_properties;
    CValues<int> m_collectionCounts;
    CValues<CModelState> m_groups;
};

}
