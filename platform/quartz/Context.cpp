#include "platform/quartz/Context.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <new>
#include <vector>

#include "platform/quartz/Image.h"
#include "platform/quartz/Layer.h"
#include "platform/quartz/LineLayout.h"
#include "platform/quartz/PixelConversion.h"
#include "platform/quartz/TextLine.h"

namespace Quartz {

namespace {

constexpr double kPi = 3.14159265358979323846;

// Beyond this, cairo's 24 bits before the point overflow and shapes jump to the other side.
constexpr double kFarAway = 1e6;

bool IsFar(const Point& point) {
    return !(std::fabs(point.x) < kFarAway && std::fabs(point.y) < kFarAway);
}

bool IsInvertible(const cairo_matrix_t& matrix) {
    const double determinant = matrix.xx * matrix.yy - matrix.xy * matrix.yx;
    return std::isfinite(determinant) && determinant != 0 && std::isfinite(matrix.x0) && std::isfinite(matrix.y0);
}

bool IsFinite(const Rectangle& r) {
    return std::isfinite(r.x) && std::isfinite(r.y) && std::isfinite(r.width) && std::isfinite(r.height);
}

Rectangle Normalize(Rectangle r) {
    if (r.width < 0) {
        r.x += r.width;
        r.width = -r.width;
    }
    if (r.height < 0) {
        r.y += r.height;
        r.height = -r.height;
    }
    return r;
}

Rectangle Intersect(const Rectangle& a, const Rectangle& b) {
    const double left = std::max(a.x, b.x);
    const double top = std::max(a.y, b.y);
    return {left, top, std::max(0.0, std::min(a.x + a.width, b.x + b.width) - left),
            std::max(0.0, std::min(a.y + a.height, b.y + b.height) - top)};
}

/// Shortens a segment to what may touch the area; false when that is nothing.
bool ShortenSegment(Point& from, Point& to, const Rectangle& area) {
    const double dx = to.x - from.x;
    const double dy = to.y - from.y;
    if (!std::isfinite(dx) || !std::isfinite(dy))
        return false;
    double first = 0;
    double last = 1;
    const auto cut = [&](double step, double distance) {
        if (step == 0)
            return distance >= 0;
        const double where = distance / step;
        if (step < 0)
            first = std::max(first, where);
        else
            last = std::min(last, where);
        return first <= last;
    };
    if (!cut(-dx, from.x - area.x) || !cut(dx, area.x + area.width - from.x) || !cut(-dy, from.y - area.y) ||
        !cut(dy, area.y + area.height - from.y))
        return false;
    const Point start = from;
    from = {start.x + first * dx, start.y + first * dy};
    to = {start.x + last * dx, start.y + last * dy};
    return true;
}

void DeletePixels(void*, void* pixels) {
    delete[] static_cast<unsigned char*>(pixels);
}

}

struct Context::State {
    Color stroke;
    Color fill;
    double alpha = 1;
    Transform textMatrix;
};

/// cairo draws into the context's pixels when they are 32-bit ones, and else into a picture of its own. The area of each
/// drawing then comes from the context's pixels and goes back to them, so that both can be changed in turn.
struct Context::Work {
    cairo_surface_t* surface = nullptr;
    cairo_t* cairo = nullptr;
    cairo_matrix_t base;
    State state;
    std::vector<State> saved;
    /// How many saved states lie below each open transparency layer.
    std::vector<std::size_t> layers;

    ~Work() {
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
    }

    void SetColor(const Color& color) { cairo_set_source_rgba(cairo, color.red, color.green, color.blue, color.alpha * state.alpha); }

    void Transformed(const cairo_matrix_t& matrix) {
        cairo_matrix_t current;
        cairo_get_matrix(cairo, &current);
        cairo_matrix_multiply(&current, &matrix, &current);
        if (IsInvertible(current)) {
            cairo_set_matrix(cairo, &current);
            return;
        }
        // Flattened to nothing: nothing can be seen until the state is restored.
        cairo_new_path(cairo);
        cairo_rectangle(cairo, 0, 0, 0, 0);
        cairo_clip(cairo);
    }

