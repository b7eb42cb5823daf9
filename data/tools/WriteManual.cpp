// writemanual SOURCE.md FILE.pdf: sets the user's manual.
//
// It knows as much of Markdown as the manual needs: a paragraph on each line, three levels of headings, lists, **bold** words, and
// PNG pictures on lines of their own.

#include <cairo-pdf.h>
#include <pango/pangocairo.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

namespace {

// A4, in points.
constexpr double kPageWidth = 595;
constexpr double kPageHeight = 842;
constexpr double kMargin = 62;
constexpr double kTextWidth = kPageWidth - 2 * kMargin;

struct SStyle {
    std::string_view mark;
    const char* font;
    double spaceAbove;
    /// What must be free below it, so that no heading ends a page.
    double roomBelow;
    double indent;
};

// clang-format off
/// The first whose mark begins the line.
constexpr SStyle kStyles[] = {
    {"# ", "DejaVu Sans Bold 24", 0, 0, 0},
    {"## ", "DejaVu Sans Bold 14", 20, 60, 0},
    {"### ", "DejaVu Sans Bold 11", 14, 45, 0},
    {"- ", "DejaVu Sans 9.5", 5, 0, 12},
    {"", "DejaVu Sans 9.5", 8, 0, 0},
};
// clang-format on

using CSurface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using CLayout = std::unique_ptr<PangoLayout, decltype(&g_object_unref)>;

void Check(cairo_status_t status, const std::string& path) {
    if (status)
        throw std::runtime_error(path + ": " + cairo_status_to_string(status));
}

std::string ToMarkup(std::string_view text) {
    const std::unique_ptr<char, decltype(&g_free)> escaped(g_markup_escape_text(text.data(), text.size()), g_free);
    std::string markup = escaped.get();
    bool bold = false;
    for (std::size_t at; (at = markup.find("**")) != markup.npos; bold = !bold)
        markup.replace(at, 2, bold ? "</b>" : "<b>");
    if (bold)
        throw std::runtime_error("bold to the end of the line: " + std::string(text));
    return markup;
}

class CManual {
public:
    explicit CManual(const std::string& path)
        : m_path(path),
          m_surface(cairo_pdf_surface_create(path.c_str(), kPageWidth, kPageHeight), cairo_surface_destroy),
          m_cairo(cairo_create(m_surface.get())) {}
    ~CManual() { cairo_destroy(m_cairo); }
    CManual(const CManual&) = delete;
    CManual& operator=(const CManual&) = delete;

    void AddText(std::string_view line) {
        const SStyle* style = kStyles;
        while (!line.starts_with(style->mark))
            ++style;
        const CLayout text = Set(line.substr(style->mark.size()), style->font, kTextWidth - style->indent);
        int height = 0;
        pango_layout_get_size(text.get(), nullptr, &height);
        const double top = Place(style->spaceAbove, double(height) / PANGO_SCALE, style->roomBelow);
        Show(text, kMargin + style->indent, top);
        if (style->indent > 0)
            Show(Set("•", style->font, style->indent), kMargin, top);
    }

    /// As wide as the text.
    void AddPicture(const std::string& path) {
        const CSurface picture(cairo_image_surface_create_from_png(path.c_str()), cairo_surface_destroy);
        Check(cairo_surface_status(picture.get()), path);
        const double scale = kTextWidth / cairo_image_surface_get_width(picture.get());
        const double top = Place(14, scale * cairo_image_surface_get_height(picture.get()), 0);
        cairo_save(m_cairo);
        cairo_translate(m_cairo, kMargin, top);
        cairo_scale(m_cairo, scale, scale);
        cairo_set_source_surface(m_cairo, picture.get(), 0, 0);
        cairo_paint(m_cairo);
        cairo_restore(m_cairo);
    }

    void Finish() {
        EndPage();
        Check(cairo_status(m_cairo), m_path);
        cairo_surface_finish(m_surface.get());
        Check(cairo_surface_status(m_surface.get()), m_path);
    }

private:
    CLayout Set(std::string_view text, const char* font, double width) const {
        CLayout layout(pango_cairo_create_layout(m_cairo), g_object_unref);
        pango_cairo_context_set_resolution(pango_layout_get_context(layout.get()), 72);
        pango_context_set_round_glyph_positions(pango_layout_get_context(layout.get()), false);
        PangoFontDescription* description = pango_font_description_from_string(font);
        pango_layout_set_font_description(layout.get(), description);
        pango_font_description_free(description);
        pango_layout_set_width(layout.get(), static_cast<int>(width * PANGO_SCALE));
        pango_layout_set_spacing(layout.get(), 2 * PANGO_SCALE);
        pango_layout_set_markup(layout.get(), ToMarkup(text).c_str(), -1);
        return layout;
    }

    void Show(const CLayout& layout, double x, double y) {
        cairo_move_to(m_cairo, x, y);
        pango_cairo_show_layout(m_cairo, layout.get());
    }

    /// Answers the top of what comes next, on a new page when this one is too full.
    double Place(double spaceAbove, double height, double roomBelow) {
        if (m_bottom + spaceAbove + height + roomBelow > kPageHeight - kMargin)
            EndPage();
        const double top = m_bottom > kMargin ? m_bottom + spaceAbove : kMargin;
        m_bottom = top + height;
        return top;
    }

    void EndPage() {
        const CLayout number = Set(std::to_string(++m_pages), "DejaVu Sans 8", kTextWidth);
        pango_layout_set_alignment(number.get(), PANGO_ALIGN_CENTER);
        Show(number, kMargin, kPageHeight - 0.7 * kMargin);
        cairo_show_page(m_cairo);
        m_bottom = kMargin;
    }

    std::string m_path;
    CSurface m_surface;
    cairo_t* m_cairo;
    double m_bottom = kMargin;
    int m_pages = 0;
};

}

int main(int argc, char** argv) try {
    if (argc != 3)
        throw std::runtime_error("usage: writemanual SOURCE.md FILE.pdf");
    const std::filesystem::path path = argv[1];
    std::ifstream source(path);
    if (!source)
        throw std::runtime_error("can't read " + path.string());
    CManual manual(argv[2]);
    for (std::string line; std::getline(source, line);) {
        if (const std::size_t open = line.find("]("); line.starts_with("![") && open != line.npos)
            manual.AddPicture(path.parent_path() / line.substr(open + 2, line.size() - open - 3));
        else if (!line.empty())
            manual.AddText(line);
    }
    manual.Finish();
} catch (const std::exception& error) {
    std::fprintf(stderr, "writemanual: %s\n", error.what());
    return 1;
}
