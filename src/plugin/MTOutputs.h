#pragma once

#include "core/Dirty.h"
#include "core/DynamicCollection.h"
#include "core/VectorAdapters.h"
#include "plugin/MTCaptureObject.h"

namespace Nexel::Audio::Plugin {

/// An output of the processor that is no number. It points to the processor's own object, so that the audio thread
/// neither copies nor frees anything; readers on other threads get copies, made under the lock that also keeps the
/// processor from changing the object.
template <class T, class TInfo, class CInfo>
class TMTCaptureObjectFactory : public TMTCaptureObjectBase<T, TInfo, CInfo> {
    using Kind = TMTCaptureKind<T>;

public:
    using Copy = typename Core::TValueCopy<T>::Type;

    TMTCaptureObjectFactory() = default;
    TMTCaptureObjectFactory(const TMTCaptureObjectFactory&) = delete;
    TMTCaptureObjectFactory& operator=(const TMTCaptureObjectFactory&) = delete;
    ~TMTCaptureObjectFactory() override { Kind::Delete(m_copy); }

    /// Copies the description and shows the value. Comes first, and once.
    void Init(const TInfo& info, T value, Core::ILock* lock) {
        TMTCaptureObjectBase<T, TInfo, CInfo>::Init(info, lock);
        ShareValue(value);
    }

    /// Shows this value from now on, which stays the caller's and must live until another one takes its place. The caller
    /// holds the lock and calls `NotifyPendingChange` after it has let go.
    void ShareValue(T value) {
        m_value = Kind::ToPointer(value);
        this->m_changed = true;
    }
    /// Fires the value-changed event when a value was shared since the last time.
    void NotifyPendingChange() {
        if (this->m_changed.exchange(false))
            this->NotifyValueChanged();
    }

    /// Null for an absent text.
    Copy GetValue() const override {
        Core::CAutoLock hold(this->GetLock());
        return Kind::CopyOf(m_value);
    }

    /// Shows a copy of its own.
    void SetValue(T value) override {
        Copy copy = Kind::CopyOf(Kind::ToPointer(value));
        {
            Core::CAutoLock hold(this->GetLock());
            std::swap(m_copy, copy);
            m_value = m_copy;
            this->m_changed = true;
        }
        Kind::Delete(copy);
        this->NotifyValueChanged();
    }

private:
    typename Kind::Pointer m_value = nullptr;
    /// Of the last `SetValue`. It stays when something else is shown, since the audio thread must not free it.
    Copy m_copy = nullptr;
};

/// One output for each of the processor's descriptions, as readers see them. They share the lock, and never move.
template <class T, class TInfo, class CInfo>
class TConstMTCaptureObjectFactories
    : public CoreUtilities::TDynamicCollection<TMTCaptureObjectFactory<T, TInfo, CInfo>,
                                               DataModel::TIConstCaptureObjectFactory<T, TInfo>,
                                               Containers::IVector<DataModel::TIConstCaptureObjectFactory<T, TInfo>>,
                                               Core::TNCDynamicVector<TMTCaptureObjectFactory<T, TInfo, CInfo>>> {
public:
    using Values = Containers::IConstValueVector<T>;

    TConstMTCaptureObjectFactories(const Containers::IConstVector<TInfo>& infos, const Values& values, Core::ILock* lock)
        : TConstMTCaptureObjectFactories::TDynamicCollection(infos.GetCount()) {
        for (int i = 0; i < infos.GetCount(); ++i)
            this->GetItem(i).Init(infos.Get(i), values.Get(i), lock);
    }

    /// Shares the values that are flagged, and clears the flags. The caller holds the lock.
    void ShareDirtyValues(const Values& values, Containers::IVector<Core::IDirty>& dirtyFlags) {
        for (int i = 0; i < this->GetCount(); ++i) {
            if (!dirtyFlags.Get(i).IsDirty())
                continue;
            dirtyFlags.Get(i).ClearDirty();
            this->GetItem(i).ShareValue(values.Get(i));
        }
    }
    /// Comes after the lock was let go.
    void NotifyPendingChanges() {
        for (auto& output : this->GetStorage())
            output.NotifyPendingChange();
    }
};

using CMTOutputStrings =
    TConstMTCaptureObjectFactories<const char*, DataModel::Objects::IConstStringInfo, DataModel::Objects::CStringInfo>;
using CMTOutputCurves =
    TConstMTCaptureObjectFactories<const Math::IFunction&, DataModel::Objects::IConstCurveInfo, DataModel::Objects::CCurveInfo>;
using CMTOutputSurfaces = TConstMTCaptureObjectFactories<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo,
                                                         DataModel::Objects::CSurfaceInfo>;
using CMTOutputCustomProperties =
    TConstMTCaptureObjectFactories<const DataModel::Objects::IDynamicPropertyValue&, DataModel::Objects::IConstCustomPropertyInfo,
                                   DataModel::Objects::CCustomPropertyInfo>;

}
