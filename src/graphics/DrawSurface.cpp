#include "graphics/DrawSurface.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphics/Bitmap.h"
#include "graphics/BitmapSurface.h"
#include "graphics/IFont.h"
#include "graphics/IImage.h"
#include "graphics/NativeBitmap.h"
#include "graphics/TextFormat.h"
#include "platform/quartz/Image.h"
#include "platform/quartz/TextLine.h"

namespace Nexel::Graphics {

namespace {

Quartz::Color ToNative(const CRGBColor& color) {
    return {color.red / 255.0, color.green / 255.0, color.blue / 255.0, 1.0};
}

Quartz::Rectangle ToNative(const Core::C2DRectangle& r) {
    return {static_cast<double>(r.position.x), static_cast<double>(r.position.y), static_cast<double>(r.size.width),
            static_cast<double>(r.size.height)};
}

int Round(double value) {
    return static_cast<int>(std::floor(value + 0.5));
}

/// |cos| and |sin| of a font's angle, which turn a box into the box around it.
struct SRotation {
    explicit SRotation(double degrees)
        : radians(degrees / 180.0 * std::numbers::pi), c(std::fabs(std::cos(radians))), s(std::fabs(std::sin(radians))) {}

    double radians;
    double c;
    double s;
};

/// Lines follow each other at whole pixels, so that all are equally sharp.
int GetLineHeight(const Quartz::TextLine& line) {
    return static_cast<int>(std::ceil(line.GetAscent() + line.GetDescent()));
}

}

CDrawSurface::CDrawSurface(Quartz::Ref<Quartz::Context> context) : m_context(std::move(context)) {}

CDrawSurface::~CDrawSurface() {
    ReleaseBitmap();
}

void CDrawSurface::SetPenColor(const CRGBColor& color) {
    m_penColor = color;
    if (m_context)
        m_context->SetStrokeColor(ToNative(color));
}

void CDrawSurface::SetPenStyle(int) {}

void CDrawSurface::DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) {
    if (m_context)
        m_context->StrokeSegment({from.x + 0.5, from.y + 0.5}, {to.x + 0.5, to.y + 0.5});
}

void CDrawSurface::DrawPolyline(const Core::C2DPoint* points, int count) {
    for (int i = 0; i + 1 < count; ++i)
        DrawLine(points[i], points[i + 1]);
}

void CDrawSurface::DrawPoint(const Core::C2DPoint& point) {
    if (m_context)
        m_context->StrokeSegment({point.x + 1.0, point.y + 0.5}, {point.x + 0.5, point.y + 0.5});
}

void CDrawSurface::DrawPoints(const Core::C2DPoint* points, int count) {
    for (int i = 0; i < count; ++i)
        DrawPoint(points[i]);
}

void CDrawSurface::DrawRectangle(const Core::C2DRectangle& rectangle) {
    if (rectangle.size.width == 0 || rectangle.size.height == 0)
        return;
    const int left = rectangle.position.x;
    const int top = rectangle.position.y;
    const int right = rectangle.GetRight() - 1;
    const int bottom = rectangle.GetBottom() - 1;
    DrawLine(Core::C2DPoint(left, top), Core::C2DPoint(right, top));
    DrawLine(Core::C2DPoint(right, top), Core::C2DPoint(right, bottom));
    DrawLine(Core::C2DPoint(right, bottom), Core::C2DPoint(left, bottom));
    DrawLine(Core::C2DPoint(left, bottom), Core::C2DPoint(left, top));
}

void CDrawSurface::DrawLine(const Core::C2DFloatPoint& from, const Core::C2DFloatPoint& to) {
    if (m_context)
        m_context->StrokeSegment({from.x + 0.5, from.y + 0.5}, {to.x + 0.5, to.y + 0.5});
}

void CDrawSurface::DrawPolyline(const Core::C2DFloatPoint* points, int count) {
    for (int i = 0; i + 1 < count; ++i)
        DrawLine(points[i], points[i + 1]);
}

