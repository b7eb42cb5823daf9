#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "graphics/IFont.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/layout/LayoutOptions.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "gui/lightwidgets/TextLightWidget.h"

namespace Nexel::Audio::Plugin {

/// Labels and native controls on the system's background: what the editor's own windows show. They are put into layout cells that are
/// needed only once, to place them.
class CControlSheet : public GUI::CLightWidgetAdapter {
public:
    CControlSheet();
    ~CControlSheet() override;

    /// A new control, which exists on the screen when the sheet does.
    template <class Control, class... Arguments>
    Control& AddControl(Arguments&&... arguments) {
        auto control = std::make_unique<Control>(std::forward<Arguments>(arguments)...);
        Control& result = *control;
        m_controls.push_back(std::move(control));
        result.Create(static_cast<GUI::IWidget&>(*this));
        return result;
    }

    /// A new light widget.
    template <class Widget, class... Arguments>
    Widget& AddLightWidget(Arguments&&... arguments) {
        auto* widget = new Widget(std::forward<Arguments>(arguments)...);
        GetRootLightWidget()->AddChild(widget, true);
        return *widget;
    }

    /// A new label, already in its cell.
    void AddLabel(const char* text, const Graphics::IFont& font, Layout::IGroupLayoutCell& cell,
                  const Layout::CLayoutOptions& options = {});

    /// Puts everything in its place, with the first cell at the top left corner, and makes the sheet as large as it needs to be.
    void LayOut(Layout::ILayoutCell& root);

    /// Deletes all that is on the sheet. What it shows must live until then.
    void Clear();

private:
    std::vector<std::unique_ptr<GUI::IWidget>> m_controls;
};

/// Keeps the size that the widget has now.
void AddToCell(Layout::IGroupLayoutCell& cell, GUI::IWidget& widget, const Layout::CLayoutOptions& options = {});
void AddToCell(Layout::IGroupLayoutCell& cell, GUI::ILightWidget& widget, const Layout::CLayoutOptions& options = {});

/// A new row or column (CGroupLayoutCell::ELayoutType) in a cell.
Layout::CGroupLayoutCell& AddGroup(Layout::IGroupLayoutCell& cell, int layoutType, int spacing,
                                   const Layout::CLayoutOptions& options = {});

Layout::CLayoutOptions AlignedTo(Layout::EHAlign hAlign, Layout::EVAlign vAlign = Layout::EVAlign::Center);

/// The font of the editor's own windows.
std::unique_ptr<Graphics::IFont> CreateDialogFont(bool bold);

}