    Rectangle GetClipBounds() const {
        double left, top, right, bottom;
        cairo_clip_extents(cairo, &left, &top, &right, &bottom);
        return {left, top, right - left, bottom - top};
    }

    void AddRectangle(Rectangle rectangle) {
        rectangle = Normalize(rectangle);
        if (!IsFinite(rectangle))
            return;
        if (IsFar({rectangle.x, rectangle.y}) || IsFar({rectangle.x + rectangle.width, rectangle.y + rectangle.height})) {
            Rectangle visible = GetClipBounds();
            visible = {visible.x - 1, visible.y - 1, visible.width + 2, visible.height + 2};
            rectangle = Intersect(rectangle, visible);
        }
        cairo_rectangle(cairo, rectangle.x, rectangle.y, rectangle.width, rectangle.height);
    }
};

namespace {

/// Restores cairo's own state at the end of a scope.
class SavedCairo {
public:
    explicit SavedCairo(cairo_t* cairo) : m_cairo(cairo) { cairo_save(cairo); }
    ~SavedCairo() { cairo_restore(m_cairo); }
    SavedCairo(const SavedCairo&) = delete;
    SavedCairo& operator=(const SavedCairo&) = delete;

private:
    cairo_t* m_cairo;
};

/// Around every drawing: brings foreign pixels to cairo and back.
class Drawing {
public:
    Drawing(cairo_t* cairo, cairo_surface_t* surface, void* pixels, const PixelLayout& layout)
        : m_surface(surface), m_pixels(pixels), m_layout(layout) {
        if (layout.GetBitsPerPixel() == 32)
            return;
        cairo_matrix_t matrix;
        cairo_get_matrix(cairo, &matrix);
        cairo_identity_matrix(cairo);
        double left, top, right, bottom;
        cairo_clip_extents(cairo, &left, &top, &right, &bottom);
        cairo_set_matrix(cairo, &matrix);
        m_x = std::max(0, static_cast<int>(std::floor(left)));
        m_y = std::max(0, static_cast<int>(std::floor(top)));
        m_width = std::min(cairo_image_surface_get_width(surface), static_cast<int>(std::ceil(right))) - m_x;
        m_height = std::min(cairo_image_surface_get_height(surface), static_cast<int>(std::ceil(bottom))) - m_y;
        if (m_width <= 0 || m_height <= 0) {
            m_width = 0;
            return;
        }
        cairo_surface_flush(surface);
        ConvertToARGB(pixels, layout, m_x, m_y, m_width, m_height, GetFirst(), GetWordsPerRow());
        cairo_surface_mark_dirty(surface);
    }
    ~Drawing() {
        if (m_width == 0)
            return;
        cairo_surface_flush(m_surface);
        ConvertFromARGB(GetFirst(), GetWordsPerRow(), m_pixels, m_layout, m_x, m_y, m_width, m_height);
    }
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

private:
    std::size_t GetWordsPerRow() const { return static_cast<std::size_t>(cairo_image_surface_get_stride(m_surface)) / 4; }
    std::uint32_t* GetFirst() const {
        return reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(m_surface)) +
               static_cast<std::size_t>(m_y) * GetWordsPerRow() + m_x;
    }

    cairo_surface_t* m_surface;
    void* m_pixels;
    const PixelLayout& m_layout;
    int m_x = 0;
    int m_y = 0;
    int m_width = 0;
    int m_height = 0;
};

}