void CDrawSurface::DrawPoint(const Core::C2DFloatPoint& point) {
    if (m_context)
        m_context->StrokeSegment({point.x + 1.0, point.y + 0.5}, {point.x + 0.5, point.y + 0.5});
}

void CDrawSurface::DrawPoints(const Core::C2DFloatPoint* points, int count) {
    for (int i = 0; i < count; ++i)
        DrawPoint(points[i]);
}

void CDrawSurface::SetFillColor(const CRGBColor& color) {
    if (m_context)
        m_context->SetFillColor(ToNative(color));
}

void CDrawSurface::FillRectangle(const Core::C2DRectangle& rectangle) {
    if (m_context)
        m_context->FillRectangle(ToNative(rectangle));
}

void CDrawSurface::DrawPart(const Quartz::Image* image, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) {
    const Core::C2DSize imageSize = GetImageSize(image);
    const Core::C2DRectangle part = source.Intersection({{0, 0}, imageSize});
    if (!m_context || source.IsEmpty() || part.IsEmpty())
        return;

    // What the source has beyond the image stays empty; the rest keeps its place.
    const double scaleX = static_cast<double>(destination.size.width) / source.size.width;
    const double scaleY = static_cast<double>(destination.size.height) / source.size.height;
    const double width = part.size.width * scaleX;
    const double height = part.size.height * scaleY;
    const double left = destination.position.x + (part.position.x - source.position.x) * scaleX;
    const double top = destination.position.y + (part.position.y - source.position.y) * scaleY;

    Quartz::Ref<Quartz::Image> cut;
    if (!(part.size == imageSize)) {
        cut = image->CreateSubImage(part.position.x, part.position.y, part.size.width, part.size.height);
        image = cut.Get();
    }
    // Images stand upright only where y grows upwards.
    m_context->SaveState();
    m_context->Translate(0, top + height);
    m_context->Scale(1, -1);
    m_context->DrawImage(*image, {left, 0, width, height});
    m_context->RestoreState();
}

template <class Draw>
void CDrawSurface::DrawWithAlpha(std::uint8_t alpha, Draw draw) {
    if (!m_context)
        return;
    SaveState();
    m_context->SetAlpha(alpha / 255.0);
    draw();
    RestoreState();
}

void CDrawSurface::DrawImage(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                             const Core::C2DSize& size) {
    DrawPart(image.GetNativeImage(), {source, size}, {destination, size});
}

void CDrawSurface::DrawImageAlpha(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                                  const Core::C2DSize& size, std::uint8_t alpha) {
    DrawWithAlpha(alpha, [&] { DrawImage(image, source, destination, size); });
}

void CDrawSurface::StretchImage(const IImage& image, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) {
    DrawPart(image.GetNativeImage(), source, destination);
}

void CDrawSurface::DrawBitmap(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                              const Core::C2DSize& size) {
    StretchBitmap(bitmap, {source, size}, {destination, size});
}

void CDrawSurface::DrawBitmapAlpha(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                                   const Core::C2DSize& size, std::uint8_t alpha) {
    DrawWithAlpha(alpha, [&] { DrawBitmap(bitmap, source, destination, size); });
}

void CDrawSurface::StretchBitmap(const IBitmap& bitmap, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) {
    DrawPart(CreateImageFromBitmapContext(bitmap.GetNativeBitmap()).Get(), source, destination);
}

void CDrawSurface::DrawLayer(const Quartz::Layer& layer, const Core::C2DPoint& destination) {
    if (!m_context)
        return;
    m_context->SaveState();
    m_context->Translate(0, destination.y + GetLayerSize(&layer).height);
    m_context->Scale(1, -1);
    m_context->DrawLayer(layer, Quartz::Point{static_cast<double>(destination.x), 0});
    m_context->RestoreState();
}

void CDrawSurface::DrawLayerAlpha(const Quartz::Layer& layer, const Core::C2DPoint& destination, std::uint8_t alpha) {
    DrawWithAlpha(alpha, [&] { DrawLayer(layer, destination); });
}

