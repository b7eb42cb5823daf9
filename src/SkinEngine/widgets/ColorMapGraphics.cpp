#include "SkinEngine/widgets/ColorMapGraphics.h"

#include <algorithm>
#include <cmath>

#include "graphics/Bitmap.h"
#include "graphics/DIBIterators.h"
#include "graphics/IDrawSurface.h"
#include "math/IFunction.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

constexpr int kColors = 256;
constexpr int kMostSamples = 4096;

/// Which two samples a pixel lies between, and how near it is to the second.
struct SBlend {
    int first;
    int second;
    double share;
};

double Blend(double first, double second, double share) {
    return first + (second - first) * share;
}

/// For `count` of the pixels, from `begin` on.
std::vector<SBlend> GetBlends(int begin, int count, int pixels, int samples, bool smooth) {
    std::vector<SBlend> blends(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) {
        const double place = pixels > 1 ? double(begin + i) / (pixels - 1) * (samples - 1) : 0.0;
        const int first = static_cast<int>(smooth ? place : place + 0.5);
        blends[static_cast<std::size_t>(i)] = {first, std::min(first + 1, samples - 1), smooth ? place - first : 0.0};
    }
    return blends;
}

}

CColorGraphics::CColorGraphics() {
    Refresh();
}

void CColorGraphics::SetLowColor(const Graphics::CRGBColor& color) {
    m_gradient.SetStartColor(color);
    Refresh();
}

void CColorGraphics::SetHighColor(const Graphics::CRGBColor& color) {
    m_gradient.SetEndColor(color);
    Refresh();
}

void CColorGraphics::SetVertical(bool vertical) {
    Change(m_vertical, vertical);
}

void CColorGraphics::Refresh() {
    m_colors.resize(kColors);
    for (int i = 0; i < kColors; ++i)
        m_gradient.GetColor(double(i) / (kColors - 1), m_colors[static_cast<std::size_t>(i)]);
    NotifyRedraw();
}

void CColorGraphics::DrawSamples(Graphics::IDrawSurface& surface, const Core::C2DSize& count,
                                 const std::function<double(int, int)>& get, bool smooth) {
    const Core::C2DSize whole = GetSize();
    const Core::C2DRectangle seen = surface.GetClipRectangle().Intersection({{}, whole});
    const Core::C2DSize size = seen.size;
    if (size.width <= 0 || size.height <= 0 || count.width <= 0 || count.height <= 0)
        return;
    // Not kept: a skin may have any number of these, of any size.
    Graphics::CDIBBitmap bitmap(size, 32);
    auto* const bits = static_cast<std::uint8_t*>(bitmap.GetBits());
    if (!bits)
        return;

    std::vector<double> samples(static_cast<std::size_t>(count.width) * static_cast<std::size_t>(count.height));
    for (int row = 0; row < count.height; ++row)
        for (int column = 0; column < count.width; ++column) {
            const double position = get(column, row);
            samples[static_cast<std::size_t>(row) * static_cast<std::size_t>(count.width) + static_cast<std::size_t>(column)] =
                position > 0.0 ? std::min(position, 1.0) : 0.0; // NaN, too
        }

    const std::vector<SBlend> columns = GetBlends(seen.position.x, size.width, whole.width, count.width, smooth);
    const std::vector<SBlend> rows = GetBlends(whole.height - seen.GetBottom(), size.height, whole.height, count.height, smooth);
    for (int y = 0; y < size.height; ++y) {
        // Rows count from the bottom up, pixels from the top down.
        const SBlend& row = rows[static_cast<std::size_t>(size.height - 1 - y)];
        const double* const lower = &samples[static_cast<std::size_t>(row.first) * static_cast<std::size_t>(count.width)];
        const double* const upper = &samples[static_cast<std::size_t>(row.second) * static_cast<std::size_t>(count.width)];
        std::uint8_t* const line = bits + static_cast<std::size_t>(y) * 4 * static_cast<std::size_t>(size.width);
        for (int x = 0; x < size.width; ++x) {
            const SBlend& column = columns[static_cast<std::size_t>(x)];
            const double below = Blend(lower[column.first], lower[column.second], column.share);
            const double above = Blend(upper[column.first], upper[column.second], column.share);
            const double position = Blend(below, above, row.share);
            Graphics::CDIB32BGRIterator::Write(line, x, m_colors[static_cast<std::size_t>(position * (kColors - 1) + 0.5)]);
        }
    }
    surface.DrawBitmap(bitmap, {}, seen.position, size);
}

CColorScaleGraphics::CColorScaleGraphics(const Controls::CParamViewerConfig& axis) : m_axis(axis) {
    RedrawAt(axis.GetChangeEvent());
}

void CColorScaleGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const int length = std::min(m_vertical ? GetSize().height : GetSize().width, kMostSamples);
    DrawSamples(
        surface, m_vertical ? Core::C2DSize(1, length) : Core::C2DSize(length, 1),
        [&](int column, int row) {
            const double position = length > 1 ? double(std::max(column, row)) / (length - 1) : 0.0;
            // As a value of this axis is shown: in steps, if it has some.
            return m_axis.ValueToPosition(m_axis.PositionToValue(position), true);
        },
        false);
}

