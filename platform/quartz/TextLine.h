#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/quartz/Geometry.h"
#include "platform/quartz/Object.h"

namespace Quartz {

class Font;
struct LineLayout;

/// One line of text, ready to be measured and drawn by `Context::DrawText`. Line breaks in it count as spaces.
class TextLine final : public Object {
public:
    /// None when the text is no valid UTF-8. Making the same line again soon costs little: its layout is remembered.
    static Ref<TextLine> Create(const char* text, const Font& font, const Color& color = {}, bool underlined = false);

    double GetWidth() const;
    /// Above and below the baseline, for the font as a whole and not only for the letters of this line.
    double GetAscent() const;
    double GetDescent() const;

    /// How many layouts have been worked out so far, on all threads.
    static long GetLayoutCount();

private:
    friend class Context;

    TextLine(std::shared_ptr<const LineLayout> layout, const Color& color, bool underlined);
    ~TextLine() override;

    std::shared_ptr<const LineLayout> m_layout;
    Color m_color;
    bool m_underlined;
};

/// What stands before, between and after the line breaks; at least one.
std::vector<std::string> SplitIntoParagraphs(std::string_view text);

/// At least one line, none wider than `maxWidth` unless that is 0 or too little for a letter. Lines end between words, and within a
/// word that is too wide by itself. The text must be valid UTF-8.
std::vector<std::string> WrapParagraph(const std::string& text, const Font& font, double maxWidth);

}