Context::Context(EContextType type, void* pixels, int width, int height, const PixelLayout& layout)
    : m_type(type), m_width(width), m_height(height), m_layout(layout), m_pixels(pixels), m_work(std::make_unique<Work>()) {
    const int reachedWidth = std::min(width, kReach);
    const int reachedHeight = std::min(height, kReach);
    m_work->surface = GetBitsPerPixel() == 32
                          ? cairo_image_surface_create_for_data(static_cast<unsigned char*>(pixels), CAIRO_FORMAT_ARGB32, reachedWidth,
                                                                reachedHeight, static_cast<int>(layout.bytesPerRow))
                          : cairo_image_surface_create(CAIRO_FORMAT_ARGB32, reachedWidth, reachedHeight);
    m_work->cairo = cairo_create(m_work->surface);
    cairo_matrix_init(&m_work->base, 1, 0, 0, -1, 0, height);
    cairo_set_matrix(m_work->cairo, &m_work->base);
    cairo_set_line_width(m_work->cairo, 1);
}

Context::~Context() {
    m_work.reset();
    if (m_type == EContextType::Window)
        DeletePixels(nullptr, m_pixels);
}

Ref<Context> Context::CreateBitmap(void* pixels, int width, int height, const PixelLayout& layout) {
    if (!pixels || !layout.Holds(width, height))
        return nullptr;
    Ref<Context> context = Ref<Context>::Adopt(new Context(EContextType::Bitmap, pixels, width, height, layout));
    return cairo_status(context->m_work->cairo) == CAIRO_STATUS_SUCCESS ? context : nullptr;
}

Ref<Context> Context::CreateWindow(int width, int height) {
    const PixelLayout layout = GetARGBLayout(width);
    if (!layout.Holds(width, height) || width > kReach || height > kReach)
        return nullptr;
    void* pixels = new (std::nothrow) unsigned char[layout.bytesPerRow * static_cast<std::size_t>(height)]();
    return pixels ? Ref<Context>::Adopt(new Context(EContextType::Window, pixels, width, height, layout)) : nullptr;
}

Ref<Image> Context::CopyImage() const {
    const std::size_t length = m_layout.bytesPerRow * static_cast<std::size_t>(m_height);
    auto* pixels = new (std::nothrow) unsigned char[length];
    if (!pixels)
        return nullptr;
    std::copy_n(static_cast<const unsigned char*>(m_pixels), length, pixels);
    return Image::Create(m_width, m_height, m_layout, pixels, DeletePixels);
}

void Context::SaveState() {
    cairo_save(m_work->cairo);
    m_work->saved.push_back(m_work->state);
}

void Context::RestoreState() {
    if (m_work->saved.size() <= (m_work->layers.empty() ? 0 : m_work->layers.back()))
        return;
    cairo_restore(m_work->cairo);
    m_work->state = m_work->saved.back();
    m_work->saved.pop_back();
}

void Context::Translate(double x, double y) {
    Concatenate({1, 0, 0, 1, x, y});
}

void Context::Scale(double x, double y) {
    Concatenate({x, 0, 0, y, 0, 0});
}

void Context::Rotate(double radians) {
    const double c = std::cos(radians);
    const double s = std::sin(radians);
    Concatenate({c, s, -s, c, 0, 0});
}

void Context::Concatenate(const Transform& t) {
    m_work->Transformed({t.a, t.b, t.c, t.d, t.tx, t.ty});
}

Transform Context::GetTransform() const {
    cairo_matrix_t matrix;
    cairo_get_matrix(m_work->cairo, &matrix);
    // The base turns the picture over, so it is its own inverse.
    cairo_matrix_multiply(&matrix, &matrix, &m_work->base);
    return {matrix.xx, matrix.yx, matrix.xy, matrix.yy, matrix.x0, matrix.y0};
}

void Context::ClipToRectangle(const Rectangle& rectangle) {
    ClipToRectangles({&rectangle, 1});
}

void Context::ClipToRectangles(std::span<const Rectangle> rectangles) {
    cairo_new_path(m_work->cairo);
    for (const Rectangle& rectangle : rectangles)
        m_work->AddRectangle(rectangle);
    cairo_clip(m_work->cairo);
}

