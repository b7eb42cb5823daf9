#include "platform/appkit/Color.h"

#include "platform/appkit/Drawing.h"
#include "platform/foundation/NativeClass.h"

namespace AppKit {

using namespace Foundation;

namespace {

template <double Quartz::Color::*Component>
float GetComponent(Object* self, Selector) {
    return static_cast<float>(static_cast<Color*>(self)->GetValue().*Component);
}

template <const Quartz::Color& Value>
Object* GetColor(Object*, Selector) {
    return Autorelease(Color::Create(Value).Detach());
}

Object* MakeColor(Object*, Selector, float red, float green, float blue, float alpha) {
    return Autorelease(Color::Create({red, green, blue, alpha}).Detach());
}

// clang-format off
const NativeClass<Color> colorClass("NSObject",
    {
        Method("redComponent", &GetComponent<&Quartz::Color::red>),
        Method("greenComponent", &GetComponent<&Quartz::Color::green>),
        Method("blueComponent", &GetComponent<&Quartz::Color::blue>),
        Method("alphaComponent", &GetComponent<&Quartz::Color::alpha>),
    },
    {
        Method("colorWithCalibratedRed:green:blue:alpha:", &MakeColor),
        Method("textColor", &GetColor<Drawing::kTextColor>),
        Method("textBackgroundColor", &GetColor<Drawing::kFieldColor>),
    });
// clang-format on

}

Ref<Color> Color::Create(const Quartz::Color& value) {
    Ref<Color> result = Make<Color>();
    result->m_value = value;
    return result;
}

}
