// The elements that arrange others, and those that only take room.

#include "graphics/2DEmptyGraphics.h"
#include "graphics/FontManager.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/widgets/ImageGroupBox.h"

namespace Nexel::AppEngine {
namespace {

using Core::C2DSize;
using Layout::CGroupLayoutCell;
using Layout::CTableLayoutCell;
using CHandler = CSkinUIElementsHandler;

bool LoadFont(CHandler& handler, const CAttributes& attributes) {
    const auto path = handler.GetParser().GetFileAttribute(attributes, {"file"});
    if (!path)
        return handler.GetModelFactory().ReportError({"Cannot load font. \"file\" attribute missing."});
    Graphics::UnloadFontFile(path->GetString());
    const bool loaded = Graphics::LoadFontFile(path->GetString());
    handler.GetSkinUI().AddFont(path->GetString());
    return loaded || handler.GetModelFactory().ReportError({"Could not load font ", path->GetString()});
}

bool BeginGroupCell(CHandler& handler, const CAttributes& attributes, int layoutType) {
    handler.PushStyles(attributes);
    const SMargins margins = GetMarginAttributes(attributes);
    auto cell = std::make_unique<CGroupLayoutCell>(GetSizeAttributes(attributes, 0), margins.h, margins.v,
                                                   GetPixelsAttribute(attributes, "spacing", 0), layoutType);
    ApplyCellSize(*cell, attributes);
    const bool ok = ApplyGroupCellAttributes(handler, *cell, attributes);
    return handler.AttachCell(std::move(cell), attributes) && ok;
}

template <CGroupLayoutCell::ELayoutType Type>
bool BeginGroup(CHandler& handler, const CAttributes& attributes) {
    return BeginGroupCell(handler, attributes, Type);
}

bool BeginCell(CHandler& handler, const CAttributes& attributes) {
    return BeginGroupCell(handler, attributes, GetKeywordAttribute(attributes, "layout_type", "row;column;layer_stack", 1));
}

void EndGroup(CHandler& handler) {
    handler.PopCellAndStyles();
}

bool BeginTable(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    const SMargins margins = GetMarginAttributes(attributes);
    const int spacing = GetPixelsAttribute(attributes, "spacing", 0);
    const auto getSpacing = [&](const char* name) {
        const int own = GetPixelsAttribute(attributes, name, -1);
        return own == -1 ? spacing : own;
    };
    auto table = std::make_unique<CTableLayoutCell>(C2DSize(), margins.h, margins.v, getSpacing("h_spacing"), getSpacing("v_spacing"));
    handler.PushTable(*table);
    ApplyCellSize(*table, attributes);
    const bool ok = ApplyLayoutCellAttributes(handler, *table, attributes);
    return handler.AttachCell(std::move(table), attributes) && ok;
}

void EndTable(CHandler& handler) {
    handler.PopTable();
    handler.PopCellAndStyles();
}

bool BeginTableRow(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    CTableLayoutCell* table = handler.GetTable();
    if (!table)
        return handler.GetModelFactory().ReportError({"Cannot TABLE_ROW element outside a TABLE element."});

    CTableLayoutCell::SRowSettings row;
    if (IsShare(attributes, "height"))
        row.relativeHeight = GetShareAttribute(attributes, "height");
    else
        row.fixedHeight = GetPixelsAttribute(attributes, "height", -1);
    row.flex = static_cast<float>(GetRealAttribute(attributes, "flex", 0.0, 0.0));
    table->AddRow(row);
    // A table around the content of a collection outlives it.
    if (table == handler.GetState().table)
        handler.GetSkinUI().AddTableRow(table->GetRowInsertAfter());
    return true;
}

void EndTableRow(CHandler& handler) {
    handler.PopStyles();
}

bool BeginImageGroupBox(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto box = std::make_unique<DataModel::GUIWidgets::CGUIImageGroupBox>();
    auto& graphics = box->GetGraphics();
    int index = 0;
    for (const char* place :
         {"_top_left", "_top", "_top_right", "_left", "_center", "_right", "_bottom_left", "_bottom", "_bottom_right"}) {
        ReadImageAttribute(handler, attributes, {"image", place})
            .Use([&](auto&&... image) { graphics.SetImage(index, image...); },
                 [&](auto&&... image) { graphics.SetAlphaImage(index, image...); });
        ++index;
    }
    if (IsOn(attributes, "stretch"))
        graphics.SetDrawMode(Graphics::EDrawMode::Stretch);
    const auto size = FollowContent(GetSizeAttributes(attributes));
    graphics.SetSize(size.size);
    return handler.AttachWidget(std::move(box), attributes, false, size);
}

bool BeginWidget(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto* graphics = new Graphics::C2DEmptyGraphics(IsOn(attributes, "mouse_sensitive"));
    auto widget = std::make_unique<GUI::LightWidgets::CGraphicsLightWidget>(graphics, true);
    const auto size = FollowContent(GetSizeAttributes(attributes));
    graphics->SetSize(size.size);
    return handler.AttachWidget(std::move(widget), attributes, false, size);
}

constexpr SSkinElement kElements[] = {
    {"LOAD_FONT", nullptr, LoadFont, nullptr},
    {"COLUMN", nullptr, BeginGroup<CGroupLayoutCell::Vertical>, EndGroup},
    {"ROW", nullptr, BeginGroup<CGroupLayoutCell::Horizontal>, EndGroup},
    {"CELL", nullptr, BeginCell, EndGroup},
    {"LAYER_STACK", nullptr, BeginGroup<CGroupLayoutCell::Stack>, EndGroup},
    {"TABLE", nullptr, BeginTable, EndTable},
    {"TABLE_ROW", nullptr, BeginTableRow, EndTableRow},
    {"IMAGE_GROUP_BOX", nullptr, BeginImageGroupBox, EndWidgetElement},
    {"WIDGET", nullptr, BeginWidget, EndWidgetElement},
};

}

constinit const std::span<const SSkinElement> kLayoutElements(kElements);

}
