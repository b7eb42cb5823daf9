#include "graphics/TextDrawer.h"

#include <utility>

#include "core/Abbreviation.h"
#include "graphics/Bitmap.h"
#include "graphics/FontManager.h"
#include "graphics/IDrawSurface.h"
#include "platform/quartz/TextLine.h"

namespace Nexel::Graphics {

namespace {

enum { kFitCut = 1, kFitEllipsis, kFitAbbreviate };

/// Shortens a line until it is at most `width` wide.
Core::CCharString FitLine(const Core::CCharString& text, int width, int mode, const IDrawSurface& surface) {
    if (surface.GetTextSize(text.GetString()).width <= width)
        return text;
    const auto shorten = [&](int length) {
        return mode == kFitAbbreviate ? CoreUtilities::AbbreviateString(text, length, nullptr, true)
                                      : CoreUtilities::CutText(text, length);
    };
    // Step by step from its full length, a text of some lines would take many seconds. What is twice too wide needn't be tried.
    Core::CCharString candidate = text;
    for (int length = 16; length < text.GetLength(); length += length / 2) {
        if (const Core::CCharString start = shorten(length); surface.GetTextSize(start.GetString()).width / 2 > width) {
            candidate = start;
            break;
        }
    }

    Core::CCharString shown;
    while (!candidate.IsEmpty()) {
        candidate = shorten(candidate.GetLength() - 1);
        shown = candidate;
        if (mode == kFitEllipsis)
            shown.Append("...");
        if (surface.GetTextSize(shown.GetString()).width <= width)
            break;
    }
    return shown;
}

Core::CCharString FitText(const char* text, const CTextFormat& format, int width, int mode, const IDrawSurface& surface) {
    if (format.IsSingleLine())
        return FitLine(text, width, mode, surface);
    Core::CCharString fitted;
    const char* separator = "";
    for (const std::string& line : Quartz::SplitIntoParagraphs(text)) {
        fitted.Append(std::exchange(separator, "\n"));
        fitted.Append(FitLine(line.c_str(), width, mode, surface));
    }
    return fitted;
}

/// Calls `measure` with the given surface, or with one on a small bitmap, and with the font.
template <class Measure>
Core::C2DSize MeasureOn(IDrawSurface* surface, const IFont* font, Measure measure) {
    std::unique_ptr<CDIBBitmap> bitmap;
    std::unique_ptr<IDrawSurface> own;
    if (!surface) {
        bitmap = std::make_unique<CDIBBitmap>(Core::C2DSize(2, 2), 32);
        own.reset(bitmap->CreateDrawSurface());
        surface = own.get();
    }
    if (!surface)
        return {};
    surface->SaveState();
    if (font)
        surface->SetFont(*font);
    const Core::C2DSize size = measure(*surface);
    surface->RestoreState();
    return size;
}

}

CTextDrawer::CTextDrawer(const DataModel::TIConstCaptureValue<const char*>& text)
    : m_text(text), m_font(GetDefaultSharedFont().Clone()) {
    m_text.GetValueChangedEvent().AddListener(m_onTextChanged);
    UpdateSize();
}

CTextDrawer::~CTextDrawer() {
    m_text.GetValueChangedEvent().RemoveListener(&m_onTextChanged);
}

void CTextDrawer::SetFont(const IFont& font) {
    m_font.reset(font.Clone());
    NotifyRedraw();
    UpdateSize();
}

void CTextDrawer::SetTextFormat(const CTextFormat& format) {
    m_format = format;
    NotifyRedraw();
    UpdateSize();
}

void CTextDrawer::SetAutoSize(bool width, bool height) {
    if (width == m_autoWidth && height == m_autoHeight)
        return;
    m_autoWidth = width;
    m_autoHeight = height;
    UpdateSize();
}

void CTextDrawer::SetAutoSizeLimits(const Core::C2DSize& minimum, const Core::C2DSize& maximum) {
    if (minimum == m_minimumSize && maximum == m_maximumSize)
        return;
    m_minimumSize = minimum;
    m_maximumSize = maximum;
    UpdateSize();
}

void CTextDrawer::OnTextChanged() {
    NotifyRedraw();
    UpdateSize();
}

void CTextDrawer::UpdateSize() {
    if (!m_autoWidth && !m_autoHeight)
        return;
    Core::C2DSize size = GetSize();
    const Core::C2DSize needed = LimitSize(MeasureText(m_autoWidth ? 0 : size.width), m_minimumSize, m_maximumSize);
    if (m_autoWidth)
        size.width = needed.width;
    if (m_autoHeight)
        size.height = needed.height;
    SetSize(size);
}

Core::C2DSize CTextDrawer::MeasureText(int maxWidth, IDrawSurface* surface) const {
    return MeasureTextWithFormat(m_text.GetValue(), m_format, maxWidth, m_font.get(), surface);
}

void CTextDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    surface.SaveState();
    surface.SetPenColor(m_textColor);
    surface.SetTransparentBackground(m_transparent);
    surface.SetFont(*m_font);
    const Core::C2DRectangle area({0, 0}, GetSize());
    if (!m_transparent) {
        surface.SetFillColor(m_backgroundColor);
        surface.FillRectangle(area);
    }
    Core::CCharString text = m_text.GetValue();
    if (m_fitMode >= kFitCut && m_fitMode <= kFitAbbreviate && !m_format.Wraps())
        text = FitText(text.GetString(), m_format, area.size.width, m_fitMode, surface);
    surface.DrawText(text.GetString(), area, m_format);
    surface.RestoreState();
}

Core::C2DSize MeasureTextWithFormat(const char* text, const CTextFormat& format, int maxWidth, const IFont* font,
                                    IDrawSurface* surface) {
    return MeasureOn(surface, font, [&](const IDrawSurface& measured) { return measured.GetTextSize(text, format, maxWidth); });
}

Core::C2DSize MeasureTextSize(const char* text, const IFont* font, IDrawSurface* surface) {
    return MeasureOn(surface, font, [&](const IDrawSurface& measured) { return measured.GetTextSize(text); });
}

}
