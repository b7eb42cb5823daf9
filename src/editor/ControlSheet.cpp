#include "editor/ControlSheet.h"

#include "graphics/ColorDrawer.h"
#include "graphics/FontManager.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "gui/osx/NativeCursor.h"

namespace Nexel::Audio::Plugin {

using Layout::CGroupLayoutCell;

namespace {

GUI::ILightWidget* CreateBackground() {
    const Graphics::CRGBColor color = GUI::OSX::GetSystemColor(GUI::OSX::ESystemColor::WindowBackground);
    return new GUI::LightWidgets::CGraphicsLightWidget(new Graphics::CColorDrawer(color, false), true);
}

}

CControlSheet::CControlSheet() : CLightWidgetAdapter(CreateBackground(), true) {}

CControlSheet::~CControlSheet() {
    Clear();
}

void CControlSheet::AddLabel(const char* text, const Graphics::IFont& font, Layout::IGroupLayoutCell& cell,
                             const Layout::CLayoutOptions& options) {
    auto& label = AddLightWidget<GUI::LightWidgets::CTextLightWidget>(true);
    label.GetGraphics().SetFont(font);
    label.GetText().SetValue(text);
    AddToCell(cell, label, options);
}

void CControlSheet::LayOut(Layout::ILayoutCell& root) {
    root.Place({});
    SetSize(root.GetSize());
}

void CControlSheet::Clear() {
    ReleaseLightWidgets();
    m_controls.clear();
}

void AddToCell(Layout::IGroupLayoutCell& cell, GUI::IWidget& widget, const Layout::CLayoutOptions& options) {
    cell.AddCell(new GUI::CWidgetLayoutCell(widget, 0, 0, 0, CGroupLayoutCell::Vertical), options, true);
}

void AddToCell(Layout::IGroupLayoutCell& cell, GUI::ILightWidget& widget, const Layout::CLayoutOptions& options) {
    cell.AddCell(new GUI::CLightWidgetLayoutCell(widget, 0, 0, 0, CGroupLayoutCell::Vertical), options, true);
}

CGroupLayoutCell& AddGroup(Layout::IGroupLayoutCell& cell, int layoutType, int spacing, const Layout::CLayoutOptions& options) {
    auto* group = new CGroupLayoutCell(0, 0, 0, 0, spacing, layoutType);
    cell.AddCell(group, options, true);
    return *group;
}

Layout::CLayoutOptions AlignedTo(Layout::EHAlign hAlign, Layout::EVAlign vAlign) {
    Layout::CLayoutOptions options;
    options.SetHAlign(hAlign);
    options.SetVAlign(vAlign);
    return options;
}

std::unique_ptr<Graphics::IFont> CreateDialogFont(bool bold) {
    std::unique_ptr<Graphics::IFont> font(Graphics::GetDefaultSharedFont().Clone());
    font->SetHeight(14);
    if (bold)
        font->SetWeight(700);
    return font;
}

}
