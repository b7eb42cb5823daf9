#pragma once

#include "gui/IEvent.h"
#include "gui/INativeEvent.h"

namespace Nexel::GUI::Private {

/// An event without a native one, for what a widget tells by itself.
class CDummyEvent : public IEvent, public INativeEvent {
public:
    INativeEvent& GetNativeEvent() const override { return const_cast<CDummyEvent&>(*this); }

    void CallDefault(const Foundation::Class*) override {}
    NativeObject* GetObject() const override { return nullptr; }
    Foundation::Selector GetSelector() const override { return {}; }
    NativeObject* GetNSEvent() const override { return nullptr; }
    const void* GetData() const override { return nullptr; }
};

/// Brings a native event and nothing else.
class CEvent : public IEvent {
public:
    explicit CEvent(INativeEvent& event) : m_event(event) {}

    INativeEvent& GetNativeEvent() const override { return m_event; }

private:
    INativeEvent& m_event;
};

/// A mouse event as another widget sees it.
class CTranslatedMouseEvent : public IMouseEvent {
public:
    /// The source must outlive it. The offset leads from the source's coordinates into the widget's.
    explicit CTranslatedMouseEvent(const IMouseEvent& source, const Core::C2DVector& offset = {})
        : m_offset(offset), m_source(source) {}

    void SetOffset(const Core::C2DVector& offset) { m_offset = offset; }

    INativeEvent& GetNativeEvent() const override { return m_source.GetNativeEvent(); }
    Core::C2DPoint GetPosition() const override {
        Core::C2DPoint position = m_source.GetPosition();
        return position += m_offset;
    }
    bool IsModifierKeyDown(EModifierKey key) const override { return m_source.IsModifierKeyDown(key); }
    bool IsButtonDown(EMouseButton button) const override { return m_source.IsButtonDown(button); }
    bool IsAnyButtonDown() const override { return m_source.IsAnyButtonDown(); }

private:
    Core::C2DVector m_offset;
    const IMouseEvent& m_source;
};

}
