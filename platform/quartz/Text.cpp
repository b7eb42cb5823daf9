#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>

#include <algorithm>
#include <cmath>
#include <list>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/quartz/Font.h"
#include "platform/quartz/KeepLoaded.h"
#include "platform/quartz/LineLayout.h"
#include "platform/quartz/TextLine.h"

namespace Quartz {

namespace {

constexpr const char* kSystemFont = "DejaVu Sans";
constexpr double kSystemFontSize = 13;

/// The libraries give up beyond; nothing on a screen is as large.
constexpr double kLargestSize = 4096;

constexpr std::size_t kRememberedLines = 1024;

// What a few font files need besides: one of them for every name, and slanted letters without a face of their own.
constexpr const char* kFileRules = R"(<?xml version="1.0"?><!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
  <match target="pattern"><edit name="family" mode="append_last"><string>DejaVu Sans</string></edit></match>
  <match target="font">
    <test name="slant"><const>roman</const></test>
    <test target="pattern" name="slant" compare="not_eq"><const>roman</const></test>
    <edit name="matrix" mode="assign">
      <times><name>matrix</name><matrix><double>1</double><double>0.2</double><double>0</double><double>1</double></matrix></times>
    </edit>
    <edit name="slant" mode="assign"><const>oblique</const></edit>
  </match>
</fontconfig>)";

PangoFontDescription* Describe(const std::string& family, double size, unsigned traits) {
    PangoFontDescription* description = pango_font_description_new();
    pango_font_description_set_family(description, family.c_str());
    pango_font_description_set_absolute_size(description, size * PANGO_SCALE);
    pango_font_description_set_style(description, traits & kFontItalic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    pango_font_description_set_weight(description, traits & kFontBold ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    return description;
}

/// The only place that calls Pango, whose fonts can't be used by two threads at once.
class Typesetter {
public:
    static Typesetter& GetInstance() {
        static Typesetter instance;
        return instance;
    }

    void SetFontFiles(std::vector<std::string> files) {
        const std::lock_guard lock(m_lock);
        Close();
        m_files = std::move(files);
    }

    std::string GetFamily(const std::string& name, double size, unsigned traits) {
        const std::lock_guard lock(m_lock);
        Open();
        PangoFontDescription* wanted = Describe(name, size, traits);
        std::string family = name;
        if (PangoFont* font = pango_font_map_load_font(m_fonts, m_context, wanted)) {
            PangoFontDescription* found = pango_font_describe(font);
            if (const char* text = pango_font_description_get_family(found))
                family = text;
            pango_font_description_free(found);
            g_object_unref(font);
        }
        pango_font_description_free(wanted);
        return family;
    }

    std::shared_ptr<const LineLayout> GetLine(const char* text, const Font& font) {
        const std::lock_guard lock(m_lock);
        m_key.assign(font.GetName()).push_back('\0');
        const double size = font.GetSize();
        m_key.append(reinterpret_cast<const char*>(&size), sizeof size).push_back(static_cast<char>(font.GetTraits()));
        m_key.append(text);
        if (const auto found = m_known.find(m_key); found != m_known.end()) {
            m_lines.splice(m_lines.begin(), m_lines, found->second);
            return found->second->layout;
        }

        std::shared_ptr<const LineLayout> layout = LayOut(text, font);
        m_lines.push_front({m_key, layout});
        m_known.emplace(m_lines.front().key, m_lines.begin());
        if (m_lines.size() > kRememberedLines) {
            m_known.erase(m_lines.back().key);
            m_lines.pop_back();
        }
        return layout;
    }

    std::vector<std::string> Wrap(const std::string& text, const Font& font, double maxWidth) {
        const std::lock_guard lock(m_lock);
        PangoLayout* layout = CreateLayout(text, font);
        PangoAttrList* attributes = pango_attr_list_new();
        pango_attr_list_insert(attributes, pango_attr_insert_hyphens_new(FALSE));
        pango_layout_set_attributes(layout, attributes);
        pango_attr_list_unref(attributes);
        pango_layout_set_wrap(layout, PANGO_WRAP_WORD_CHAR);
        pango_layout_set_width(layout, pango_units_from_double(maxWidth));

        std::vector<std::string> lines;
        for (const GSList* item = pango_layout_get_lines_readonly(layout); item; item = item->next) {
            const auto* line = static_cast<const PangoLayoutLine*>(item->data);
            std::string& words = lines.emplace_back(text, line->start_index, line->length);
            words.erase(words.find_last_not_of(' ') + 1);
        }
        g_object_unref(layout);
        return lines;
    }

    long GetLayoutCount() {
        const std::lock_guard lock(m_lock);
        return m_layoutCount;
    }

private:
    struct Line {
        std::string key;
        std::shared_ptr<const LineLayout> layout;
    };

    Typesetter() {
        KeepLoaded(&pango_layout_new);
        KeepLoaded(&pango_cairo_font_map_new);
        KeepLoaded(&pango_fc_font_map_set_config);
    }
    ~Typesetter() { Close(); }

    void Open() {
        if (m_fonts)
            return;
        m_fonts = pango_cairo_font_map_new_for_font_type(CAIRO_FONT_TYPE_FT);
        if (!m_files.empty()) {
            FcConfig* config = FcConfigCreate();
            FcConfigParseAndLoadFromMemory(config, reinterpret_cast<const FcChar8*>(kFileRules), FcTrue);
            for (const std::string& file : m_files)
                FcConfigAppFontAddFile(config, reinterpret_cast<const FcChar8*>(file.c_str()));
            pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(m_fonts), config);
            FcConfigDestroy(config);
        }
        // One unit is one pixel, and nothing is fitted to the pixels: letters keep their shapes and distances at every size.
        pango_cairo_font_map_set_resolution(PANGO_CAIRO_FONT_MAP(m_fonts), 72);
        m_context = pango_font_map_create_context(m_fonts);
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        pango_cairo_context_set_font_options(m_context, options);
        cairo_font_options_destroy(options);
        pango_context_set_round_glyph_positions(m_context, FALSE);
        pango_context_set_language(m_context, pango_language_from_string("en"));
    }

    void Close() {
        m_known.clear();
        m_lines.clear();
        if (!m_fonts)
            return;
        g_object_unref(m_context);
        g_object_unref(m_fonts);
        m_context = nullptr;
        m_fonts = nullptr;
    }

    PangoLayout* CreateLayout(const std::string& text, const Font& font) {
        Open();
        ++m_layoutCount;
        PangoLayout* layout = pango_layout_new(m_context);
        PangoFontDescription* description = Describe(font.GetName(), font.GetSize(), font.GetTraits());
        pango_layout_set_font_description(layout, description);
        pango_font_description_free(description);
        pango_layout_set_single_paragraph_mode(layout, TRUE);
        pango_layout_set_text(layout, text.c_str(), static_cast<int>(text.size()));
        return layout;
    }

    std::shared_ptr<const LineLayout> LayOut(const char* text, const Font& font) {
        if (!g_utf8_validate(text, -1, nullptr))
            return nullptr;
        std::string oneLine = text;
        for (char& c : oneLine)
            if (c == '\n' || c == '\r')
                c = ' ';
        PangoLayout* layout = CreateLayout(oneLine, font);

        auto result = std::make_shared<LineLayout>();
        PangoLayoutLine* line = pango_layout_get_line_readonly(layout, 0);
        PangoRectangle logical;
        pango_layout_line_get_extents(line, nullptr, &logical);
        result->width = pango_units_to_double(logical.width);
        result->ascent = pango_units_to_double(-logical.y);
        result->descent = pango_units_to_double(logical.height + logical.y);

        PangoFontMetrics* metrics = pango_context_get_metrics(m_context, pango_layout_get_font_description(layout), nullptr);
        result->underlineTop = -pango_units_to_double(pango_font_metrics_get_underline_position(metrics));
        result->underlineThickness = pango_units_to_double(pango_font_metrics_get_underline_thickness(metrics));
        pango_font_metrics_unref(metrics);

        // Without borders: cairo leaves out letters that lie far outside of a surface.
        cairo_surface_t* surface = cairo_recording_surface_create(CAIRO_CONTENT_ALPHA, nullptr);
        cairo_t* cairo = cairo_create(surface);
        cairo_move_to(cairo, 0, 0);
        pango_cairo_layout_line_path(cairo, line);
        double left, top, right, bottom;
        cairo_path_extents(cairo, &left, &top, &right, &bottom);
        result->ink = {left, top, right - left, bottom - top};
        result->outlines = cairo_copy_path(cairo);
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);

        g_object_unref(layout);
        return result;
    }

    std::mutex m_lock;
    std::vector<std::string> m_files;
    PangoFontMap* m_fonts = nullptr;
    PangoContext* m_context = nullptr;
    long m_layoutCount = 0;
    std::string m_key;
    /// Latest first; texts that can't be laid out are remembered as none.
    std::list<Line> m_lines;
    std::unordered_map<std::string_view, std::list<Line>::iterator> m_known;
};

}

