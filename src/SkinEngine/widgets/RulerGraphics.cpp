#include "SkinEngine/widgets/RulerGraphics.h"

#include <algorithm>
#include <cmath>

#include "graphics/FontManager.h"
#include "graphics/IDrawSurface.h"
#include "graphics/TextDrawer.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

constexpr int kLabelGap = 4;

}

CGUIRulerGraphics::CGUIRulerGraphics(const Controls::CParamViewerConfig& axis)
    : m_axis(axis), m_font(Graphics::GetDefaultSharedFont().Clone()) {
    m_converter.SetParamInfo(axis.GetParamInfo());
    RedrawAt(axis.GetChangeEvent());
    FitHeightToText();
}

void CGUIRulerGraphics::OnAxesChanged() {
    m_converter.SetParamInfo(m_axis.GetParamInfo());
    CAxesGraphics::OnAxesChanged();
}

void CGUIRulerGraphics::SetFont(const Graphics::IFont& font) {
    m_font.reset(font.Clone());
    NotifyRedraw();
}

void CGUIRulerGraphics::FitHeightToText() {
    SetSize({GetSize().width, Graphics::MeasureTextSize("0", m_font.get()).height});
}

void CGUIRulerGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const int length = m_vertical ? GetSize().height : GetSize().width;
    const double range = length - 1 - 2 * m_margin;
    if (range <= 0)
        return;
    surface.SaveState();
    surface.SetFont(*m_font);
    surface.SetPenColor(m_color);
    surface.SetTransparentBackground(true);

    struct SLabel {
        Core::CCharString text;
        int begin;
        int end;
        Core::C2DSize size;
    };
    std::vector<SLabel> labels;
    for (const double mark : GetMarks(m_axis)) {
        if (mark < -1e-6 || mark > 1.0 + 1e-6)
            continue;
        SLabel label{Objects::GetValueText(m_converter, m_axis.PositionToValue(mark)), 0, 0, {}};
        label.size = surface.GetTextSize(label.text.GetString());
        const int extent = m_vertical ? label.size.height : label.size.width;
        const double along = m_vertical ? 1.0 - mark : mark;
        label.begin = static_cast<int>(std::lround(m_margin + range * along - extent * 0.5));
        if (!m_centered)
            label.begin = std::max(std::min(label.begin, length - extent), 0);
        label.end = label.begin + extent;
        labels.push_back(std::move(label));
    }
    // Every second, third ... label, so that those left stay evenly spaced.
    const int gap = m_vertical ? 0 : kLabelGap;
    std::size_t step = 1;
    const auto touch = [&](const SLabel& first, const SLabel& second) {
        return std::max(first.begin, second.begin) < std::min(first.end, second.end) + gap;
    };
    const auto collides = [&] {
        for (std::size_t i = step; i < labels.size(); i += step)
            if (touch(labels[i - step], labels[i]))
                return true;
        return false;
    };
    while (step < labels.size() && collides())
        ++step;

    for (std::size_t i = 0; i < labels.size(); i += step) {
        const SLabel& label = labels[i];
        const Core::C2DPoint place = m_vertical ? Core::C2DPoint((GetSize().width - label.size.width) / 2, label.begin)
                                                : Core::C2DPoint(label.begin, (GetSize().height - label.size.height) / 2);
        surface.DrawText(label.text.GetString(), place);
    }
    surface.RestoreState();
}

}
