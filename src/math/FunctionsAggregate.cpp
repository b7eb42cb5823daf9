#include "math/FunctionsAggregate.h"

#include "core/SerializationTemplates.h"
#include "core/TypeSerializer.h"

namespace Nexel::Math {

template <class T>
TNFunctionsAggregate<T>::TNFunctionsAggregate(int count, bool owned) : m_functions(count), m_owned(owned) {}

template <class T>
TNFunctionsAggregate<T>::TNFunctionsAggregate(const TNFunctionsAggregate& other) : m_functions(other.m_functions), m_owned(false) {
    TakeClones();
}

template <class T>
TNFunctionsAggregate<T>::~TNFunctionsAggregate() {
    Clear();
}

template <class T>
void TNFunctionsAggregate<T>::Clear() {
    for (int i = 0; i < GetCount(); ++i)
        Replace(i, nullptr);
    m_functions.SetSize(0, true);
}

template <class T>
void TNFunctionsAggregate<T>::SetCount(int count) {
    const int oldCount = GetCount();
    for (int i = std::max(count, 0); i < oldCount; ++i)
        Replace(i, nullptr);
    m_functions.SetSize(count, true);
    for (int i = oldCount; i < GetCount(); ++i)
        m_functions[i] = nullptr;
}

template <class T>
void TNFunctionsAggregate<T>::SetFunction(int index, T* function) {
    if (index >= 0 && index < GetCount())
        Replace(index, function);
}

template <class T>
void TNFunctionsAggregate<T>::Replace(int index, T* function) {
    if (m_owned && m_functions[index] != function)
        delete m_functions[index];
    m_functions[index] = function;
}

template <class T>
void TNFunctionsAggregate<T>::TakeClones() {
    for (T*& function : m_functions) {
        if (function)
            function = function->Clone();
    }
    m_owned = true;
}

template <class T>
bool TNFunctionsAggregate<T>::Serialize(Serialization::IWriteDataStream& stream) const {
    Core::TDynamicVector<Serialization::CTypeSerializer> writers(GetCount());
    for (int i = 0; i < GetCount(); ++i)
        writers[i] = Serialization::CTypeSerializer(m_functions[i]);
    return stream.WriteObject("functions", Serialization::TVectorSerializer(writers, "item"));
}

template <class T>
bool TNFunctionsAggregate<T>::DeSerialize(Serialization::IReadDataStream& stream) {
    if (!m_owned && stream.IsIncremental())
        TakeClones();

    using Readers = Core::TDynamicVector<Serialization::TRuntimeDeSerializer<T>>;
    Readers readers(GetCount());
    for (int i = 0; m_owned && i < GetCount(); ++i)
        readers[i].SetObject(m_functions[i]);
    Serialization::TDynamicVectorDeSerializer<Readers> reader(readers, "item");

    // Changes come without a count when that stayed, which the reader takes for a failure. What it read counts.
    if (!stream.ReadObject("functions", reader) && !stream.IsIncremental()) {
        for (int i = 0; i < readers.GetSize(); ++i) {
            const bool isUpdated = m_owned && i < GetCount() && readers[i].GetObject() == m_functions[i];
            if (!isUpdated)
                delete readers[i].GetObject();
        }
        Clear();
        return false;
    }

    // Not an override: what a derived class keeps beside its slots is not in the document.
    TNFunctionsAggregate::SetCount(readers.GetSize());
    if (!m_owned) {
        // What the document left alone stays, as a copy of its own.
        for (int i = 0; i < GetCount(); ++i) {
            if (readers[i].GetObject())
                m_functions[i] = nullptr;
        }
        TakeClones();
    }
    for (int i = 0; i < GetCount(); ++i) {
        if (T* function = readers[i].GetObject())
            Replace(i, function);
    }
    return true;
}

template class TNFunctionsAggregate<IFunction>;

}
