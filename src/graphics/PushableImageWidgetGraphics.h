#pragma once

#include "core/ArgEventProvider.h"
#include "core/Command.h"
#include "graphics/MultiImageDrawer.h"
#include "graphics/PushableWidgetState.h"

namespace Nexel::DataModel::GUIWidgets {

/// The slot for a state in a catalog with one picture for each; that of the normal state when there is none for it.
int GetStateIndex(const Graphics::CImageCatalog& catalog, PushableWidget::EStateValue state);

/// A button with one picture for each state, which it follows by itself. The state must outlive it.
class CPushableImageWidgetGraphics : public Graphics::C2DGraphicsBase {
public:
    explicit CPushableImageWidgetGraphics(const CPushableWidgetState& state);
    ~CPushableImageWidgetGraphics() override;

    // Neither asks for a redraw. `mask`, which may be none, tells where the button can be hit.
    void SetImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask);
    void SetAlphaImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image, const Graphics::ISharedBitmap* mask,
                       std::uint8_t alpha);
    void FitSizeToImages();

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override { m_drawer.Draw(surface, region); }
    bool HitTest(const Core::C2DPoint& point) const override { return m_drawer.HitTest(point); }
    bool IsTransparent() const override { return m_drawer.IsTransparent(); }

private:
    void OnStateChanged();
    void OnRedraw(const Core::C2DRectangle& area);

    const CPushableWidgetState& m_state;
    Graphics::CMultiImageDrawer m_drawer;
    Core::TCommand<CPushableImageWidgetGraphics> m_onStateChanged{this, &CPushableImageWidgetGraphics::OnStateChanged};
    Core::TArgCommand<CPushableImageWidgetGraphics, const Core::C2DRectangle&> m_onRedraw{this,
                                                                                          &CPushableImageWidgetGraphics::OnRedraw};
};

}
