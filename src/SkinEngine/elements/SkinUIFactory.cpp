#include "SkinEngine/elements/SkinUIFactory.h"

#include "core/IMessageLog.h"
#include "graphics/2DEmptyGraphics.h"
#include "graphics/ColorDrawer.h"
#include "graphics/ImageGraphics.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/ISkinWindow.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {

namespace {

/// The cell around everything. The window is as large as it, and so is the widget, if any, that holds the light ones.
class CWindowCell : public Layout::CGroupLayoutCell {
public:
    CWindowCell(ISkinWindow& window, GUI::IWidget* surface, const SMargins& margins, int spacing, int layoutType)
        : CGroupLayoutCell(0, 0, margins.h, margins.v, spacing, layoutType), m_window(window), m_surface(surface) {}

    void Layout(const Core::C2DPoint& position, const Core::C2DPoint& localPosition) override {
        // What is in it adds up to any size, of which no screen shows more than this.
        constexpr int kLargest = 8192;
        const Core::C2DSize size(std::clamp(GetSize().width, 0, kLargest), std::clamp(GetSize().height, 0, kLargest));
        m_window.SetSize(size);
        if (m_surface)
            m_surface->SetSize(size);
        CGroupLayoutCell::Layout(position, localPosition);
    }

private:
    ISkinWindow& m_window;
    GUI::IWidget* m_surface;
};

std::unique_ptr<Graphics::I2DGraphics> ReadBackground(CSkinUIElementsHandler& handler, const CAttributes& attributes) {
    const SSkinImage image = ReadImageAttribute(handler, attributes, {"background_image"});
    if (image.image) {
        auto picture = std::make_unique<Graphics::CImageGraphics>();
        image.Use([&](auto&&... arguments) { picture->SetImage(arguments...); },
                  [&](auto&&... arguments) { picture->SetAlphaImage(arguments...); });
        picture->SetDrawMode(GetDrawModeAttribute(attributes));
        return picture;
    }
    if (HasText(attributes, "background_color"))
        return std::make_unique<Graphics::CColorDrawer>(
            Containers::GetColorAttribute(attributes, "background_color", Graphics::CRGBColor()), true);
    return nullptr;
}

}

CSkinUIFactory::CSkinUIFactory(Core::IMessageLog& log, CSkinParser& parser, ISkinWindow& window,
                               Graphics::CGraphicResourcesManager& resources)
    : m_log(log), m_parser(parser), m_window(window), m_handler(log, parser, window.GetSkinUI(), resources) {}

CSkinUIFactory::~CSkinUIFactory() = default;

bool CSkinUIFactory::ParseSkinFile(const char* path) {
    return RunPasses([=, this] { return m_parser.ParseFile(path); });
}

bool CSkinUIFactory::PreParseModel(const char* path) {
    return RunPrePass([=, this] { return m_parser.ParseFile(path); });
}

bool CSkinUIFactory::ParseSkinText(const char* text) {
    return RunPasses([=, this] { return m_parser.ParseString(text); });
}

bool CSkinUIFactory::PreParseModelText(const char* text) {
    return RunPrePass([=, this] { return m_parser.ParseString(text); });
}

template <class Parse>
bool CSkinUIFactory::RunPrePass(Parse parse) {
    ResetStyle();
    m_log.Log(Core::IMessageLog::Info, "Pre-Parsing the model...", 0);
    m_parser.ResetElementHandlers();
    m_parser.SetRootElement("SKIN");
    m_parser.AddElementHandler("SKIN", this, &CSkinUIFactory::PrePassSkin);
    m_handler.RegisterPrePassHandlers();
    GetModelFactory().DefineParserVariables();
    m_preParsed = parse();
    return m_preParsed || GetModelFactory().ReportError({"Fatal error: skin parsing failed"});
}

template <class Parse>
bool CSkinUIFactory::RunPasses(Parse parse) {
    if (!m_preParsed && !RunPrePass(parse))
        return false;
    m_preParsed = false;
    m_log.Log(Core::IMessageLog::Info, "Parsing the skin...", 0);
    m_parser.ResetElementHandlers();
    m_parser.SetRootElement("SKIN");
    m_parser.AddElementHandler("SKIN", this, &CSkinUIFactory::BeginSkin, &CSkinUIFactory::EndSkin);
    m_handler.RegisterElementHandlers();
    GetModelFactory().DefineParserVariables();
    return parse() || GetModelFactory().ReportError({"Fatal error: skin parsing failed"});
}