void CDrawSurface::StretchLayer(const Quartz::Layer& layer, const Core::C2DRectangle& destination) {
    if (m_context)
        m_context->DrawLayer(layer, ToNative(destination));
}

Quartz::Ref<Quartz::TextLine> CDrawSurface::CreateLine(const char* text) const {
    const Quartz::Font* font = m_font ? m_font->GetNativeFont() : nullptr;
    return font ? Quartz::TextLine::Create(text, *font, ToNative(m_penColor), m_font->IsUnderline()) : nullptr;
}

std::vector<Quartz::Ref<Quartz::TextLine>> CDrawSurface::CreateLines(const char* text, const CTextFormat& format,
                                                                     double maxWidth) const {
    const Quartz::Ref<Quartz::TextLine> whole = CreateLine(text);
    if (!whole)
        return {};
    if (format.IsSingleLine())
        return {whole};
    std::vector<Quartz::Ref<Quartz::TextLine>> lines;
    for (const std::string& paragraph : Quartz::SplitIntoParagraphs(text))
        for (const std::string& line : Quartz::WrapParagraph(paragraph, *m_font->GetNativeFont(), format.Wraps() ? maxWidth : 0))
            lines.push_back(CreateLine(line.c_str()));
    return lines;
}

void CDrawSurface::DrawLineOfText(const Quartz::TextLine& line, double x, double baseline) {
    constexpr int kNotAntialiased = 3;
    m_context->SetAntialiasing(m_font->GetQuality() != kNotAntialiased);
    m_context->DrawText(line, {x, baseline});
}

void CDrawSurface::DrawText(const char* text, const Core::C2DPoint& position) {
    const Quartz::Ref<Quartz::TextLine> line = CreateLine(text);
    if (!m_context || !line)
        return;
    if (!m_transparentBackground)
        FillRectangle({position, GetUnrotatedTextSize(text)});
    m_context->SaveState();
    DrawLineOfText(*line, position.x, position.y + line->GetAscent());
    m_context->RestoreState();
}

void CDrawSurface::DrawText(const char* text, const Core::C2DRectangle& rectangle, const CTextFormat& format) {
    const Quartz::Ref<Quartz::TextLine> whole = CreateLine(text);
    if (!m_context || !whole)
        return;
    if (!m_transparentBackground)
        FillRectangle(rectangle);

    m_context->SaveState();
    m_context->Translate(rectangle.position.x, rectangle.position.y);
    const double w = rectangle.size.width;
    const double h = rectangle.size.height;
    double width = w;
    double height = h;
    if (const double degrees = m_font->GetEscapement(); degrees != 0) {
        // The box that, when it is rotated, fits the rectangle exactly.
        const SRotation rotation(degrees);
        const auto [radians, c, s] = rotation;
        if (std::fabs(c - s) >= 0.000001) {
            width = (w * c - h * s) / (c * c - s * s);
            height = (h * c - w * s) / (c * c - s * s);
        } else {
            height = m_context->GetImageBounds(*whole).height;
            width = h / c - height;
        }
        const double turn = std::fmod(360.0 + degrees, 360.0);
        if (turn <= 90)
            m_context->Translate(0, s * width);
        else if (turn <= 180)
            m_context->Translate(c * width, h);
        else if (turn <= 270)
            m_context->Translate(w, h - s * width);
        else
            m_context->Translate(w - c * width, 0);
        m_context->Rotate(-radians);
    }

    const auto align = [](int alignment, double room) { return alignment == 0 ? 0 : alignment == 2 ? room : room / 2; };
    const auto lines = CreateLines(text, format, width);
    double needed = lines.back()->GetAscent() + lines.back()->GetDescent();
    for (std::size_t i = 0; i + 1 < lines.size(); ++i)
        needed += GetLineHeight(*lines[i]);
    double top = align(format.verticalAlignment, height - needed);
    for (const auto& line : lines) {
        DrawLineOfText(*line, align(format.horizontalAlignment, width - line->GetWidth()), top + line->GetAscent());
        top += GetLineHeight(*line);
    }
    m_context->RestoreState();
}

