#pragma once

#include "core/Command.h"
#include "core/Enable.h"
#include "core/EventProvider.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/IDisconnectAndPause.h"

namespace Nexel::DataModel {

/// A link keeps a target in step with a source: it passes on each new value, and each edit gesture, so that hosts and
/// undo see one gesture. It never reads the target back. Two links in opposite directions couple two objects.
///
/// Either side may be missing and neither is owned: both must outlive the link or be taken off it before. Links run on
/// the thread that fires their source's events. A new link is disabled.
template <class TConstSource, class TTarget>
class TBaseCaptureObjectLink : public virtual Core::IEnable, public virtual IDisconnectAndPause {
public:
    ~TBaseCaptureObjectLink() override {
        Listen(false);
        EndOwnCapture();
    }
    TBaseCaptureObjectLink(const TBaseCaptureObjectLink&) = delete;
    TBaseCaptureObjectLink& operator=(const TBaseCaptureObjectLink&) = delete;

    /// Null takes the side off. An enabled link brings the target up to date at once.
    void SetSource(TConstSource* source) {
        const bool enabled = m_enabled;
        SetEnabled(false);
        Listen(false);
        OnSourceDetaching();
        m_source = source;
        Listen(true);
        OnSourceAttached();
        SetEnabled(enabled);
    }

    /// A gesture that the link began on the old target goes on at the new one.
    void SetTarget(TTarget* target) {
        const bool capturing = m_capturing;
        ReplaceTarget(target);
        if (capturing && m_target)
            CaptureTarget(true);
        if (!m_hold && m_target)
            OnSourceValueChanged();
    }

    /// A held link writes only when its source changes, and not when it is connected, enabled, resumed or set up.
    void SetHold(bool hold) { m_hold = hold; }

    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChangeEvent; }

    /// Switching off ends a gesture that the link began on the target.
    void SetEnabled(bool enabled) override {
        if (enabled == m_enabled)
            return;
        if (m_source)
            Follow(enabled);
        m_enabled = enabled;
        m_enableChangeEvent.Notify();
    }

    /// A gesture stays open on the target while the link is paused.
    void Pause(bool paused) override {
        if (paused == m_paused)
            return;
        m_paused = paused;
        if (paused || !m_enabled || !m_source)
            return;
        Follow(false);
        Follow(true);
    }

    void Disconnect() override {
        ReplaceTarget(nullptr);
        SetSource(nullptr);
    }

    /// Writes the target from the source, whether or not the link is enabled.
    virtual void Update() = 0;

protected:
    /// Calls none of the hooks: classes that have some connect their sides themselves.
    TBaseCaptureObjectLink(TConstSource* source, TTarget* target)
        : m_source(source),
          m_target(target),
          m_valueListener(this, &TBaseCaptureObjectLink::OnSourceValueChanged),
          m_beginListener(this, &TBaseCaptureObjectLink::OnSourceBeginCapture),
          m_endListener(this, &TBaseCaptureObjectLink::OnSourceEndCapture) {
        Listen(true);
    }

    virtual void OnEnabled() {}
    virtual void OnSourceDetaching() {}
    virtual void OnSourceAttached() {}
    virtual void OnTargetDetaching() {}
    virtual void OnTargetAttached() {}

    virtual void OnSourceBeginCapture() {
        if (IsFollowing() && m_target)
            CaptureTarget(true);
    }
    virtual void OnSourceValueChanged() {
        if (IsFollowing())
            Update();
    }
    virtual void OnSourceEndCapture() {
        if (IsFollowing() && m_target)
            CaptureTarget(false);
    }

    bool IsFollowing() const { return m_enabled && !m_paused; }
    bool IsPaused() const { return m_paused; }
    bool IsHeld() const { return m_hold; }

    /// True while a gesture that the link began on the target is open.
    bool IsCapturing() const { return m_capturing; }
    void CaptureTarget(bool capture) {
        m_capturing = capture;
        if (!m_target)
            return;
        if (capture)
            m_target->BeginCapture();
        else
            m_target->EndCapture();
    }

    TConstSource* m_source;
    TTarget* m_target;

private:
    void Listen(bool listen) {
        if (!m_source)
            return;
        const auto set = [listen](Core::IEventProvider& event, Core::ICommand& listener) {
            if (listen)
                event.AddListener(listener);
            else
                event.RemoveListener(&listener);
        };
        set(m_source->GetValueChangedEvent(), m_valueListener);
        set(m_source->GetBeginCaptureEvent(), m_beginListener);
        set(m_source->GetEndCaptureEvent(), m_endListener);
    }

    void ReplaceTarget(TTarget* target) {
        EndOwnCapture();
        OnTargetDetaching();
        m_target = target;
        OnTargetAttached();
    }

    void EndOwnCapture() {
        if (m_capturing)
            CaptureTarget(false);
    }

    void Follow(bool follow) {
        m_enabled = follow;
        if (!follow) {
            EndOwnCapture();
            return;
        }
        if (m_source->IsCaptured())
            OnSourceBeginCapture();
        OnEnabled();
        if (!m_hold)
            OnSourceValueChanged();
    }

    bool m_hold = false;
    bool m_capturing = false;
    bool m_enabled = false;
    bool m_paused = false;
    Core::TCommand<TBaseCaptureObjectLink> m_valueListener;
    Core::TCommand<TBaseCaptureObjectLink> m_beginListener;
    Core::TCommand<TBaseCaptureObjectLink> m_endListener;
    mutable Core::CEventProvider m_enableChangeEvent;
};

/// A link between two objects of one kind, which copies the value.
template <class T, class TInfo>
class TCaptureObjectLink : public TBaseCaptureObjectLink<TIConstCaptureObject<T, TInfo>, TICaptureObject<T, TInfo>> {
public:
    using Source = TIConstCaptureObject<T, TInfo>;
    using Target = TICaptureObject<T, TInfo>;

    explicit TCaptureObjectLink(Source* source = nullptr, Target* target = nullptr)
        : TBaseCaptureObjectLink<Source, Target>(source, target) {}

    void Update() override {
        if (this->m_source && this->m_target)
            this->m_target->SetValue(this->m_source->GetValue());
    }
};

namespace Objects {

using CCaptureCurveLink = TCaptureObjectLink<const Math::IFunction&, IConstCurveInfo>;
using CCaptureSurfaceLink = TCaptureObjectLink<const Math::IBinaryFunction&, IConstSurfaceInfo>;
using CCaptureStringLink = TCaptureObjectLink<const char*, IConstStringInfo>;
using CCaptureCustomPropertyLink = TCaptureObjectLink<const IDynamicPropertyValue&, IConstCustomPropertyInfo>;

}

}
