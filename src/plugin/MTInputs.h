#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "core/DynamicCollection.h"
#include "core/Thread.h"
#include "plugin/MTCaptureObject.h"

namespace Nexel::Audio::Plugin {

/// An input of the processor that is no number. Any thread may read and set it; readers get copies of their own.
///
/// The audio thread takes the value itself, with a reference, and lets go of it when it likes. It never frees anything:
/// a value that was replaced waits in a list until nobody else holds it, and goes when a thread that sets a value, or one
/// that calls `PurgeReleaseList`, comes by.
template <class T, class TInfo, class CInfo>
class TMTRefCountCaptureObjectFactory : public TMTCaptureObjectBase<T, TInfo, CInfo> {
    using Kind = TMTCaptureKind<T>;

public:
    using Copy = typename Core::TValueCopy<T>::Type;
    using IItem = Core::IRefCountItem<T>;

    TMTRefCountCaptureObjectFactory() = default;
    TMTRefCountCaptureObjectFactory(const TMTRefCountCaptureObjectFactory&) = delete;
    TMTRefCountCaptureObjectFactory& operator=(const TMTRefCountCaptureObjectFactory&) = delete;
    ~TMTRefCountCaptureObjectFactory() override;

    /// Copies the description and starts with its default value. Comes first, and once.
    void Init(const TInfo& info, Core::ILock* lock);

    /// A text is never null.
    Copy GetValue() const override;
    /// An equal value changes nothing and fires nothing. Two functions are equal only when they are the same object.
    void SetValue(T value) override;
    /// The same with a copy that the caller owned (a text as an array), which needs no further one.
    void AdoptValue(Copy value);
    void SetToDefault() { SetValue(GetDefaultOf(this->GetInfo())); }

    // For the audio thread, which holds the lock around them.

    /// True from the moment that a value is set until `ClearChanged`.
    bool IsChanged() const { return this->m_changed; }
    void ClearChanged() { this->m_changed = false; }
    /// The present value, with a reference that the caller releases on any thread.
    [[nodiscard]] IItem* AcquireValueItem() const;

    /// Frees what nobody holds any more. Does nothing on a thread that may not free values.
    void PurgeReleaseList();
    /// From now on only that thread frees values; 0 allows every thread again.
    void SetReleaseThread(System::CThread::Handle thread);

    /// `function(value)` for the present value and for all that still wait to be freed.
    template <class Function>
    void ForEachValue(Function function);

private:
    /// The present value for comparisons, which need no lock then.
    IItem* GetItem() const;
    void StoreItem(IItem* item);
    void ListItem(IItem* item);

