#pragma once

#include <cstdint>

#include "core/Geometry.h"
#include "graphics/Forward.h"
#include "graphics/RGBColor.h"
#include "platform/quartz/Object.h"

namespace Nexel::Graphics {

/// Where drawing objects draw: a view on the screen or a bitmap. Coordinates are pixels that start at the top left corner.
///
/// Lines run through the centres of pixels, fills cover whole pixels, and everything is cut to the clip area. Clip area, origin,
/// colours and constant alpha are the state that `SaveState` keeps; font and background mode are not part of it.
/// Nothing reports failure: an image or text that can't be drawn isn't.
class IDrawSurface {
public:
    virtual ~IDrawSurface() = default;

    /// What it draws on, or none.
    virtual Quartz::Context* GetNativeContext() const = 0;

    /// The colour of lines, points and text.
    virtual void SetPenColor(const CRGBColor& color) = 0;
    /// 0 plain, 1 dash, 2 dot, 3 dash-dot, 4 dash-dot-dot. Lines are always plain for now.
    virtual void SetPenStyle(int style) = 0;

    virtual void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) = 0;
    virtual void DrawPolyline(const Core::C2DPoint* points, int count) = 0;
    virtual void DrawPoint(const Core::C2DPoint& point) = 0;
    virtual void DrawPoints(const Core::C2DPoint* points, int count) = 0;
    /// The outline that lies just inside the rectangle.
    virtual void DrawRectangle(const Core::C2DRectangle& rectangle) = 0;

    virtual void DrawLine(const Core::C2DFloatPoint& from, const Core::C2DFloatPoint& to) = 0;
    virtual void DrawPolyline(const Core::C2DFloatPoint* points, int count) = 0;
    virtual void DrawPoint(const Core::C2DFloatPoint& point) = 0;
    virtual void DrawPoints(const Core::C2DFloatPoint* points, int count) = 0;

    /// The colour of rectangles and of the background of text.
    virtual void SetFillColor(const CRGBColor& color) = 0;
    virtual void FillRectangle(const Core::C2DRectangle& rectangle) = 0;

    // Pictures: `source` and `size` choose a part, which is drawn with its top left corner at `destination`. Alpha: 255 is opaque.
    virtual void DrawImage(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                           const Core::C2DSize& size) = 0;
    virtual void DrawImageAlpha(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                                const Core::C2DSize& size, std::uint8_t alpha) = 0;
    virtual void StretchImage(const IImage& image, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) = 0;
    virtual void DrawBitmap(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                            const Core::C2DSize& size) = 0;
    virtual void DrawBitmapAlpha(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                                 const Core::C2DSize& size, std::uint8_t alpha) = 0;
    virtual void StretchBitmap(const IBitmap& bitmap, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) = 0;
    virtual void DrawLayer(const Quartz::Layer& layer, const Core::C2DPoint& destination) = 0;
    virtual void DrawLayerAlpha(const Quartz::Layer& layer, const Core::C2DPoint& destination, std::uint8_t alpha) = 0;
    virtual void StretchLayer(const Quartz::Layer& layer, const Core::C2DRectangle& destination) = 0;

    /// One line of UTF-8 text with its top left corner at the point, never rotated.
    virtual void DrawText(const char* text, const Core::C2DPoint& position) = 0;
    /// A text in one line or several, aligned in the rectangle and rotated as the font says.
    virtual void DrawText(const char* text, const Core::C2DRectangle& rectangle, const CTextFormat& format) = 0;
    /// Keeps a copy; there is no font at first, and then no text.
    virtual void SetFont(const IFont& font) = 0;
    /// False: the box of a text is filled with the fill colour before the text. True at first.
    virtual void SetTransparentBackground(bool transparent) = 0;
    /// The size of the text on one line, rotated as the font says.
    virtual Core::C2DSize GetTextSize(const char* text) const = 0;
    /// The same in the lines that the format gives it. `maxWidth`: where they wrap; 0 for nowhere.
    virtual Core::C2DSize GetTextSize(const char* text, const CTextFormat& format, int maxWidth) const = 0;

    /// Moves the origin.
    virtual void Translate(const Core::C2DVector& offset) = 0;
    virtual Core::C2DVector GetTranslation() const = 0;
    /// The smallest rectangle around the clip area.
    virtual Core::C2DRectangle GetClipRectangle() const = 0;
    /// Cuts the clip area further.
    virtual void ClipToRectangle(const Core::C2DRectangle& rectangle) = 0;
    virtual void SaveState() = 0;
    virtual void RestoreState() = 0;

    /// The pixels it draws on, as long as the surface lives; none on the screen.
    virtual IBitmap* GetBitmap() = 0;
    virtual const IBitmap* GetBitmap() const = 0;
};

/// A surface on a context that may be somebody else's.
class IAdaptedDrawSurface : public virtual IDrawSurface {
public:
    /// Gives the context back; from then on nothing is drawn.
    virtual Quartz::Ref<Quartz::Context> DetachContext() = 0;
};

}
