#pragma once

#include <memory>

#include "core/Command.h"
#include "datamodel/ICaptureValue.h"
#include "graphics/2DGraphicsBase.h"
#include "graphics/IFont.h"
#include "graphics/RGBColor.h"
#include "graphics/TextFormat.h"

namespace Nexel::Graphics {

/// Shows one text and follows it when it changes, on the thread that paints. Unless told otherwise its size follows the text too.
class CTextDrawer : public C2DGraphicsBase {
public:
    /// The text must outlive the drawer.
    explicit CTextDrawer(const DataModel::TIConstCaptureValue<const char*>& text);
    ~CTextDrawer() override;

    /// Keeps a copy.
    void SetFont(const IFont& font);
    const IFont& GetFont() const { return *m_font; }
    void SetTextFormat(const CTextFormat& format);
    const CTextFormat& GetTextFormat() const { return m_format; }
    void SetTextColor(const CRGBColor& color) { Change(m_textColor, color); }
    const CRGBColor& GetTextColor() const { return m_textColor; }
    void SetBackgroundColor(const CRGBColor& color) { Change(m_backgroundColor, color); }
    const CRGBColor& GetBackgroundColor() const { return m_backgroundColor; }
    /// True: no background is painted.
    void SetTransparent(bool transparent) { Change(m_transparent, transparent); }
    /// What happens to a line that is too wide: 0 nothing, 1 cut, 2 cut with an ellipsis, 3 abbreviated.
    void SetTextFitMode(int mode) { Change(m_fitMode, mode); }
    void SetAutoSize(bool automatic) { SetAutoSize(automatic, automatic); }
    void SetAutoSize(bool width, bool height);
    bool HasAutoWidth() const { return m_autoWidth; }
    bool HasAutoHeight() const { return m_autoHeight; }
    /// For the sizes that it takes by itself; see `LimitSize`.
    void SetAutoSizeLimits(const Core::C2DSize& minimum, const Core::C2DSize& maximum);

    /// The size that the text needs, if it wraps at `maxWidth`; 0 for no limit. Without a surface it is measured for a bitmap.
    Core::C2DSize MeasureText(int maxWidth, IDrawSurface* surface = nullptr) const;

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint&) const override { return true; }
    bool IsTransparent() const override { return m_transparent; }

private:
    void OnTextChanged();
    void UpdateSize();

    const DataModel::TIConstCaptureValue<const char*>& m_text;
    std::unique_ptr<IFont> m_font;
    CTextFormat m_format;
    CRGBColor m_textColor;
    CRGBColor m_backgroundColor;
    bool m_transparent = false;
    bool m_autoWidth = true;
    bool m_autoHeight = true;
    Core::C2DSize m_minimumSize{-1, -1};
    Core::C2DSize m_maximumSize{-1, -1};
    int m_fitMode = 0;
    Core::TCommand<CTextDrawer> m_onTextChanged{this, &CTextDrawer::OnTextChanged};
};

// Sizes of texts outside of any painting. Without a surface they are measured for a bitmap; without a font there is none.
Core::C2DSize MeasureTextWithFormat(const char* text, const CTextFormat& format, int maxWidth, const IFont* font = nullptr,
                                    IDrawSurface* surface = nullptr);
Core::C2DSize MeasureTextSize(const char* text, const IFont* font = nullptr, IDrawSurface* surface = nullptr);

}
