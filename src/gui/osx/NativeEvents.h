#pragma once

#include <tuple>

#include "gui/Events.h"
#include "platform/appkit/Event.h"
#include "platform/foundation/Geometry.h"
#include "platform/foundation/NativeClass.h"

namespace Nexel::GUI {

namespace OSXGUIUtils {

/// What an input event of the platform says about keys.
EKey TranslateKeyCode(NativeObject* event);
bool IsModifierDown(EModifierKey key, NativeObject* event);

}

namespace Private {

/// A caught message without anything else.
class COSXNativeEvent : public IEvent, public INativeEvent {
public:
    COSXNativeEvent(NativeObject* receiver, Foundation::Selector selector) : m_receiver(receiver), m_selector(selector) {}

    INativeEvent& GetNativeEvent() const override { return const_cast<COSXNativeEvent&>(*this); }

    void CallDefault(const Foundation::Class* implementation) override {
        if (Knows(implementation))
            Foundation::SendFrom<void>(implementation, m_receiver, m_selector);
    }
    NativeObject* GetObject() const override { return m_receiver; }
    Foundation::Selector GetSelector() const override { return m_selector; }
    NativeObject* GetNSEvent() const override { return nullptr; }
    const void* GetData() const override { return nullptr; }

protected:
    bool Knows(const Foundation::Class* implementation) const {
        return implementation && m_selector && implementation->RespondsTo(m_selector);
    }

private:
    NativeObject* m_receiver;
    Foundation::Selector m_selector;
};

/// A caught message with one argument, or none, and an answer, which is the platform's when that was asked.
template <class Result, class... Argument>
class TOSXNativeEvent : public COSXNativeEvent {
public:
    TOSXNativeEvent(NativeObject* receiver, Foundation::Selector selector, const Argument&... argument, Result initial = {})
        : COSXNativeEvent(receiver, selector), result(initial), m_argument(argument...) {}

    void CallDefault(const Foundation::Class* implementation) override {
        if (Knows(implementation))
            result = std::apply(
                [&](const Argument&... argument) {
                    return Foundation::SendFrom<Result>(implementation, GetObject(), GetSelector(), argument...);
                },
                m_argument);
    }
    const void* GetData() const override {
        if constexpr (sizeof...(Argument) > 0)
            return &std::get<0>(m_argument);
        else
            return nullptr;
    }

    Result result;

private:
    std::tuple<Argument...> m_argument;
};

/// A caught message with one argument and no answer.
template <class Argument>
class TOSXNativeArgumentEvent : public COSXNativeEvent {
public:
    TOSXNativeArgumentEvent(NativeObject* receiver, Foundation::Selector selector, const Argument& argument)
        : COSXNativeEvent(receiver, selector), argument(argument) {}

    void CallDefault(const Foundation::Class* implementation) override {
        if (Knows(implementation))
            Foundation::SendFrom<void>(implementation, GetObject(), GetSelector(), argument);
    }
    const void* GetData() const override { return &argument; }

    const Argument argument;
};

using COSXNativeBoolReturnEvent = TOSXNativeEvent<bool>;
using COSXNativeHitTestEvent = TOSXNativeEvent<NativeObject*, Foundation::Point>;
using COSXNativeShouldCloseEvent = TOSXNativeEvent<bool, NativeObject*>;
using COSXNativeBoolEvent = TOSXNativeArgumentEvent<bool>;
using COSXNativeDrawEvent = TOSXNativeArgumentEvent<Foundation::Rect>;
using COSXNativeNotificationEvent = TOSXNativeArgumentEvent<NativeObject*>;

/// A caught message that brings an input event.
class COSXNativeNSEvent : public TOSXNativeArgumentEvent<NativeObject*> {
public:
    COSXNativeNSEvent(NativeObject* receiver, Foundation::Selector selector, NativeObject* event)
        : TOSXNativeArgumentEvent(receiver, selector, Foundation::Cast<AppKit::Event>(event)) {}

    void CallDefault(const Foundation::Class* implementation) override {
        if (argument)
            TOSXNativeArgumentEvent::CallDefault(implementation);
    }
    NativeObject* GetNSEvent() const override { return argument; }
    const void* GetData() const override { return nullptr; }
};

class COSXMouseEvent : public IMouseEvent {
public:
    COSXMouseEvent(const COSXNativeNSEvent& event, bool leftDown, bool otherDown, bool rightDown)
        : m_event(event), m_leftDown(leftDown), m_otherDown(otherDown), m_rightDown(rightDown) {}

