#pragma once

#include <memory>

#include "core/Command.h"
#include "core/IValue.h"
#include "graphics/IFont.h"
#include "graphics/RGBColor.h"
#include "gui/IWidget.h"
#include "platform/foundation/Object.h"

namespace Nexel::GUI::Widgets {

/// A text that appears when the pointer rests on a widget or light widget. `Create` says on which one; it must outlive the tip, or be
/// replaced by another `Create`. The text is read whenever the tip appears.
class CTooltipBase : public virtual IChildCreate {
public:
    /// The text must outlive the tip. A balloon looks like any other tip here.
    CTooltipBase(const Core::TIConstValue<const char*>& text, bool balloon);
    ~CTooltipBase() override;
    CTooltipBase(const CTooltipBase&) = delete;
    CTooltipBase& operator=(const CTooltipBase&) = delete;

    bool Create(ILightWidget& parent) override;
    bool Create(IWidget& parent) override;
    bool Create(IWindow& parent) override;
    void RemoveToolTip();

    // The system decides how tips look and when they come: these are only accepted.

    void SetFont(const Graphics::IFont& font) { m_font.reset(font.Clone()); }
    Graphics::IFont& GetFont() const { return *m_font; }
    void SetBackgroundColor(const Graphics::CRGBColor&) {}
    void SetTextColor(const Graphics::CRGBColor&) {}
    void SetDelay(int /*milliseconds*/) {}
    void SetShowTime(int /*milliseconds*/) {}
    void SetShowOnClick(bool) {}

private:
    static Foundation::Ref<> CreateOwner(CTooltipBase* tip);

    void Detach();
    void Follow(const IWidgetBase& widget, bool follow);
    /// Puts the tip where the widget is now; false when that is nowhere.
    bool Install();
    void Refresh() { Install(); }
    /// None when there is no tip at this point of the native view.
    NativeObject* GetTextAt(const Core::C2DPoint& point) const;

    const Core::TIConstValue<const char*>& m_text;
    std::unique_ptr<Graphics::IFont> m_font;
    IWidget* m_widget = nullptr;
    ILightWidget* m_lightWidget = nullptr;
    Core::TCommand<CTooltipBase> m_onPlaceChanged{this, &CTooltipBase::Refresh};
    Foundation::Ref<> m_owner;
    /// The view that has the tip now, and its name for it.
    Foundation::Ref<> m_view;
    int m_tag = -1;
};

}