Rectangle Context::GetClipBounds() const {
    return m_work->GetClipBounds();
}

void Context::SetStrokeColor(const Color& color) {
    m_work->state.stroke = color;
}
void Context::SetFillColor(const Color& color) {
    m_work->state.fill = color;
}
void Context::SetAlpha(double alpha) {
    m_work->state.alpha = alpha > 0 ? std::min(alpha, 1.0) : 0;
}
void Context::SetAntialiasing(bool antialias) {
    cairo_set_antialias(m_work->cairo, antialias ? CAIRO_ANTIALIAS_DEFAULT : CAIRO_ANTIALIAS_NONE);
}
void Context::SetLineWidth(double width) {
    cairo_set_line_width(m_work->cairo, width > 0 ? width : 0);
}

void Context::FillRectangle(const Rectangle& rectangle) {
    cairo_new_path(m_work->cairo);
    m_work->AddRectangle(rectangle);
    FillPath();
}

void Context::ClearRectangle(const Rectangle& rectangle) {
    const Drawing drawing(m_work->cairo, m_work->surface, m_pixels, m_layout);
    const SavedCairo saved(m_work->cairo);
    cairo_new_path(m_work->cairo);
    m_work->AddRectangle(rectangle);
    cairo_set_operator(m_work->cairo, CAIRO_OPERATOR_CLEAR);
    cairo_fill(m_work->cairo);
}

void Context::StrokeSegment(const Point& from, const Point& to) {
    Point first = from;
    Point last = to;
    if (IsFar(from) || IsFar(to)) {
        const double margin = cairo_get_line_width(m_work->cairo) + 1;
        const Rectangle visible = GetClipBounds();
        if (!ShortenSegment(first, last,
                            {visible.x - margin, visible.y - margin, visible.width + 2 * margin, visible.height + 2 * margin}))
            return;
    }
    cairo_new_path(m_work->cairo);
    cairo_move_to(m_work->cairo, first.x, first.y);
    cairo_line_to(m_work->cairo, last.x, last.y);
    StrokePath();
}

void Context::MoveTo(double x, double y) {
    cairo_move_to(m_work->cairo, x, y);
}
void Context::LineTo(double x, double y) {
    cairo_line_to(m_work->cairo, x, y);
}
void Context::CurveTo(const Point& control1, const Point& control2, const Point& to) {
    cairo_curve_to(m_work->cairo, control1.x, control1.y, control2.x, control2.y, to.x, to.y);
}
void Context::AddArc(const Point& center, double radius, double from, double to) {
    cairo_arc(m_work->cairo, center.x, center.y, radius, from, to);
}

void Context::AddRoundedRectangle(const Rectangle& rectangle, double radius) {
    const Rectangle r = Normalize(rectangle);
    radius = std::min({radius, r.width / 2, r.height / 2});
    cairo_new_sub_path(m_work->cairo);
    cairo_arc(m_work->cairo, r.x + r.width - radius, r.y + radius, radius, -kPi / 2, 0);
    cairo_arc(m_work->cairo, r.x + r.width - radius, r.y + r.height - radius, radius, 0, kPi / 2);
    cairo_arc(m_work->cairo, r.x + radius, r.y + r.height - radius, radius, kPi / 2, kPi);
    cairo_arc(m_work->cairo, r.x + radius, r.y + radius, radius, kPi, 3 * kPi / 2);
    cairo_close_path(m_work->cairo);
}

void Context::ClosePath() {
    cairo_close_path(m_work->cairo);
}

void Context::FillPath() {
    const Drawing drawing(m_work->cairo, m_work->surface, m_pixels, m_layout);
    m_work->SetColor(m_work->state.fill);
    cairo_fill(m_work->cairo);
}

void Context::StrokePath() {
    const Drawing drawing(m_work->cairo, m_work->surface, m_pixels, m_layout);
    m_work->SetColor(m_work->state.stroke);
    cairo_stroke(m_work->cairo);
}