    INativeEvent& GetNativeEvent() const override { return m_event.GetNativeEvent(); }
    Core::C2DPoint GetPosition() const override;
    bool IsModifierKeyDown(EModifierKey key) const override { return OSXGUIUtils::IsModifierDown(key, m_event.GetNSEvent()); }
    bool IsButtonDown(EMouseButton button) const override;
    bool IsAnyButtonDown() const override;

private:
    const COSXNativeNSEvent& m_event;
    bool m_leftDown;
    bool m_otherDown;
    bool m_rightDown;
};

class COSXMouseWheelEvent : public IMouseWheelEvent {
public:
    explicit COSXMouseWheelEvent(const COSXNativeNSEvent& event) : m_event(event) {}

    INativeEvent& GetNativeEvent() const override { return m_event.GetNativeEvent(); }
    int GetDelta() const override;
    bool IsModifierKeyDown(EModifierKey key) const override { return OSXGUIUtils::IsModifierDown(key, m_event.GetNSEvent()); }

private:
    const COSXNativeNSEvent& m_event;
};

class COSXKeyEvent : public IKeyEvent {
public:
    explicit COSXKeyEvent(const COSXNativeNSEvent& event) : m_event(event) {}

    INativeEvent& GetNativeEvent() const override { return m_event.GetNativeEvent(); }
    EKey GetKeyCode() const override { return OSXGUIUtils::TranslateKeyCode(m_event.GetNSEvent()); }
    int GetCharacter() const override;
    bool IsModifierKeyDown(EModifierKey key) const override { return OSXGUIUtils::IsModifierDown(key, m_event.GetNSEvent()); }
    bool IsKeyEvent() const override { return true; }

private:
    const COSXNativeNSEvent& m_event;
};

/// Shift or Alt by itself. It is never handed back: the platform gets the native event anyway.
class COSXModifierKeyEvent : public IKeyEvent {
public:
    COSXModifierKeyEvent(const COSXNativeNSEvent& event, EKey key) : m_event(event), m_key(key) {}

    INativeEvent& GetNativeEvent() const override { return m_dummy.GetNativeEvent(); }
    EKey GetKeyCode() const override { return m_key; }
    int GetCharacter() const override { return -1; }
    bool IsModifierKeyDown(EModifierKey key) const override { return OSXGUIUtils::IsModifierDown(key, m_event.GetNSEvent()); }
    bool IsKeyEvent() const override { return true; }

private:
    const COSXNativeNSEvent& m_event;
    CDummyEvent m_dummy;
    EKey m_key;
};

class COSXSizeEvent : public ISizeEvent {
public:
    explicit COSXSizeEvent(const Core::C2DSize& size) : m_size(size) {}

    INativeEvent& GetNativeEvent() const override { return m_dummy.GetNativeEvent(); }
    Core::C2DSize GetSize() const override { return m_size; }

private:
    CDummyEvent m_dummy;
    Core::C2DSize m_size;
};

/// The widget's new position in its parent.
class COSXPositionEvent : public IPositionEvent {
public:
    explicit COSXPositionEvent(const Core::C2DPoint& position) : m_position(position) {}

    INativeEvent& GetNativeEvent() const override { return m_dummy.GetNativeEvent(); }
    Core::C2DPoint GetPosition() const override { return m_position; }

private:
    CDummyEvent m_dummy;
    Core::C2DPoint m_position;
};

class COSXOpenEvent : public IWindowCreateEvent {
public:
    explicit COSXOpenEvent(const Core::C2DRectangle& rectangle) : m_rectangle(rectangle) {}

    INativeEvent& GetNativeEvent() const override { return m_dummy.GetNativeEvent(); }
    Core::C2DRectangle GetRectangle() const override { return m_rectangle; }

private:
    CDummyEvent m_dummy;
    Core::C2DRectangle m_rectangle;
};

class COSXEnableEvent : public IEnableEvent {
public:
    explicit COSXEnableEvent(const COSXNativeBoolEvent& event) : m_event(event) {}

    INativeEvent& GetNativeEvent() const override { return m_event.GetNativeEvent(); }
    bool IsEnabled() const override { return m_event.argument; }

private:
    const COSXNativeBoolEvent& m_event;
};

}

}
