#pragma once

#include <memory>
#include <vector>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "datamodel/ParamViewerConfig.h"
#include "graphics/2DGraphicsBase.h"

namespace Nexel::DataModel::GUIWidgets {

/// What drawings over axes share: the way from positions to pixels, and how far a zoomed picture reaches beyond its area. It can't be
/// hit outside its area, and what lies behind it shows through.
class CAxesGraphics : public Graphics::C2DGraphicsBase {
public:
    /// (zoom - 1) times the width or height: what a scroll bar needs.
    int GetXExtraPixels() const { return GetExtraPixels(GetHorizontalAxis(), GetSize().width); }
    int GetYExtraPixels() const { return GetExtraPixels(GetVerticalAxis(), GetSize().height); }
    /// Raised when one of these two may have changed.
    Core::IEventProvider& GetGeometryChangeEvent() const { return m_geometryEvent; }

    void SetSize(const Core::C2DSize& size) override;
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return true; }

protected:
    // The axes that lie that way at the moment; none for one that isn't zoomed.

    virtual const Controls::IParamViewerConfig* GetHorizontalAxis() const = 0;
    virtual const Controls::IParamViewerConfig* GetVerticalAxis() const = 0;
    static const Controls::IParamViewerConfig* GetIf(bool lies, const Controls::CParamViewerConfig& axis) {
        if (!lies)
            return nullptr;
        return &axis;
    }

    /// Redraws at each event, and looks whether the geometry is still the same. The event must outlive the drawing.
    void RedrawAt(Core::IEventProvider& event);
    virtual void OnAxesChanged();

    float ToX(double position) const;
    /// From the bottom up.
    float ToY(double position) const;

    /// The positions of an axis that get a line or a label, within the window and one beyond each end. A continuous axis has ten
    /// steps.
    static std::vector<double> GetMarks(const Controls::IParamViewerConfig& axis);

private:
    static int GetExtraPixels(const Controls::IParamViewerConfig* axis, int length);
    void NotifyGeometry();

    mutable Core::CEventProvider m_geometryEvent;
    Core::C2DSize m_lastExtraPixels;
    Core::TCommand<CAxesGraphics> m_onChange{this, &CAxesGraphics::OnAxesChanged};
    std::vector<std::unique_ptr<CoreUtilities::CCallbackHelper>> m_listeners;
};

}