void CDrawSurface::SetFont(const IFont& font) {
    font.UpdateNativeFont();
    m_font.reset(font.Clone());
}

void CDrawSurface::SetTransparentBackground(bool transparent) {
    m_transparentBackground = transparent;
}

Core::C2DSize CDrawSurface::GetUnrotatedTextSize(const char* text) const {
    const Quartz::Ref<Quartz::TextLine> line = CreateLine(text);
    if (!line)
        return {};
    return {static_cast<int>(std::ceil(line->GetWidth())), GetLineHeight(*line)};
}

Core::C2DSize CDrawSurface::Rotate(const Core::C2DSize& size) const {
    if (!m_font || m_font->GetEscapement() == 0)
        return size;
    const SRotation rotation(m_font->GetEscapement());
    return {Round(rotation.c * size.width + rotation.s * size.height), Round(rotation.s * size.width + rotation.c * size.height)};
}

Core::C2DSize CDrawSurface::GetTextSize(const char* text) const {
    return Rotate(GetUnrotatedTextSize(text));
}

Core::C2DSize CDrawSurface::GetTextSize(const char* text, const CTextFormat& format, int maxWidth) const {
    // The width doesn't limit lines that run up or down.
    const SRotation rotation(m_font ? m_font->GetEscapement() : 0);
    Core::C2DSize size;
    for (const auto& line : CreateLines(text, format, rotation.c > rotation.s ? maxWidth : 0))
        size = {std::max(size.width, static_cast<int>(std::ceil(line->GetWidth()))), size.height + GetLineHeight(*line)};
    return Rotate(size);
}

void CDrawSurface::Translate(const Core::C2DVector& offset) {
    if (m_context)
        m_context->Translate(offset.dx, offset.dy);
}

Core::C2DVector CDrawSurface::GetTranslation() const {
    if (!m_context)
        return {};
    const Quartz::Transform transform = m_context->GetTransform();
    return {-Round(transform.tx), -Round(transform.ty)};
}

Core::C2DRectangle CDrawSurface::GetClipRectangle() const {
    if (!m_context)
        return {};
    const Quartz::Rectangle clip = m_context->GetClipBounds();
    return {static_cast<int>(clip.x), static_cast<int>(clip.y), Round(clip.width), Round(clip.height)};
}

void CDrawSurface::ClipToRectangle(const Core::C2DRectangle& rectangle) {
    if (m_context)
        m_context->ClipToRectangle(ToNative(rectangle));
}

void CDrawSurface::SaveState() {
    if (m_context)
        m_context->SaveState();
    m_savedPenColors.push_back(m_penColor);
}

void CDrawSurface::RestoreState() {
    if (m_context)
        m_context->RestoreState();
    if (m_savedPenColors.empty())
        return;
    m_penColor = m_savedPenColors.back();
    m_savedPenColors.pop_back();
}

void CDrawSurface::ReleaseBitmap() const {
    // The context and its pixels were only lent to it.
    if (m_bitmap)
        m_bitmap->Detach();
    m_bitmap.reset();
}

const IBitmap* CDrawSurface::GetBitmap() const {
    if (!m_bitmap && GetBitmapContextData(m_context.Get()))
        m_bitmap = std::make_unique<CBitmapAdapter>(m_context);
    return m_bitmap.get();
}

IBitmap* CDrawSurface::GetBitmap() {
    return const_cast<IBitmap*>(std::as_const(*this).GetBitmap());
}

Quartz::Ref<Quartz::Context> CDrawSurface::DetachContext() {
    ReleaseBitmap();
    return std::move(m_context);
}

IAdaptedDrawSurface* CreateDrawSurface(Quartz::Ref<Quartz::Context> context) {
    if (!context)
        return nullptr;
    if (AsBitmapContext(context.Get()))
        return CreateBitmapSurface(std::move(context));
    return new CDrawSurface(std::move(context));
}

}
