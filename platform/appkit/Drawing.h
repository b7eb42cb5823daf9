#pragma once

#include <string>
#include <vector>

#include "platform/foundation/Geometry.h"
#include "platform/quartz/Context.h"
#include "platform/quartz/Font.h"

/// How controls look, for this layer's own sources: plain and flat, the same on every machine.
namespace AppKit::Drawing {

using Foundation::Rect;

constexpr Quartz::Color kWindowColor{0.925, 0.925, 0.925, 1};
constexpr Quartz::Color kTextColor{0, 0, 0, 1};
constexpr Quartz::Color kDisabledColor{0.55, 0.55, 0.55, 1};
constexpr Quartz::Color kFieldColor{1, 1, 1, 1};
constexpr Quartz::Color kBorderColor{0.6, 0.6, 0.6, 1};
constexpr Quartz::Color kFaceColor{0.98, 0.98, 0.98, 1};
constexpr Quartz::Color kPressedColor{0.78, 0.82, 0.88, 1};
constexpr Quartz::Color kAccentColor{0.2, 0.42, 0.78, 1};
constexpr Quartz::Color kSelectionColor{0.7, 0.81, 0.95, 1};

enum class EAlign { Left, Center, Right };

const Quartz::Font& GetSystemFont();
const Quartz::Font& GetBoldSystemFont();

void Fill(Quartz::Context& context, const Rect& rect, const Quartz::Color& color);
/// A box with a border of one pixel inside of it.
void DrawBox(Quartz::Context& context, const Rect& rect, const Quartz::Color& face, const Quartz::Color& border, double radius = 0);
/// In the middle of the rectangle's height.
void DrawText(Quartz::Context& context, const std::string& text, const Quartz::Font& font, const Quartz::Color& color,
              const Rect& rect, EAlign align = EAlign::Left);
float GetTextWidth(const std::string& text, const Quartz::Font& font);
/// How many bytes the longest beginning has that is no wider than that. It ends between two characters.
std::size_t GetFittingLength(const std::string& text, const Quartz::Font& font, float width);
/// Lines that are no wider than that, broken between words where possible.
std::vector<std::string> WrapText(const std::string& text, const Quartz::Font& font, float width);
enum class EDirection { Up, Down, Right };
/// A small triangle.
void DrawArrow(Quartz::Context& context, float x, float y, EDirection direction, const Quartz::Color& color);

}
