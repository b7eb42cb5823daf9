#pragma once

#include <memory>
#include <vector>

#include "graphics/IDrawSurface.h"
#include "platform/quartz/Context.h"

namespace Nexel::Graphics {

/// The surface on a context of the platform whose coordinates start at the top left corner and whose text matrix is turned to
/// match, as in views and in the bitmaps of this folder. One thread at a time.
class CDrawSurface : public virtual IAdaptedDrawSurface {
public:
    /// Holds the context until it is detached or the surface goes. Without one nothing is drawn.
    explicit CDrawSurface(Quartz::Ref<Quartz::Context> context);
    ~CDrawSurface() override;
    CDrawSurface(const CDrawSurface&) = delete;
    CDrawSurface& operator=(const CDrawSurface&) = delete;

    Quartz::Context* GetNativeContext() const override { return m_context.Get(); }
    void SetPenColor(const CRGBColor& color) override;
    void SetPenStyle(int style) override;
    void DrawLine(const Core::C2DPoint& from, const Core::C2DPoint& to) override;
    void DrawPolyline(const Core::C2DPoint* points, int count) override;
    void DrawPoint(const Core::C2DPoint& point) override;
    void DrawPoints(const Core::C2DPoint* points, int count) override;
    void DrawRectangle(const Core::C2DRectangle& rectangle) override;
    void DrawLine(const Core::C2DFloatPoint& from, const Core::C2DFloatPoint& to) override;
    void DrawPolyline(const Core::C2DFloatPoint* points, int count) override;
    void DrawPoint(const Core::C2DFloatPoint& point) override;
    void DrawPoints(const Core::C2DFloatPoint* points, int count) override;
    void SetFillColor(const CRGBColor& color) override;
    void FillRectangle(const Core::C2DRectangle& rectangle) override;
    void DrawImage(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                   const Core::C2DSize& size) override;
    void DrawImageAlpha(const IImage& image, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                        const Core::C2DSize& size, std::uint8_t alpha) override;
    void StretchImage(const IImage& image, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) override;
    void DrawBitmap(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                    const Core::C2DSize& size) override;
    void DrawBitmapAlpha(const IBitmap& bitmap, const Core::C2DPoint& source, const Core::C2DPoint& destination,
                         const Core::C2DSize& size, std::uint8_t alpha) override;
    void StretchBitmap(const IBitmap& bitmap, const Core::C2DRectangle& source, const Core::C2DRectangle& destination) override;
    void DrawLayer(const Quartz::Layer& layer, const Core::C2DPoint& destination) override;
    void DrawLayerAlpha(const Quartz::Layer& layer, const Core::C2DPoint& destination, std::uint8_t alpha) override;
    void StretchLayer(const Quartz::Layer& layer, const Core::C2DRectangle& destination) override;
    void DrawText(const char* text, const Core::C2DPoint& position) override;
    void DrawText(const char* text, const Core::C2DRectangle& rectangle, const CTextFormat& format) override;
    void SetFont(const IFont& font) override;
    void SetTransparentBackground(bool transparent) override;
    Core::C2DSize GetTextSize(const char* text) const override;
    Core::C2DSize GetTextSize(const char* text, const CTextFormat& format, int maxWidth) const override;
    void Translate(const Core::C2DVector& offset) override;
    Core::C2DVector GetTranslation() const override;
    Core::C2DRectangle GetClipRectangle() const override;
    void ClipToRectangle(const Core::C2DRectangle& rectangle) override;
    void SaveState() override;
    void RestoreState() override;
    IBitmap* GetBitmap() override;
    const IBitmap* GetBitmap() const override;
    Quartz::Ref<Quartz::Context> DetachContext() override;

    virtual Core::C2DSize GetUnrotatedTextSize(const char* text) const;

protected:
    const CRGBColor& GetPenColor() const { return m_penColor; }

private:
    Quartz::Ref<Quartz::TextLine> CreateLine(const char* text) const;
    /// None without a font, or when the text is no valid UTF-8.
    std::vector<Quartz::Ref<Quartz::TextLine>> CreateLines(const char* text, const CTextFormat& format, double maxWidth) const;
    Core::C2DSize Rotate(const Core::C2DSize& size) const;
    void DrawLineOfText(const Quartz::TextLine& line, double x, double baseline);
    void ReleaseBitmap() const;
    void DrawPart(const Quartz::Image* image, const Core::C2DRectangle& source, const Core::C2DRectangle& destination);
    template <class Draw>
    void DrawWithAlpha(std::uint8_t alpha, Draw draw);

    Quartz::Ref<Quartz::Context> m_context;
    /// Made when somebody asks for it.
    mutable std::unique_ptr<CBitmapAdapter> m_bitmap;
    std::vector<CRGBColor> m_savedPenColors;
    CRGBColor m_penColor;
    std::unique_ptr<IFont> m_font;
    bool m_transparentBackground = true;
};

/// The surface for a context: one that writes pixels itself when the context is a bitmap, else a CDrawSurface. The caller deletes
/// it, after `DetachContext` when the context is only lent. None for no context.
IAdaptedDrawSurface* CreateDrawSurface(Quartz::Ref<Quartz::Context> context);

}