void CColorMapGraphics::SetSampleRate(double rate) {
    if (rate > 0.0)
        Change(m_sampleRate, rate);
}

int CColorMapGraphics::GetSamplesCount(int pixels) const {
    return static_cast<int>(std::clamp(pixels * m_sampleRate + 0.5, 2.0, double(kMostSamples)));
}

CGUISurfaceColorMapDrawer::CGUISurfaceColorMapDrawer(const Controls::CSurfaceViewer& viewer) : m_viewer(viewer) {
    RedrawAt(viewer.GetUpdateEvent());
}

const Controls::IParamViewerConfig* CGUISurfaceColorMapDrawer::GetHorizontalAxis() const {
    return m_vertical ? &m_viewer.GetYConfig() : &m_viewer.GetXConfig();
}

const Controls::IParamViewerConfig* CGUISurfaceColorMapDrawer::GetVerticalAxis() const {
    return m_vertical ? &m_viewer.GetXConfig() : &m_viewer.GetYConfig();
}

void CGUISurfaceColorMapDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const Core::C2DSize count(GetSamplesCount(GetSize().width), GetSamplesCount(GetSize().height));
    const auto getValues = [](const Controls::IParamViewerConfig& axis, int samples) {
        std::vector<double> values(static_cast<std::size_t>(samples));
        for (int i = 0; i < samples; ++i)
            values[static_cast<std::size_t>(i)] = axis.PositionToValue(double(i) / (samples - 1));
        return values;
    };
    const std::vector<double> right = getValues(*GetHorizontalAxis(), count.width);
    const std::vector<double> up = getValues(*GetVerticalAxis(), count.height);
    const Math::IBinaryFunction& function = m_viewer.GetSurface().GetValue();
    const Controls::CParamViewerConfig& z = m_viewer.GetZConfig();
    DrawSamples(
        surface, count,
        [&](int column, int row) {
            const double x = right[static_cast<std::size_t>(column)];
            const double y = up[static_cast<std::size_t>(row)];
            return z.ValueToPosition(m_vertical ? function.GetValue(y, x) : function.GetValue(x, y), true);
        },
        m_antiAlias);
}

CGUICurveOverTimeColorMapDrawer::CGUICurveOverTimeColorMapDrawer(const Controls::CCurveViewer& viewer) : m_viewer(viewer) {
    SetDuration(5000);
    RedrawAt(viewer.GetConfigChangeEvent());
}

void CGUICurveOverTimeColorMapDrawer::SetDuration(int milliseconds) {
    // Of a long time not every tick is kept: there would be more of them than pixels.
    const int ticks = std::max(milliseconds / kPeriod, 1);
    m_ticksPerCurve = (ticks + kMostSamples - 1) / kMostSamples;
    m_history.assign(static_cast<std::size_t>(ticks / m_ticksPerCurve), {});
    m_ticks = 0;
    m_next = 0;
    NotifyRedraw();
}

void CGUICurveOverTimeColorMapDrawer::SetPaused(bool paused) {
    if (paused == m_paused)
        return;
    m_paused = paused;
    m_pausedEvent.Notify();
}

void CGUICurveOverTimeColorMapDrawer::Tick() {
    if (m_paused || GetSize().width <= 0 || GetSize().height <= 0 || ++m_ticks < m_ticksPerCurve)
        return;
    m_ticks = 0;
    const int count = GetSamplesCount(m_vertical ? GetSize().width : GetSize().height);
    std::vector<float>& curve = m_history[m_next];
    curve.resize(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        curve[static_cast<std::size_t>(i)] = static_cast<float>(m_viewer.GetValuePosition(double(i) / (count - 1), true));
    m_next = (m_next + 1) % m_history.size();
    NotifyRedraw();
}

void CGUICurveOverTimeColorMapDrawer::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    const int times = static_cast<int>(m_history.size());
    const int samples = GetSamplesCount(m_vertical ? GetSize().width : GetSize().height);
    DrawSamples(
        surface, m_vertical ? Core::C2DSize(samples, times) : Core::C2DSize(times, samples),
        [&](int column, int row) {
            const int time = m_vertical ? row : column;
            const int sample = m_vertical ? column : row;
            const std::vector<float>& curve = m_history[(m_next + static_cast<std::size_t>(time)) % m_history.size()];
            if (curve.empty())
                return 0.0;
            // Curves from before a change of the size have another number of samples.
            const std::size_t index = static_cast<std::size_t>(sample) * (curve.size() - 1) / static_cast<std::size_t>(samples - 1);
            return double(curve[index]);
        },
        m_antiAlias);
}

CGUICurveOverTimeColorMap::CGUICurveOverTimeColorMap(System::ITimerProvider& timerProvider, IConstCaptureCurve& curve)
    : TDrawnWidget(curve), m_timerProvider(timerProvider) {
    m_timerProvider.StartTimer(CGUICurveOverTimeColorMapDrawer::kPeriod, &m_onTick);
}

CGUICurveOverTimeColorMap::~CGUICurveOverTimeColorMap() {
    m_timerProvider.StopTimer(&m_onTick, false);
}

}
