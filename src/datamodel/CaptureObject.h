#pragma once

#include "core/Capture.h"
#include "core/EventProvider.h"
#include "core/Ownership.h"
#include "datamodel/StateValue.h"

namespace Nexel::DataModel {

/// The events and the gesture of a read-only capture object or value, for any interface of that family.
template <class TInterface, class TEventProvider = Core::CEventProvider, class TFlag = bool>
class TConstCaptureBase : public Core::TConstCapture<TInterface, TEventProvider, TFlag> {
public:
    Core::IEventProvider& GetValueChangedEvent() const override { return m_valueChangedEvent; }

protected:
    void NotifyValueChanged() const { m_valueChangedEvent.Notify(); }

private:
    mutable TEventProvider m_valueChangedEvent;
};

/// The same with a description of class `TInfo`. Its owner fills it in; everybody else reads it through `GetInfo`.
template <class TInterface, class TInfo, class TEventProvider = Core::CEventProvider, class TFlag = bool>
class TConstCaptureObjectBase : public TConstCaptureBase<TInterface, TEventProvider, TFlag> {
public:
    const typename TInterface::Info& GetInfo() const override { return m_info; }
    TInfo& GetWritableInfo() { return m_info; }

protected:
    TInfo m_info;
};

/// A read-only capture object that holds its value through a pointer: a curve, a surface or a custom property.
template <class TInterface, class TInfo, class TObject>
class TConstCaptureHolder : public TConstCaptureObjectBase<TInterface, TInfo> {
public:
    const TObject& GetValue() const override { return *m_value.GetObject(); }

protected:
    /// A borrowed value must outlive the object or its replacement.
    TConstCaptureHolder(const TObject* value, bool owned) : m_value(value, owned) {}

    Core::TOwnershipWithClone<const TObject> m_value;
};

/// The writable form of a TConstCaptureHolder. It keeps clones, so it may be given its own value, and fires the
/// value-changed event at every `SetValue`, for an equal value too.
template <class TInterface, class TConstBase>
class TCaptureHolder : public Core::TCapture<TInterface, TConstBase>, public CStateValue {
public:
    void SetValue(typename TInterface::Value value) override {
        if (!CanBeWritten())
            return;
        this->m_value.Set(value.Clone(), true);
        this->NotifyValueChanged();
    }
};

}