void CSkinUIFactory::ResetStyle() {
    m_handler.Reset();
    m_handler.SetState({});
}

bool CSkinUIFactory::PrePassSkin(const CAttributes& attributes) {
    GetModelFactory().RequireAttributeObject(attributes, "right_click_action");
    return true;
}

bool CSkinUIFactory::BeginSkin(const CAttributes& attributes) {
    m_handler.GetModel().SetName(nullptr);
    bool ok = m_handler.ApplyRootAttributes(attributes);
    SetUpWindow(attributes);
    ok = ExposeWindow() && ok;

    CSkinUIElementsHandler::CHandlerState state;
    state.lightMode = !IsOff(attributes, "light_mode");
    state.widget.native = &m_window;
    ISkinUI& skinUI = m_handler.GetSkinUI();
    GUI::CLightWidgetAdapter* surface = nullptr;
    if (state.lightMode) {
        // All light widgets lie in one that can't be seen, so that they need no more than one view.
        auto light = std::make_unique<GUI::LightWidgets::CGraphicsLightWidget>(new Graphics::C2DEmptyGraphics(false), true);
        state.widget.light = light.get();
        auto adapter = std::make_unique<GUI::CLightWidgetAdapter>(light.release(), true);
        surface = adapter.get();
        // Nobody need keep track of what must be painted while everything is put in place.
        surface->Show(false);
        skinUI.AddNativeWidget(std::move(adapter));
    }

    const int layoutType = GetKeywordAttribute(attributes, "layout_type", "row;column;layer_stack", 1);
    auto cell = std::make_unique<CWindowCell>(m_window, surface, GetMarginAttributes(attributes),
                                              GetPixelsAttribute(attributes, "spacing", 0), layoutType);
    ApplyCellSize(*cell, attributes);
    ok = ApplyGroupCellAttributes(m_handler, *cell, attributes) && ok;
    state.cell = cell.get();
    skinUI.AddLayoutCell(std::move(cell));
    m_handler.SetState(state);
    if (surface)
        m_handler.QueueOpenAndShow(*surface, m_window);

    // The style of the root counts for all, as any other element's does.
    m_handler.PushStyles(attributes);
    return CheckLimits(m_handler, attributes) && ok;
}

bool CSkinUIFactory::EndSkin() {
    m_handler.PopStyles();
    return m_handler.Build(false);
}

void CSkinUIFactory::SetUpWindow(const CAttributes& attributes) {
    const auto getText = [&](const char* name) {
        const char* text = attributes.GetAttribute(name);
        return text ? text : "";
    };
    m_window.SetName(getText("name"));
    m_window.SetAuthor(getText("author"));
    m_window.SetComment(getText("comment"));
    m_window.SetLanguageVersion(getText("language_version"));
    m_window.SetEngineLanguageVersion(CSkinModelFactory::GetLanguageVersion());
    m_window.SetShowInfo(IsOn(attributes, "show_info"));
    m_window.SetShowWarnings(!IsOff(attributes, "show_warnings"));
    m_window.SetMouseFlag(IsOn(attributes, "auto_focus"));
    if (attributes.GetAttribute("refresh_priority"))
        m_window.SetRefreshPriority(GetKeywordAttribute(attributes, "refresh_priority", ";normal;high", 0));
    m_window.SetBackground(ReadBackground(m_handler, attributes));
    if (HasText(attributes, "right_click_action")) {
        GetModelFactory().ConnectLater<DataModel::Objects::IConstAction>(
            attributes.GetAttribute("right_click_action"),
            [this](DataModel::Objects::IConstAction& action) { m_window.SetRightClickAction(&action); });
        m_handler.AddDisconnectCommand([this] { m_window.SetRightClickAction(nullptr); });
    }
}

bool CSkinUIFactory::ExposeWindow() {
    Containers::CNamedAttributes window;
    window.SetAttribute("id", "window");
    const bool ok = ExposeSetting(m_handler, window, {"opacity", nullptr, DataModel::Objects::kReal, 0.0, 1.0}, m_window,
                                  &ISkinWindow::GetOpacity, &ISkinWindow::SetOpacity);
    return ExposeConstSetting(m_handler, window, {"loaded", nullptr, DataModel::Objects::kTwoState, 0.0, 1.0, "false;true"}, m_window,
                              &ISkinWindow::IsLoaded, &m_window.GetLoadedChangeEvent()) &&
           ok;
}

}
