#pragma once

#include <string>

#include "platform/appkit/Backend.h"
#include "platform/foundation/Geometry.h"
#include "platform/foundation/Object.h"

namespace AppKit {

enum EEventType {
    kLeftMouseDown = 1,
    kLeftMouseUp = 2,
    kRightMouseDown = 3,
    kRightMouseUp = 4,
    kMouseMoved = 5,
    kLeftMouseDragged = 6,
    kRightMouseDragged = 7,
    kMouseEntered = 8,
    kMouseExited = 9,
    kKeyDown = 10,
    kKeyUp = 11,
    kFlagsChanged = 12,
    kScrollWheel = 22,
    kOtherMouseDown = 25,
    kOtherMouseUp = 26,
    kOtherMouseDragged = 27,
    /// In place of the releases that a menu or a modal window has kept from a view: all buttons are up, and nothing was clicked.
    kMouseCancelled = 40,
};

/// Characters of keys that type none.
enum EFunctionKeys {
    kUpArrow = 0xf700,
    kDownArrow = 0xf701,
    kLeftArrow = 0xf702,
    kRightArrow = 0xf703,
    kF1 = 0xf704,
    kInsert = 0xf727,
    kDeleteForward = 0xf728,
    kHome = 0xf729,
    kEnd = 0xf72b,
    kPageUp = 0xf72c,
    kPageDown = 0xf72d,
    kMenuKey = 0xf735,
    kHelp = 0xf746,
    kBackspace = 127,
    kReturn = 13,
    kEscape = 27,
    kTab = 9,
};

/// In UTF-8.
std::string EncodeCharacter(char32_t character);

/// What a person did, on its way to a view; NSEvent.
///
/// | message | |
/// |---|---|
/// | `int type` | EEventType |
/// | `Point locationInWindow` | the pixel in column x of row r of a window H high has y = H - 1 - r |
/// | `unsigned modifierFlags` | EModifiers |
/// | `int clickCount` | 1, 2, 3... for presses that follow each other quickly in one place; a release has its press's |
/// | `float deltaY` | lines of the wheel |
/// | `int buttonNumber` | 0 left, 1 right, 2 and more others |
/// | `NSString characters`, `charactersIgnoringModifiers` | |
/// | `NSWindow window` | |
/// | class: `Point mouseLocation` | in screen coordinates, whatever event is under way |
class Event final : public Object {
public:
    static constexpr const char* kClassName = "NSEvent";

    static Ref<Event> Create(int type, Window* window, Point location, const RawInput& input, int clickCount = 0);
    /// Another type and place, everything else the same.
    Ref<Event> Copy(int type, Window* window, Point location) const;

    int GetType() const { return m_type; }
    Point GetLocation() const { return m_location; }
    unsigned GetModifiers() const { return m_input.modifiers; }
    int GetClickCount() const { return m_clickCount; }
    float GetDeltaY() const { return m_input.wheel; }
    int GetButton() const { return m_input.button; }
    Object* GetCharacters() const;
    Object* GetCharactersIgnoringModifiers() const;
    Object* GetWindow() const;
    const RawInput& GetInput() const { return m_input; }
    const std::string& GetText() const { return m_input.characters; }
    /// The key's character without modifiers; 0 when it types none or several.
    int GetKey() const;

private:
    int m_type = 0;
    Ref<Window> m_window;
    Point m_location;
    int m_clickCount = 0;
    RawInput m_input;
};

}