LineLayout::~LineLayout() {
    cairo_path_destroy(outlines);
}

const LineLayout::Mask& LineLayout::GetMask() const {
    std::call_once(m_maskOnce, [this] { DrawMask(); });
    return m_mask;
}

void LineLayout::DrawMask() const {
    constexpr double kLargestMask = 65536;
    if (ink.width <= 0 || ink.height <= 0 || (ink.width + 2) * (ink.height + 2) > kLargestMask)
        return;
    m_mask.x = static_cast<int>(std::floor(ink.x));
    m_mask.y = static_cast<int>(std::floor(ink.y));
    m_mask.width = static_cast<int>(std::ceil(ink.x + ink.width)) - m_mask.x;
    m_mask.height = static_cast<int>(std::ceil(ink.y + ink.height)) - m_mask.y;
    m_mask.bytesPerRow = cairo_format_stride_for_width(CAIRO_FORMAT_A8, m_mask.width);
    m_mask.coverage.resize(static_cast<std::size_t>(m_mask.bytesPerRow) * static_cast<std::size_t>(m_mask.height));
    cairo_surface_t* surface = cairo_image_surface_create_for_data(m_mask.coverage.data(), CAIRO_FORMAT_A8, m_mask.width,
                                                                   m_mask.height, m_mask.bytesPerRow);
    cairo_t* cairo = cairo_create(surface);
    cairo_translate(cairo, -m_mask.x, -m_mask.y);
    cairo_append_path(cairo, outlines);
    cairo_fill(cairo);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}

