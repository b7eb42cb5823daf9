#include "graphics/PushableImageWidgetGraphics.h"

namespace Nexel::DataModel::GUIWidgets {

int GetStateIndex(const Graphics::CImageCatalog& catalog, PushableWidget::EStateValue state) {
    return catalog.GetImageSize(state) == Core::C2DSize() ? PushableWidget::Normal : state;
}

CPushableImageWidgetGraphics::CPushableImageWidgetGraphics(const CPushableWidgetState& state) : m_state(state) {
    m_drawer.GetCatalog().SetCount(PushableWidget::Pushed + 1);
    m_state.GetValueChangedEvent().AddListener(m_onStateChanged);
    m_drawer.GetRedrawEvent().AddListener(m_onRedraw);
    OnStateChanged();
}

CPushableImageWidgetGraphics::~CPushableImageWidgetGraphics() {
    m_state.GetValueChangedEvent().RemoveListener(&m_onStateChanged);
    m_drawer.GetRedrawEvent().RemoveListener(&m_onRedraw);
}

void CPushableImageWidgetGraphics::SetImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                                            const Graphics::ISharedBitmap* mask) {
    m_drawer.GetCatalog().SetImage(state, image, mask);
}

void CPushableImageWidgetGraphics::SetAlphaImage(PushableWidget::EStateValue state, const Graphics::ISharedImage& image,
                                                 const Graphics::ISharedBitmap* mask, std::uint8_t alpha) {
    m_drawer.GetCatalog().SetAlphaImage(state, image, mask, alpha);
}

void CPushableImageWidgetGraphics::FitSizeToImages() {
    OnStateChanged();
    m_drawer.FitSizeToImages();
    SetSize(m_drawer.GetSize());
}

void CPushableImageWidgetGraphics::OnStateChanged() {
    m_drawer.SetImageIndex(GetStateIndex(m_drawer.GetCatalog(), m_state.GetValue()));
}

void CPushableImageWidgetGraphics::OnRedraw(const Core::C2DRectangle& area) {
    NotifyRedraw(area);
}

}