void Context::DrawImage(const Image& image, const Rectangle& rectangle) {
    const Rectangle r = Normalize(rectangle);
    const int width = image.GetWidth();
    const int height = image.GetHeight();
    // cairo gives up on a picture that is far away or shrunk to nothing, and then on all that is drawn after it.
    const Rectangle visible = IsFinite(r) ? Intersect(r, GetClipBounds()) : Rectangle();
    if (visible.width == 0 || visible.height == 0 || r.width * kReach < width || r.height * kReach < height)
        return;
    if (width > kReach || height > kReach) {
        for (int y = 0; y < height; y += kReach) {
            for (int x = 0; x < width; x += kReach) {
                const Ref<Image> piece = image.CreateSubImage(x, y, std::min(width - x, kReach), std::min(height - y, kReach));
                DrawImage(*piece, {r.x + r.width * x / width, r.y + r.height * (height - y - piece->GetHeight()) / height,
                                   r.width * piece->GetWidth() / width, r.height * piece->GetHeight() / height});
            }
        }
        return;
    }
    cairo_t* cairo = m_work->cairo;
    const Drawing drawing(cairo, m_work->surface, m_pixels, m_layout);
    const SavedCairo saved(cairo);
    cairo_new_path(cairo);
    cairo_translate(cairo, r.x, r.y + r.height);
    cairo_scale(cairo, r.width / width, -r.height / height);

    cairo_surface_t* surface = image.CreateSurface();
    // A failed source would make the whole context useless.
    const bool made = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
    if (made)
        cairo_set_source_surface(cairo, surface, 0, 0);
    cairo_surface_destroy(surface);
    if (!made)
        return;

    cairo_matrix_t matrix;
    cairo_get_matrix(cairo, &matrix);
    const bool unscaled = matrix.xx == 1 && matrix.yy == 1 && matrix.xy == 0 && matrix.yx == 0 && matrix.x0 == std::floor(matrix.x0) &&
                          matrix.y0 == std::floor(matrix.y0);
    if (unscaled) {
        cairo_pattern_set_filter(cairo_get_source(cairo), CAIRO_FILTER_NEAREST);
    } else {
        // The border pixels go on beyond the border; otherwise they would fade there.
        cairo_pattern_set_extend(cairo_get_source(cairo), CAIRO_EXTEND_PAD);
        cairo_rectangle(cairo, 0, 0, width, height);
        cairo_clip(cairo);
    }
    if (m_work->state.alpha == 1)
        cairo_paint(cairo);
    else
        cairo_paint_with_alpha(cairo, m_work->state.alpha);
}

void Context::DrawLayer(const Layer& layer, const Point& position) {
    const Size size = layer.GetSize();
    DrawLayer(layer, {position.x, position.y, size.width, size.height});
}

void Context::DrawLayer(const Layer& layer, const Rectangle& rectangle) {
    const Context& source = layer.GetContext();
    if (const Ref<Image> image = Image::Create(source.m_width, source.m_height, source.m_layout, source.m_pixels))
        DrawImage(*image, rectangle);
}

void Context::SetTextMatrix(const Transform& matrix) {
    m_work->state.textMatrix = matrix;
}

