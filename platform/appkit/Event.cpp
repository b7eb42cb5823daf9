#include "platform/appkit/Event.h"

#include "platform/appkit/Application.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

// clang-format off
const NativeClass<Event> eventClass("NSObject",
    {
        Method<&Event::GetType>("type"),
        Method<&Event::GetLocation>("locationInWindow"),
        Method<&Event::GetModifiers>("modifierFlags"),
        Method<&Event::GetClickCount>("clickCount"),
        Method<&Event::GetDeltaY>("deltaY"),
        Method<&Event::GetButton>("buttonNumber"),
        Method<&Event::GetCharacters>("characters"),
        Method<&Event::GetCharactersIgnoringModifiers>("charactersIgnoringModifiers"),
        Method<&Event::GetWindow>("window"),
    },
    {Method("mouseLocation", +[](Object*, Selector) { return Application::Get().GetMouseLocation(); })});
// clang-format on

}

std::string EncodeCharacter(char32_t character) {
    std::string text;
    if (character < 0x80)
        return std::string(1, static_cast<char>(character));
    if (character < 0x800)
        text += static_cast<char>(0xc0 | character >> 6);
    else if (character < 0x10000)
        (text += static_cast<char>(0xe0 | character >> 12)) += static_cast<char>(0x80 | (character >> 6 & 0x3f));
    else
        ((text += static_cast<char>(0xf0 | character >> 18)) += static_cast<char>(0x80 | (character >> 12 & 0x3f))) +=
            static_cast<char>(0x80 | (character >> 6 & 0x3f));
    return text += static_cast<char>(0x80 | (character & 0x3f));
}

Ref<Event> Event::Create(int type, Window* window, Point location, const RawInput& input, int clickCount) {
    Ref<Event> result = Make<Event>();
    result->m_type = type;
    result->m_window = window;
    result->m_location = location;
    result->m_input = input;
    result->m_clickCount = clickCount;
    return result;
}

Ref<Event> Event::Copy(int type, Window* window, Point location) const {
    return Create(type, window, location, m_input, m_clickCount);
}

Object* Event::GetCharacters() const {
    return MakeString(m_input.characters);
}

Object* Event::GetCharactersIgnoringModifiers() const {
    return MakeString(m_input.charactersIgnoringModifiers);
}

Object* Event::GetWindow() const {
    return m_window;
}

int Event::GetKey() const {
    const Ref<String> characters = String::Create(m_input.charactersIgnoringModifiers.c_str());
    return characters->GetLength() == 1 ? characters->GetUnit(0) : 0;
}

}
