#pragma once

#include "core/DynamicVector.h"
#include "core/IVector.h"

#include <type_traits>
#include <utility>

namespace Nexel::Containers {

/// Presents an item as it is, or as one of its bases.
struct SIdentityConverter {
    template <class T>
    T& operator()(T& item) const {
        return item;
    }
};

/// The number of items of a vector interface or of a growable vector.
template <class Source>
int CountOf(const Source& source) {
    if constexpr (requires { source.GetCount(); })
        return source.GetCount();
    else
        return source.GetSize();
}

template <class Source>
decltype(auto) ItemOf(Source& source, int index) {
    if constexpr (requires { source.Get(index); })
        return source.Get(index);
    else
        return (source[index]);
}

/// A window on another vector, which must outlive it. With a count of -1 it reports the source's whole count, also
/// when it begins at an offset: the caller then stays within what is there.
template <class Source>
class TVectorWindow {
public:
    TVectorWindow() = default;
    explicit TVectorWindow(Source& source, int offset = 0, int count = -1) { Set(source, offset, count); }

    void Set(Source& source, int offset = 0, int count = -1) {
        m_offset = offset;
        m_count = count;
        m_source = &source;
    }

protected:
    int GetWindowCount() const { return m_count == -1 && m_source ? CountOf(*m_source) : m_count == -1 ? 0 : m_count; }
    decltype(auto) GetSourceItem(int index) const { return ItemOf(*m_source, index + m_offset); }

private:
    int m_offset = 0;
    int m_count = -1;
    Source* m_source = nullptr;
};

/// A window on items T, presented as I.
template <class T, class I = T, class Source = const IConstVector<T>, class Converter = SIdentityConverter>
class TConstVectorAdapter : public IConstVector<I>, public TVectorWindow<Source> {
public:
    using TVectorWindow<Source>::TVectorWindow;
    int GetCount() const override { return this->GetWindowCount(); }
    const I& Get(int index) const override { return Converter()(this->GetSourceItem(index)); }
};

template <class T, class I = T, class Source = IVector<T>, class Converter = SIdentityConverter>
class TVectorAdapter : public IVector<I>, public TVectorWindow<Source> {
public:
    using TVectorWindow<Source>::TVectorWindow;
    int GetCount() const override { return this->GetWindowCount(); }
    const I& Get(int index) const override { return Converter()(this->GetSourceItem(index)); }
    I& Get(int index) override { return Converter()(this->GetSourceItem(index)); }
};

/// A window on values. V is the source's type.
template <class T, class V = const IConstValueVector<T>>
class TConstValueVectorAdapter : public IConstValueVector<T>, public TVectorWindow<V> {
public:
    using TVectorWindow<V>::TVectorWindow;
    int GetCount() const override { return this->GetWindowCount(); }
    T Get(int index) const override { return this->GetSourceItem(index); }
};

/// Two vectors, one after the other.
template <class T, class V = const IConstVector<T>>
class TConstVectorMux : public IConstVector<T> {
public:
    TConstVectorMux(V& first, V& second) : m_first(&first), m_second(&second) {}

    int GetCount() const override { return CountOf(*m_first) + CountOf(*m_second); }
    const T& Get(int index) const override {
        const int firstCount = CountOf(*m_first);
        return index < firstCount ? ItemOf(*m_first, index) : ItemOf(*m_second, index - firstCount);
    }
    virtual void Swap() { std::swap(m_first, m_second); }

private:
    V* m_first;
    V* m_second;
};

/// Items picked from several vectors.
template <class T, class V = IVector<T>>
class TVectorMapper : public virtual IVector<T> {
public:
    struct CDataMapItem {
        V* source = nullptr;
        int index = 0;
    };

    Core::TDynamicVector<CDataMapItem>& GetMap() { return m_map; }

    int GetCount() const override { return m_map.GetSize(); }
    const T& Get(int index) const override { return m_map[index].source->Get(m_map[index].index); }
    T& Get(int index) override { return m_map[index].source->Get(m_map[index].index); }

private:
    Core::TDynamicVector<CDataMapItem> m_map;
};

/// Values that are kept in another form. As `ValueVector<const char*, CCharString>` it copies the texts; as
/// `ValueVector<IRefCountItem<X>*, RefCountItemPtr<X>>` it keeps a reference to each item. With a reference instead
/// of the pointer, a place must be set before it is read.
template <class T, class Storage = T>
class ValueVector : public IValueVector<T> {
public:
    explicit ValueVector(int count = 0) : m_values(count) {}

    int GetCount() const override { return m_values.GetSize(); }

    T Get(int index) const override {
        const Storage& value = m_values[index];
        if constexpr (requires { value.GetItem(); }) {
            if constexpr (std::is_reference_v<T>)
                return *value.GetItem();
            else
                return value.GetItem();
        } else if constexpr (requires { value.GetString(); }) {
            return value.GetString();
        } else {
            return value;
        }
    }

    void Set(int index, T value) override {
        if constexpr (!requires(Storage & stored) { stored.GetItem(); })
            m_values[index] = value;
        else if constexpr (std::is_reference_v<T>)
            m_values[index].Set(&value);
        else
            m_values[index].Set(value);
    }

    /// New places hold an empty text, no item, or zero.
    virtual void SetCount(int count) {
        const int oldCount = m_values.GetSize();
        // What lies beyond the end is let go now, and is not there again when the vector grows within its storage.
        for (int index = count < 0 ? 0 : count; index < oldCount; ++index)
            m_values[index] = Storage();
        m_values.SetSize(count, true);
    }

private:
    Core::TDynamicVector<Storage> m_values;
};

/// Objects that belong to others, handed out as references.
template <class I, class T = const I&>
class TPointersValueVector : public IConstValueVector<T> {
public:
    Core::TDynamicVector<I*>& GetPointers() { return m_pointers; }

    int GetCount() const override { return m_pointers.GetSize(); }
    T Get(int index) const override { return *m_pointers[index]; }

private:
    Core::TDynamicVector<I*> m_pointers;
};

}