namespace {

/// To the coordinates of the letters, which start on the baseline and grow downwards.
bool EnterText(cairo_t* cairo, const Transform& t, const Point& baseline) {
    cairo_matrix_t matrix, letters, current;
    cairo_matrix_init(&matrix, t.a, t.b, t.c, t.d, baseline.x + t.tx, baseline.y + t.ty);
    cairo_matrix_init_scale(&letters, 1, -1);
    cairo_matrix_multiply(&matrix, &letters, &matrix);
    cairo_get_matrix(cairo, &current);
    cairo_matrix_multiply(&matrix, &matrix, &current);
    if (!IsInvertible(matrix))
        return false;
    cairo_set_matrix(cairo, &matrix);
    return true;
}

/// Much quicker than the outlines, and the same picture. False when there is no mask.
bool DrawMask(cairo_t* cairo, const LineLayout& layout) {
    const LineLayout::Mask& mask = layout.GetMask();
    if (mask.coverage.empty())
        return false;
    // cairo only reads it.
    cairo_surface_t* surface = cairo_image_surface_create_for_data(const_cast<std::uint8_t*>(mask.coverage.data()), CAIRO_FORMAT_A8,
                                                                   mask.width, mask.height, mask.bytesPerRow);
    cairo_mask_surface(cairo, surface, mask.x, mask.y);
    cairo_surface_destroy(surface);
    return true;
}

}

void Context::DrawText(const TextLine& line, const Point& baseline) {
    cairo_t* cairo = m_work->cairo;
    const LineLayout& layout = *line.m_layout;
    const SavedCairo saved(cairo);
    if (layout.outlines->status != CAIRO_STATUS_SUCCESS || !EnterText(cairo, m_work->state.textMatrix, baseline))
        return;

    // An upright line starts on a whole pixel, so that a text looks the same wherever it stands.
    cairo_matrix_t matrix;
    cairo_get_matrix(cairo, &matrix);
    const bool upright = matrix.xy == 0 && matrix.yx == 0;
    if (upright) {
        matrix.x0 = std::floor(matrix.x0 + 0.5);
        matrix.y0 = std::floor(matrix.y0 + 0.5);
        cairo_set_matrix(cairo, &matrix);
    }

    const Drawing drawing(cairo, m_work->surface, m_pixels, m_layout);
    m_work->SetColor(line.m_color);
    cairo_new_path(cairo);
    const bool exact = upright && matrix.xx == 1 && matrix.yy == 1 && cairo_get_antialias(cairo) != CAIRO_ANTIALIAS_NONE;
    if (!exact || !DrawMask(cairo, layout))
        cairo_append_path(cairo, layout.outlines);
    if (line.m_underlined) {
        const double thickness = upright ? std::max(1.0, std::floor(layout.underlineThickness + 0.5)) : layout.underlineThickness;
        const double top = upright ? std::max(1.0, std::floor(layout.underlineTop + 0.5)) : layout.underlineTop;
        cairo_rectangle(cairo, 0, top, layout.width, thickness);
    }
    cairo_fill(cairo);
}

Rectangle Context::GetImageBounds(const TextLine& line) const {
    const Transform& t = m_work->state.textMatrix;
    const Rectangle& ink = line.m_layout->ink;
    double left = INFINITY, top = INFINITY, right = -INFINITY, bottom = -INFINITY;
    for (const double x : {ink.x, ink.x + ink.width}) {
        for (const double y : {-ink.y, -ink.y - ink.height}) {
            const Point corner{t.a * x + t.c * y + t.tx, t.b * x + t.d * y + t.ty};
            left = std::min(left, corner.x);
            right = std::max(right, corner.x);
            top = std::min(top, corner.y);
            bottom = std::max(bottom, corner.y);
        }
    }
    return {left, top, right - left, bottom - top};
}

void Context::BeginTransparencyLayer() {
    SaveState();
    cairo_push_group(m_work->cairo);
    m_work->state.alpha = 1;
    m_work->layers.push_back(m_work->saved.size());
}

void Context::EndTransparencyLayer() {
    if (m_work->layers.empty())
        return;
    while (m_work->saved.size() > m_work->layers.back())
        RestoreState();
    m_work->layers.pop_back();
    cairo_pop_group_to_source(m_work->cairo);
    {
        const Drawing drawing(m_work->cairo, m_work->surface, m_pixels, m_layout);
        cairo_paint_with_alpha(m_work->cairo, m_work->saved.back().alpha);
    }
    RestoreState();
}

}
