#pragma once

#include "platform/foundation/Object.h"
#include "platform/quartz/Geometry.h"

namespace AppKit {

using Foundation::Object;
using Foundation::Ref;

/// An RGB colour; NSColor.
///
/// The class makes `colorWithCalibratedRed:green:blue:alpha:` (four floats from 0 to 1) and answers `textColor` and
/// `textBackgroundColor`; none belongs to the caller. Components are `float redComponent`, `greenComponent`, `blueComponent` and
/// `alphaComponent`: a byte divided by 255 comes back as the same byte.
class Color final : public Object {
public:
    static constexpr const char* kClassName = "NSColor";
    static Ref<Color> Create(const Quartz::Color& value);
    const Quartz::Color& GetValue() const { return m_value; }

private:
    Quartz::Color m_value;
};

}
