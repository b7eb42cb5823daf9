#pragma once

#include "gui/INativeEvent.h"
#include "gui/ObjectState.h"

namespace Nexel::GUI {

/// What widgets and windows with an object of the platform have in common. While that object exists, it is the truth, and what is
/// remembered here is what it last said; before and afterwards, what is set is kept for the next one.
///
/// `State` is a TObjectState. `Native` names the platform's functions for one kind of object.
template <class State, class Native>
class TObjectRoot : public State, public virtual IWindowProc {
public:
    ~TObjectRoot() override { m_deleteEvent.Notify(); }

    NativeObject* GetNativeHandle() const override { return m_native; }
    bool IsSystemObjectCreated() const override { return m_native != nullptr; }
    Core::IEventProvider& GetDestroyEventProvider() const override { return m_destroyEvent; }
    Core::IEventProvider& GetDeleteEventProvider() const override { return m_deleteEvent; }

    void SetEnabled(bool enabled) override {
        if (enabled == this->m_enabled)
            return;
        this->m_enabled = enabled;
        Native::Enable(m_native, enabled);
        this->m_enableEvent.Notify();
    }
    void Show(bool show) override {
        if (show == this->m_shown)
            return;
        this->m_shown = show;
        Native::Show(m_native, show);
        this->m_showEvent.Notify();
    }
    bool IsVisible() const override { return Native::IsVisible(m_native); }
    bool IsTransparent() const override { return !Native::IsOpaque(m_native); }
    bool HasFocus() const override { return Native::HasFocus(m_native); }
    NativeObject* GetOwningWindow() const override { return Native::GetOwningWindow(m_native); }
    void BringToFront() override { Native::BringToFront(m_native); }

    Core::C2DSize GetSize() const override {
        if (m_native)
            m_size = Native::GetSize(m_native);
        return m_size;
    }
    void SetSize(const Core::C2DSize& size) override {
        if (m_native && Native::GetSize(m_native) != size)
            Native::SetSize(m_native, size);
        m_size = size;
    }
    Core::C2DPoint GetPosition() const override {
        if (m_native)
            m_position = Native::GetPosition(m_native);
        return m_position;
    }
    void SetPosition(const Core::C2DPoint& position) override {
        if (m_native && position != GetPosition())
            Native::SetPosition(m_native, position);
        m_position = position;
    }
    void Move(const Core::C2DVector& offset) override {
        if (m_native)
            Native::Move(m_native, offset);
        else
            m_position += offset;
    }

protected:
    TObjectRoot() = default;

    /// This object's, as long as it lives; not retained.
    NativeObject* m_native = nullptr;
    mutable Core::CEventProvider m_destroyEvent;

private:
    mutable Core::CEventProvider m_deleteEvent;
    mutable Core::C2DSize m_size;
    mutable Core::C2DPoint m_position;
};

}
