#pragma once

#include <memory>
#include <span>

#include "platform/quartz/Geometry.h"
#include "platform/quartz/Object.h"
#include "platform/quartz/PixelLayout.h"

typedef struct _cairo cairo_t;

namespace Quartz {

class Image;
class Layer;
class Region;
class TextLine;

enum class EContextType { Window = 3, Bitmap = 4 };

/// Draws into pixels. One thread at a time.
///
/// Coordinates start at the bottom left corner and grow upwards, until the transformation says otherwise: views and bitmaps
/// that count from the top put `Translate(0, height)` and `Scale(1, -1)` before everything else, and set the text matrix to
/// (1, 0, 0, -1, 0, 0) so that text stands upright. Images stand upright in the original coordinates, and so upside down
/// in the turned ones, unless they are drawn between another such pair.
///
/// Everything is cut to the clip area. Transformation, clip area, colours, constant alpha, anti-aliasing, line width and text
/// matrix are the state that `SaveState` keeps.
class Context final : public Object {
public:
    /// How far from the first pixel a context draws: the library below counts pixels in 16 bits. A bitmap may be larger, as long film
    /// strips are; the rest of it is reached through other contexts on the same pixels.
    static constexpr int kReach = 32000;

    /// Draws into the caller's pixels and never frees them; the caller may read and write them between two calls.
    /// None when the size or layout can't be worked with.
    static Ref<Context> CreateBitmap(void* pixels, int width, int height, const PixelLayout& layout);
    /// The picture of a window: 32 bits per pixel, all zero, freed with the context. None for a side beyond `kReach`.
    static Ref<Context> CreateWindow(int width, int height);

    EContextType GetType() const { return m_type; }
    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }
    int GetBitsPerPixel() const { return m_layout.GetBitsPerPixel(); }
    std::size_t GetBytesPerRow() const { return m_layout.bytesPerRow; }
    const PixelLayout& GetLayout() const { return m_layout; }
    void* GetPixels() const { return m_pixels; }
    /// A copy of what the context shows now.
    Ref<Image> CopyImage() const;

    void SaveState();
    /// Does nothing without a matching SaveState.
    void RestoreState();

    // Each is applied before the transformation so far: coordinates that follow are the innermost ones.
    void Translate(double x, double y);
    void Scale(double x, double y);
    /// Counter-clockwise when y grows upwards.
    void Rotate(double radians);
    void Concatenate(const Transform& transform);
    Transform GetTransform() const;

    /// Each cuts the clip area further.
    void ClipToRectangle(const Rectangle& rectangle);
    void ClipToRectangles(std::span<const Rectangle> rectangles);
    /// The bounding box of the clip area in current coordinates; empty when nothing can be drawn.
    Rectangle GetClipBounds() const;

    void SetStrokeColor(const Color& color);
    void SetFillColor(const Color& color);
    /// Weakens everything that is drawn; 1 at first.
    void SetAlpha(double alpha);
    void SetAntialiasing(bool antialias);
    void SetLineWidth(double width);

    void FillRectangle(const Rectangle& rectangle);
    /// Makes the pixels transparent (black where there is no transparency).
    void ClearRectangle(const Rectangle& rectangle);
    /// The line ends exactly at its two points.
    void StrokeSegment(const Point& from, const Point& to);

    // A path is collected point by point, then filled or stroked, which empties it.
    void MoveTo(double x, double y);
    void LineTo(double x, double y);
    void CurveTo(const Point& control1, const Point& control2, const Point& to);
    /// From the angle `from` to the greater angle `to`, in radians.
    void AddArc(const Point& center, double radius, double from, double to);
    void AddRoundedRectangle(const Rectangle& rectangle, double radius);
    void ClosePath();
    void FillPath();
    void StrokePath();

    /// Scales the image to the rectangle.
    void DrawImage(const Image& image, const Rectangle& rectangle);
    void DrawLayer(const Layer& layer, const Point& position);
    void DrawLayer(const Layer& layer, const Rectangle& rectangle);

    void SetTextMatrix(const Transform& matrix);
    /// `baseline`: where the line starts. The text has its own colour.
    void DrawText(const TextLine& line, const Point& baseline);
    /// The box around the ink of a line that would be drawn at (0, 0), in current coordinates.
    Rectangle GetImageBounds(const TextLine& line) const;

    /// What is drawn until the matching end is composed by itself and then put down as one picture with the alpha and clip
    /// area of the beginning. Saves and restores the state.
    void BeginTransparencyLayer();
    void EndTransparencyLayer();

private:
    struct State;
    struct Work;

    Context(EContextType type, void* pixels, int width, int height, const PixelLayout& layout);
    ~Context() override;

    EContextType m_type;
    int m_width;
    int m_height;
    PixelLayout m_layout;
    void* m_pixels;
    std::unique_ptr<Work> m_work;
};

}
