#include "platform/appkit/Drawing.h"

#include <algorithm>
#include <cmath>

#include "platform/quartz/Font.h"
#include "platform/quartz/TextLine.h"

namespace AppKit::Drawing {

const Quartz::Font& GetSystemFont() {
    static const Quartz::Ref<Quartz::Font> font = Quartz::Font::CreateSystemFont();
    return *font;
}

const Quartz::Font& GetBoldSystemFont() {
    static const Quartz::Ref<Quartz::Font> font = GetSystemFont().CopyWithTraits(GetSystemFont().GetSize(), Quartz::kFontBold);
    return *font;
}

void Fill(Quartz::Context& context, const Rect& rect, const Quartz::Color& color) {
    context.SetFillColor(color);
    context.FillRectangle({rect.origin.x, rect.origin.y, rect.size.width, rect.size.height});
}

void DrawBox(Quartz::Context& context, const Rect& rect, const Quartz::Color& face, const Quartz::Color& border, double radius) {
    const Quartz::Rectangle line{rect.origin.x + 0.5, rect.origin.y + 0.5, rect.size.width - 1.0, rect.size.height - 1.0};
    if (line.width <= 0 || line.height <= 0)
        return;
    context.SetLineWidth(1);
    context.SetFillColor(face);
    context.AddRoundedRectangle(line, radius);
    context.FillPath();
    context.SetStrokeColor(border);
    context.AddRoundedRectangle(line, radius);
    context.StrokePath();
}

void DrawText(Quartz::Context& context, const std::string& text, const Quartz::Font& font, const Quartz::Color& color,
              const Rect& rect, EAlign align) {
    const Quartz::Ref<Quartz::TextLine> line = Quartz::TextLine::Create(text.c_str(), font, color);
    if (!line)
        return;
    const double space = rect.size.width - line->GetWidth();
    const double x = rect.origin.x + (align == EAlign::Left ? 0 : align == EAlign::Center ? std::floor(space / 2) : space);
    const double height = line->GetAscent() + line->GetDescent();
    const double y = rect.origin.y + std::floor((rect.size.height - height) / 2 + line->GetDescent() + 0.5);
    context.SaveState();
    context.ClipToRectangle({rect.origin.x, rect.origin.y, rect.size.width, rect.size.height});
    context.DrawText(*line, {x, y});
    context.RestoreState();
}

float GetTextWidth(const std::string& text, const Quartz::Font& font) {
    const Quartz::Ref<Quartz::TextLine> line = Quartz::TextLine::Create(text.c_str(), font);
    return line ? static_cast<float>(line->GetWidth()) : 0;
}

std::size_t GetFittingLength(const std::string& text, const Quartz::Font& font, float width) {
    const auto toCharacter = [&text](std::size_t position) {
        while (position > 0 && (text[position] & 0xc0) == 0x80)
            --position;
        return position;
    };
    // Upwards in growing steps, then by halves: the text may be far longer than what fits.
    std::size_t fits = 0;
    std::size_t tooLong = text.size() + 1;
    while (tooLong - fits > 1) {
        const std::size_t tried = std::min(2 * fits + 32, (fits + tooLong) / 2);
        (GetTextWidth(text.substr(0, toCharacter(tried)), font) <= width ? fits : tooLong) = tried;
    }
    return toCharacter(fits);
}

std::vector<std::string> WrapText(const std::string& text, const Quartz::Font& font, float width) {
    std::vector<std::string> lines;
    for (std::size_t begin = 0; begin < text.size();) {
        const std::size_t end = std::min(text.find('\n', begin), text.size());
        std::string rest = text.substr(begin, end - begin);
        // What can't be broken, or not even one character of it fits, stays as it is.
        for (std::size_t length; (length = GetFittingLength(rest, font, width)) > 0 && length < rest.size();) {
            const std::size_t space = rest.rfind(' ', length);
            const bool atSpace = space != std::string::npos && space > 0;
            lines.push_back(rest.substr(0, atSpace ? space : length));
            rest.erase(0, atSpace ? space + 1 : length);
        }
        lines.push_back(rest);
        begin = end + 1;
    }
    return lines;
}

void DrawArrow(Quartz::Context& context, float x, float y, EDirection direction, const Quartz::Color& color) {
    context.SetFillColor(color);
    if (direction == EDirection::Right) {
        context.MoveTo(x - 2, y + 4);
        context.LineTo(x - 2, y - 4);
        context.LineTo(x + 3, y);
    } else {
        const float sign = direction == EDirection::Up ? 1 : -1;
        context.MoveTo(x - 4, y - 2 * sign);
        context.LineTo(x + 4, y - 2 * sign);
        context.LineTo(x, y + 3 * sign);
    }
    context.ClosePath();
    context.FillPath();
}

}
