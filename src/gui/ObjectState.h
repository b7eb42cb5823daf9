#pragma once

#include <algorithm>
#include <cmath>
#include <memory>

#include "core/ArgEventProvider.h"
#include "core/EventProvider.h"
#include "gui/ICursor.h"
#include "gui/IObject.h"

namespace Nexel::GUI {

/// What every object on the screen remembers and answers by itself; `I` is its interface, derived from IObject.
template <class I>
class TObjectState : public virtual I {
public:
    TObjectState(const TObjectState&) = delete;
    TObjectState& operator=(const TObjectState&) = delete;

    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableEvent; }
    Core::IEventProvider& GetSizeEvent() const override { return m_sizeEvent; }
    bool IsShown() const override { return m_shown; }
    Core::IEventProvider& GetShowEventProvider() const override { return m_showEvent; }
    Core::IEventProvider& GetFocusEventProvider() const override { return m_focusEvent; }
    float GetAlpha() const override { return m_alpha; }
    Core::IEventProvider& GetAlphaEventProvider() const override { return m_alphaEvent; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventProvider() const override { return m_nativeEvent; }

protected:
    TObjectState() = default;

    /// False when that changes nothing. The caller shows the new alpha and raises the event.
    bool StoreAlpha(float alpha) {
        if (std::isnan(alpha) || std::clamp(alpha, 0.0f, 1.0f) == m_alpha)
            return false;
        m_alpha = std::clamp(alpha, 0.0f, 1.0f);
        return true;
    }

    bool m_enabled = true;
    bool m_shown = true;
    mutable Core::CEventProvider m_enableEvent;
    mutable Core::CEventProvider m_sizeEvent;
    mutable Core::CEventProvider m_showEvent;
    mutable Core::CEventProvider m_focusEvent;
    mutable Core::CEventProvider m_alphaEvent;
    mutable Core::TArgEventProvider<const IEvent&> m_nativeEvent;

private:
    float m_alpha = 1.0f;
};

/// The same for widgets; `I` is derived from IWidgetBase.
template <class I>
class TWidgetState : public TObjectState<I> {
public:
    bool GetMouseFlag() const override { return m_autoFocus; }
    bool IsMouseInside() const override { return m_mouseInside; }
    Core::IEventProvider& GetMouseInsideEventProvider() const override { return m_mouseInsideEvent; }
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetPointEventProvider() const override { return m_pointEvent; }
    void SetHitTestEnabled(bool enabled) override { m_hitTestEnabled = enabled; }
    bool IsHitTestEnabled() const override { return m_hitTestEnabled; }
    void SetCursor(const ICursor* cursor) override { m_cursor.reset(cursor ? cursor->Clone() : nullptr); }
    const ICursor* GetCursor() const override { return m_cursor.get(); }
    Core::IEventProvider& GetMoveEventProvider() const override { return m_moveEvent; }

protected:
    bool m_autoFocus = false;
    bool m_mouseInside = false;
    mutable Core::CEventProvider m_mouseInsideEvent;
    mutable Core::CEventProvider m_moveEvent;
    mutable Core::TArgEventProvider<const Core::C2DPoint&> m_pointEvent;

private:
    bool m_hitTestEnabled = true;
    std::unique_ptr<ICursor> m_cursor;
};

}
