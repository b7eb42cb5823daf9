#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/ITimerProvider.h"
#include "datamodel/FunctionViewer.h"
#include "graphics/HSVGradient.h"
#include "SkinEngine/widgets/AxesGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// Shows positions from 0 to 1 as colours between two.
class CColorGraphics : public CAxesGraphics {
public:
    void SetLowColor(const Graphics::CRGBColor& color);
    void SetHighColor(const Graphics::CRGBColor& color);
    void SetVertical(bool vertical);
    bool IsTransparent() const override { return false; }

protected:
    CColorGraphics();

    /// Asks for a redraw of everything. For all that changes the picture.
    void Refresh();
    /// Draws what a grid of samples says, smoothed when asked to. `get` answers the position at a column and a row, the lowest first.
    void DrawSamples(Graphics::IDrawSurface& surface, const Core::C2DSize& count, const std::function<double(int, int)>& get,
                     bool smooth);

    bool m_vertical = false;

private:
    Graphics::CHSVGradient m_gradient;
    /// The colours of the positions from 0 to 1.
    std::vector<Graphics::CRGBColor> m_colors;
};

/// The colours of an axis, as a legend.
class CColorScaleGraphics : public CColorGraphics {
public:
    explicit CColorScaleGraphics(const Controls::CParamViewerConfig& axis);

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override { return GetIf(!m_vertical, m_axis); }
    const Controls::IParamViewerConfig* GetVerticalAxis() const override { return GetIf(m_vertical, m_axis); }

    const Controls::CParamViewerConfig& m_axis;
};

/// What both colour maps have.
class CColorMapGraphics : public CColorGraphics {
public:
    /// True at first.
    void SetAntiAlias(bool antiAlias) { Change(m_antiAlias, antiAlias); }
    /// How many samples are worked out for each pixel, in each direction; 1 at first.
    void SetSampleRate(double rate);

protected:
    int GetSamplesCount(int pixels) const;

    bool m_antiAlias = true;

private:
    double m_sampleRate = 1.0;
};

/// A surface from above: x to the right, y up, or the other way round when it is vertical.
class CGUISurfaceColorMapDrawer : public CColorMapGraphics {
public:
    explicit CGUISurfaceColorMapDrawer(const Controls::CSurfaceViewer& viewer);

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override;
    const Controls::IParamViewerConfig* GetVerticalAxis() const override;

    const Controls::CSurfaceViewer& m_viewer;
};

/// What a curve was like in the last seconds. The newest is at the right, and the curve's x axis runs up; vertical, the newest is at
/// the top, and the x axis runs to the right.
class CGUICurveOverTimeColorMapDrawer : public CColorMapGraphics {
public:
    explicit CGUICurveOverTimeColorMapDrawer(const Controls::CCurveViewer& viewer);

    /// The time that the area shows; 5000 at first.
    void SetDuration(int milliseconds);
    /// Paused, the picture stands still, and nothing is remembered.
    void SetPaused(bool paused);
    bool IsPaused() const { return m_paused; }
    Core::IEventProvider& GetPausedChangeEvent() const { return m_pausedEvent; }

    /// Remembers the curve as it is now. To be called every `kPeriod` milliseconds.
    void Tick();
    static constexpr int kPeriod = 50;

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override { return GetIf(m_vertical, m_viewer.GetXConfig()); }
    const Controls::IParamViewerConfig* GetVerticalAxis() const override { return GetIf(!m_vertical, m_viewer.GetXConfig()); }

    const Controls::CCurveViewer& m_viewer;
    /// A ring with one curve for each tick, as positions; `m_next` is the oldest.
    std::vector<std::vector<float>> m_history;
    std::size_t m_next = 0;
    int m_ticksPerCurve = 1;
    /// Since the last curve.
    int m_ticks = 0;
    bool m_paused = false;
    mutable Core::CEventProvider m_pausedEvent;
};

using CGUIColorScaleViewer = TDrawnWidget<TViewerWidget<Controls::CParamViewerConfig>, CColorScaleGraphics>;
using CGUISurfaceColorMap = TDrawnWidget<TViewerWidget<Controls::CSurfaceViewer>, CGUISurfaceColorMapDrawer>;

class CGUICurveOverTimeColorMap : public TDrawnWidget<TViewerWidget<Controls::CCurveViewer>, CGUICurveOverTimeColorMapDrawer> {
public:
    /// The timer provider must outlive it.
    CGUICurveOverTimeColorMap(System::ITimerProvider& timerProvider, IConstCaptureCurve& curve);
    ~CGUICurveOverTimeColorMap() override;

private:
    System::ITimerProvider& m_timerProvider;
    Core::TCommand<CGUICurveOverTimeColorMapDrawer> m_onTick{&GetGraphics(), &CGUICurveOverTimeColorMapDrawer::Tick};
};

}
