#pragma once

#include "SkinEngine/elements/SkinUIElementsHandler.h"

namespace Nexel::AppEngine {

/// Reads skin files into a window:
///
///     CSkinUIFactory factory(log, parser, window, GetGraphicResourcesManager());
///     const bool ok = factory.ParseSkinFile(path);
///
/// The window must have its view already. What is built belongs to the window's skin UI. A faulty element is reported and the rest is
/// built all the same; the result tells whether everything was right.
///
/// The SKIN element is the cell around everything, with the attributes of a CELL; without a size it is as large as its content. It
/// also has "name", "author", "comment", "language_version", "show_info", "show_warnings", "refresh_priority" ("normal" or "high"),
/// "right_click_action", "auto_focus" and "light_mode"; and a background: "background_color", or "background_image" with "repeat" and
/// "stretch".
class CSkinUIFactory {
public:
    CSkinUIFactory(Core::IMessageLog& log, CSkinParser& parser, ISkinWindow& window, Graphics::CGraphicResourcesManager& resources);
    ~CSkinUIFactory();
    CSkinUIFactory(const CSkinUIFactory&) = delete;
    CSkinUIFactory& operator=(const CSkinUIFactory&) = delete;

    bool ParseSkinFile(const char* path);
    /// Only finds out which names the skin uses. Afterwards others can add their objects to its model, and the next parse leaves this
    /// pass out.
    bool PreParseModel(const char* path);
    // The same with a text.
    bool ParseSkinText(const char* text);
    bool PreParseModelText(const char* text);

    /// Forgets all places in the skin that was read last. To be called before its widgets go.
    void ResetStyle();

    /// See CSkinUIElementsHandler.
    bool AddCustomWidgetFactory(const char* elementName, const ICustomWidgetFactory* factory, bool owned) {
        return m_handler.AddCustomWidgetFactory(elementName, factory, owned);
    }
    CSkinModelFactory& GetModelFactory() { return m_handler.GetModelFactory(); }

private:
    using CAttributes = Containers::IConstNamedAttributes;

    template <class Parse>
    bool RunPrePass(Parse parse);
    template <class Parse>
    bool RunPasses(Parse parse);
    bool PrePassSkin(const CAttributes& attributes);
    bool BeginSkin(const CAttributes& attributes);
    bool EndSkin();
    void SetUpWindow(const CAttributes& attributes);
    bool ExposeWindow();

    Core::IMessageLog& m_log;
    CSkinParser& m_parser;
    ISkinWindow& m_window;
    CSkinUIElementsHandler m_handler;
    bool m_preParsed = false;
};

}