    IItem* m_item = nullptr;
    System::CCriticalSection m_releaseLock;
    std::vector<IItem*> m_releaseList;
    System::CThread::Handle m_releaseThread = 0;
};

/// One input for each of the processor's descriptions. They share the lock, and never move.
template <class T, class TInfo, class CInfo>
class TMTRefCountCaptureObjectFactories
    : public CoreUtilities::TDynamicCollection<TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>,
                                               DataModel::TICaptureObjectFactory<T, TInfo>,
                                               Containers::IVector<DataModel::TICaptureObjectFactory<T, TInfo>>,
                                               Core::TNCDynamicVector<TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>>> {
public:
    TMTRefCountCaptureObjectFactories(const Containers::IConstVector<TInfo>& infos, Core::ILock* lock)
        : TMTRefCountCaptureObjectFactories::TDynamicCollection(infos.GetCount()) {
        for (int i = 0; i < infos.GetCount(); ++i)
            this->GetItem(i).Init(infos.Get(i), lock);
    }
};

using CMTInputStrings =
    TMTRefCountCaptureObjectFactories<const char*, DataModel::Objects::IConstStringInfo, DataModel::Objects::CStringInfo>;
using CMTInputCurves =
    TMTRefCountCaptureObjectFactories<const Math::IFunction&, DataModel::Objects::IConstCurveInfo, DataModel::Objects::CCurveInfo>;
using CMTInputSurfaces = TMTRefCountCaptureObjectFactories<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo,
                                                           DataModel::Objects::CSurfaceInfo>;
using CMTInputCustomProperties =
    TMTRefCountCaptureObjectFactories<const DataModel::Objects::IDynamicPropertyValue&, DataModel::Objects::IConstCustomPropertyInfo,
                                      DataModel::Objects::CCustomPropertyInfo>;

template <class T, class TInfo, class CInfo>
TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::~TMTRefCountCaptureObjectFactory() {
    if (m_item)
        m_item->Release();
    // What others still hold goes with them.
    for (IItem* item : m_releaseList)
        item->Release();
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::Init(const TInfo& info, Core::ILock* lock) {
    TMTCaptureObjectBase<T, TInfo, CInfo>::Init(info, lock);
    m_item = Kind::Adopt(Kind::CopyOf(Kind::ToPointer(GetDefaultOf(info))));
}

template <class T, class TInfo, class CInfo>
auto TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::GetValue() const -> Copy {
    Core::CAutoLock hold(this->GetLock());
    return Kind::CopyOf(Kind::ToPointer(m_item->Get()));
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::SetValue(T value) {
    IItem* held = GetItem();
    const bool isNew = !Kind::IsEqual(value, held->Get());
    held->Release();
    if (isNew)
        StoreItem(Kind::Adopt(Kind::CopyOf(Kind::ToPointer(value))));
    else
        PurgeReleaseList();
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::AdoptValue(Copy value) {
    IItem* held = GetItem();
    const bool isOwn = Kind::ToPointer(held->Get()) == value;
    const bool isNew = !isOwn && !Kind::IsEqual(Kind::ToValue(value), held->Get());
    held->Release();
    if (isNew)
        StoreItem(Kind::Adopt(value));
    else if (!isOwn)
        ListItem(Kind::Adopt(value));
}

template <class T, class TInfo, class CInfo>
auto TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::AcquireValueItem() const -> IItem* {
    m_item->AddRef();
    return m_item;
}

template <class T, class TInfo, class CInfo>
auto TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::GetItem() const -> IItem* {
    Core::CAutoLock hold(this->GetLock());
    return AcquireValueItem();
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::StoreItem(IItem* item) {
    {
        Core::CAutoLock hold(this->GetLock());
        std::swap(m_item, item);
        this->m_changed = true;
    }
    ListItem(item);
    this->NotifyValueChanged();
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::ListItem(IItem* item) {
    {
        Core::CAutoLock hold(m_releaseLock);
        m_releaseList.push_back(item);
    }
    PurgeReleaseList();
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::PurgeReleaseList() {
    std::vector<IItem*> unused;
    {
        Core::CAutoLock hold(m_releaseLock);
        if (m_releaseThread && !System::CThread::IsSameThread(m_releaseThread, System::CThread::GetCurrentThreadHandle()))
            return;
        // Only the present value can be given to anybody else, so an item that the list alone holds stays so.
        const auto firstUnused = std::stable_partition(m_releaseList.begin(), m_releaseList.end(),
                                                       [](const IItem* item) { return item->GetRefCount() != 1; });
        unused.assign(firstUnused, m_releaseList.end());
        m_releaseList.erase(firstUnused, m_releaseList.end());
    }
    for (IItem* item : unused)
        item->Release();
}

template <class T, class TInfo, class CInfo>
template <class Function>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::ForEachValue(Function function) {
    std::vector<IItem*> items{GetItem()};
    {
        Core::CAutoLock hold(m_releaseLock);
        for (IItem* item : m_releaseList) {
            item->AddRef();
            items.push_back(item);
        }
    }
    for (IItem* item : items) {
        function(item->Get());
        item->Release();
    }
}

template <class T, class TInfo, class CInfo>
void TMTRefCountCaptureObjectFactory<T, TInfo, CInfo>::SetReleaseThread(System::CThread::Handle thread) {
    Core::CAutoLock hold(m_releaseLock);
    m_releaseThread = thread;
}

}
