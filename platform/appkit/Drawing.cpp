#include "platform/appkit/Drawing.h"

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

void DrawText(Quartz::Context& context, const std::string& text, const Quartz::Font& font, const Quartz::Color& color, const Rect& rect,
              EAlign align) {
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

std::vector<std::string> WrapText(const std::string& text, const Quartz::Font& font, float width) {
    std::vector<std::string> lines;
    std::string line;
    std::size_t begin = 0;
    while (begin < text.size()) {
        const std::size_t end = std::min(text.find_first_of(" \n", begin), text.size());
        const std::string word = text.substr(begin, end - begin);
        const std::string longer = line.empty() ? word : line + " " + word;
        if (!line.empty() && GetTextWidth(longer, font) > width) {
            lines.push_back(line);
            line = word;
        } else {
            line = longer;
        }
        if (end < text.size() && text[end] == '\n') {
            lines.push_back(line);
            line.clear();
        }
        begin = end + 1;
    }
    if (!line.empty())
        lines.push_back(line);
    return lines;
}

void DrawArrow(Quartz::Context& context, float x, float y, bool right, const Quartz::Color& color) {
    context.SetFillColor(color);
    if (right) {
        context.MoveTo(x - 2, y + 4);
        context.LineTo(x - 2, y - 4);
        context.LineTo(x + 3, y);
    } else {
        context.MoveTo(x - 4, y + 2);
        context.LineTo(x + 4, y + 2);
        context.LineTo(x, y - 3);
    }
    context.ClosePath();
    context.FillPath();
}

}