std::shared_ptr<const LineLayout> GetLineLayout(const char* text, const Font& font) {
    return Typesetter::GetInstance().GetLine(text, font);
}

Ref<Font> Font::Create(const char* name, double size) {
    if (!name || !g_utf8_validate(name, -1, nullptr) || !(size >= 0) || !std::isfinite(size))
        return nullptr;
    size = std::min(size, kLargestSize);
    return Ref<Font>::Adopt(new Font(name, Typesetter::GetInstance().GetFamily(name, size, 0), size, 0));
}

Ref<Font> Font::CreateSystemFont() {
    return Create(kSystemFont, kSystemFontSize);
}

Ref<Font> Font::CopyWithTraits(double size, unsigned traits) const {
    size = size > 0 ? std::min(size, kLargestSize) : 0;
    return Ref<Font>::Adopt(new Font(m_name, Typesetter::GetInstance().GetFamily(m_name, size, traits), size, traits));
}

void SetFontFiles(std::vector<std::string> files) {
    Typesetter::GetInstance().SetFontFiles(std::move(files));
}

TextLine::TextLine(std::shared_ptr<const LineLayout> layout, const Color& color, bool underlined)
    : m_layout(std::move(layout)), m_color(color), m_underlined(underlined) {}

TextLine::~TextLine() = default;

Ref<TextLine> TextLine::Create(const char* text, const Font& font, const Color& color, bool underlined) {
    if (!text)
        return nullptr;
    std::shared_ptr<const LineLayout> layout = GetLineLayout(text, font);
    return layout ? Ref<TextLine>::Adopt(new TextLine(std::move(layout), color, underlined)) : nullptr;
}

double TextLine::GetWidth() const {
    return m_layout->width;
}
double TextLine::GetAscent() const {
    return m_layout->ascent;
}
double TextLine::GetDescent() const {
    return m_layout->descent;
}

long TextLine::GetLayoutCount() {
    return Typesetter::GetInstance().GetLayoutCount();
}

std::vector<std::string> SplitIntoParagraphs(std::string_view text) {
    std::vector<std::string> paragraphs;
    for (std::size_t end; (end = text.find_first_of("\r\n")) != text.npos;) {
        paragraphs.emplace_back(text.substr(0, end));
        text.remove_prefix(end + (text.substr(end, 2) == "\r\n" ? 2 : 1));
    }
    paragraphs.emplace_back(text);
    return paragraphs;
}

std::vector<std::string> WrapParagraph(const std::string& text, const Font& font, double maxWidth) {
    if (!(maxWidth > 0) || GetLineLayout(text.c_str(), font)->width <= maxWidth)
        return {text};
    return Typesetter::GetInstance().Wrap(text, font, maxWidth);
}

}
