#include "graphics/TextDrawer.h"

#include "core/Abbreviation.h"
#include "graphics/Bitmap.h"
#include "graphics/FontManager.h"
#include "graphics/IDrawSurface.h"

namespace Nexel::Graphics {

namespace {

enum { kFitCut = 1, kFitEllipsis, kFitAbbreviate };

bool IsContinuation(char byte) {
    return (byte & 0xC0) == 0x80;
}

/// Shortening goes by bytes. What it leaves of longer characters would make the whole text unreadable.
Core::CCharString DropPartialCharacters(const Core::CCharString& text) {
    Core::CCharString result;
    for (const char* p = text.GetString(); *p;) {
        const auto first = static_cast<unsigned char>(*p);
        const int length = first < 0x80 ? 1 : first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 0;
        int present = 1;
        while (present < length && IsContinuation(p[present]))
            ++present;
        if (present == length)
            result.Append(p, length);
        p += present;
    }
    return result;
}

/// Shortens the text until it is at most `width` wide.
Core::CCharString FitText(const Core::CCharString& text, int width, int mode, const IDrawSurface& surface) {
    const auto shorten = [&](int length) {
        if (mode == kFitAbbreviate)
            return DropPartialCharacters(CoreUtilities::AbbreviateString(text, length, nullptr, true));
        Core::CCharString start = text;
        start.Truncate(length);
        return DropPartialCharacters(start);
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

void CTextDrawer::OnTextChanged() {
    NotifyRedraw();
    UpdateSize();
}

void CTextDrawer::UpdateSize() {
    if (!m_autoWidth && !m_autoHeight)
        return;
    Core::C2DSize size = GetSize();
    const Core::C2DSize needed = MeasureText(m_autoWidth ? 0 : size.width);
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
    if (m_fitMode >= kFitCut && m_fitMode <= kFitAbbreviate && surface.GetTextSize(text.GetString()).width > area.size.width)
        text = FitText(text, area.size.width, m_fitMode, surface);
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
