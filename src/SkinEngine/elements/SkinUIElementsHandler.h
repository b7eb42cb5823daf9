#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Geometry.h"
#include "graphics/Forward.h"
#include "graphics/RGBColor.h"
#include "gui/Forward.h"
#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/elements/ISkinUI.h"
#include "SkinEngine/elements/ISkinWidgetOpenList.h"

namespace Nexel::Graphics {
class CGraphicResourcesManager;
class CSharedFont;
}

namespace Nexel::GUI::OpenGL {
class I3DObject;
}

namespace Nexel::AppEngine {

class CCustomWidgetFactoryEntry;
class CMenuItemConnect;

/// Builds layout cells, widgets and menus from the elements of a SKIN section. The elements themselves are tables of functions (see
/// SkinElements.h); this is what they have in common: where the next one goes, what it looks like, and what waits for the end.
///
/// An element that can hold others puts itself on the stacks at its start and takes itself away at its end, whether it went well or
/// not. What counts while none is open comes from whoever reads the skin: the state.
///
/// Names of model objects are looked up by `Build`, when all of them exist. Until then, and if there is no such object, widgets show
/// the model's placeholders.
class CSkinUIElementsHandler : public ISkinWidgetOpenList {
public:
    using CAttributes = Containers::IConstNamedAttributes;

    /// A widget as the parent of others: for those with a view of their own, and for those without.
    struct SWidgetPair {
        GUI::IWidget* native = nullptr;
        GUI::ILightWidget* light = nullptr;
    };

    struct SStyle {
        std::shared_ptr<const Graphics::CSharedFont> font;
        Graphics::CRGBColor textColor;
    };

    /// A place in the skin, and what elements look like there.
    struct CHandlerState {
        /// Nowhere; with the default font in black.
        CHandlerState();

        Layout::IGroupLayoutCell* cell = nullptr;
        /// The cell in it that new ones come behind; none for the beginning.
        Layout::ILayoutCell* insertAfter = nullptr;
        Layout::CTableLayoutCell* table = nullptr;
        Layout::ITableLayoutRow* row = nullptr;
        SWidgetPair widget;
        /// New views lie directly above this one.
        SWidgetPair lastClosed;
        /// In a 3D view, the object that holds new ones.
        GUI::OpenGL::I3DObject* object3D = nullptr;
        SStyle style;
        /// False: every widget gets a view of its own.
        bool lightMode = true;
    };

    /// Nothing is owned. `ownerUI`: for the item of a collection, the skin around it, in whose model names are looked up.
    CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI, Graphics::CGraphicResourcesManager& resources,
                           ISkinUI* ownerUI = nullptr);
    ~CSkinUIElementsHandler() override;
    CSkinUIElementsHandler(const CSkinUIElementsHandler&) = delete;
    CSkinUIElementsHandler& operator=(const CSkinUIElementsHandler&) = delete;

    /// Forgets all that is open and all that waits.
    void Reset();

    /// The commands of the first pass, which only notes down the names that the skin uses.
    void RegisterPrePassHandlers();
    /// The commands of the second one, those of the MODEL section included.
    void RegisterElementHandlers();
    /// Adds an element to the language, or replaces one, from the next registration on.
    bool AddCustomWidgetFactory(const char* elementName, const ICustomWidgetFactory* factory, bool owned);

    /// None: its own list.
    void SetOpenWidgetList(ISkinWidgetOpenList* list) { m_openList = list ? list : this; }
    ISkinWidgetOpenList& GetOpenWidgetList() const { return *m_openList; }
    /// Whether `Build` lays out the state's cell, as it does at first.
    void SetLayoutOnBuild(bool layout) { m_layoutOnBuild = layout; }

    /// Where the next element would go if nothing was open.
    CHandlerState GetState() const;
    void SetState(const CHandlerState& state);
    /// Where the next element goes.
    CHandlerState CaptureState() const;

    /// What the attributes of the root element say about the model.
    bool ApplyRootAttributes(const CAttributes& attributes);

    /// Connects everything and opens the widgets. `preCompile`: for the item that a collection builds on trial; opens nothing.
    bool Build(bool preCompile);

    void AddOpenWidget(const GUI::IChildCreate& widget, std::unique_ptr<Core::ICommand> open) override;
    void RemoveOpenWidget(const GUI::IChildCreate& widget) override;

    CSkinModelFactory& GetModelFactory() { return m_modelFactory; }
    CSkinParser& GetParser() const { return m_modelFactory.GetParser(); }
    ISkinModel& GetModel() const { return m_skinUI.GetSkinModel(); }
    ISkinUI& GetSkinUI() const { return m_skinUI; }
    ISkinUI* GetOwnerUI() const { return m_ownerUI; }
    Graphics::CGraphicResourcesManager& GetResources() const { return m_resources; }

    // What is open, for the elements. Any of these may be none.

    Layout::IGroupLayoutCell* GetCell() const { return m_cells.empty() ? m_state.cell : m_cells.back(); }
    Layout::CTableLayoutCell* GetTable() const { return m_tables.empty() ? m_state.table : m_tables.back(); }
    const SWidgetPair& GetWidget() const { return m_widgets.empty() ? m_state.widget : m_widgets.back(); }
    GUI::OpenGL::I3DObject* Get3DObject() const { return m_3DObjects.empty() ? m_state.object3D : m_3DObjects.back(); }

    const Graphics::CSharedFont& GetFont() const { return *GetStyle().font; }
    const Graphics::CRGBColor& GetTextColor() const { return GetStyle().textColor; }

    /// Every element begins with it: its font and colour count for itself and for all in it.
    void PushStyles(const CAttributes& attributes);
    void PopStyles();
    void PopCellAndStyles();
    void PushCell(Layout::IGroupLayoutCell* cell) { m_cells.push_back(cell); }
    void PushTable(Layout::CTableLayoutCell& table) { m_tables.push_back(&table); }
    void PopTable();
    void PushWidget(const SWidgetPair& widget) { m_widgets.push_back(widget); }
    void PopWidget();
    void Push3DObject(GUI::OpenGL::I3DObject* object) { m_3DObjects.push_back(object); }
    void Pop3DObject();

    /// Puts the cell into the current one, and makes it the current one.
    bool AttachCell(std::unique_ptr<Layout::IGroupLayoutCell> cell, const CAttributes& attributes);

    /// How large the cell of a widget is.
    struct SWidgetSize {
        Core::C2DSize size;
        // As large as what is in it.
        bool autoWidth = false;
        bool autoHeight = false;
        /// False: as large as the widget itself when it is laid out first.
        bool apply = true;
        /// The widget's drawing, when that is a text.
        Graphics::CTextDrawer* text = nullptr;
    };

    /// Puts the widget into the current widget and cell, and makes it the current one. `mouseSensitive`: unless its attributes say
    /// something else.
    bool AttachWidget(std::unique_ptr<GUI::ILightWidget> widget, const CAttributes& attributes, bool mouseSensitive,
                      const SWidgetSize& size);
    /// The same for one that has a view. `inner`: the light widget in it that holds others; may be none.
    bool AttachNativeWidget(std::unique_ptr<GUI::ICreatableWidget> widget, const CAttributes& attributes, const SWidgetSize& size,
                            GUI::ILightWidget* inner = nullptr);
    /// Has a tooltip or the like opened over the current widget. The skin's UI or model must keep it.
    void QueueOpenWindow(GUI::IChildCreate& window);
    /// Opens one that is hidden until then.
    void QueueOpenAndShow(GUI::ICreatableWidget& widget, GUI::IWidget& parent);

    /// Calls `connect(object)` with the model's object of that name when all exist, and `connect(placeholder)` when the skin goes.
    template <class I, class Placeholder, class Connect>
    void ConnectLater(const char* name, Placeholder& placeholder, Connect connect) {
        m_modelFactory.ConnectLater<I>(name, connect);
        AddDisconnectCommand([connect, &placeholder] { connect(placeholder); });
    }
    void AddDisconnectCommand(std::function<void()> command);

    struct SOpenMenus {
        CPopupMenuWidget* popup = nullptr;
        /// One that is refused has an end too.
        int popupDepth = 0;
        std::vector<CMenuItemConnect*> items;
    };
    SOpenMenus& GetOpenMenus() { return m_menus; }

    // The collections of the skin, as long as this handler reads it.
    void AddItemFactory(CSkinUICollectionItemFactory& factory) { m_itemFactories.push_back(&factory); }
    void RemoveItemFactory(CSkinUICollectionItemFactory& factory) { std::erase(m_itemFactories, &factory); }
    const CSkinUICollectionItemFactory* GetLastItemFactory() const {
        return m_itemFactories.empty() ? nullptr : m_itemFactories.back();
    }

private:
    /// The one of the MODEL element: elements of the skin may add to the model until the skin ends.
    bool EndModel() {
        m_modelFactory.EndScriptSection();
        return true;
    }

    struct SOpenWidget {
        const GUI::IChildCreate* widget;
        std::unique_ptr<Core::ICommand> open;
    };

    void QueueOpen(GUI::IChildCreate& object, const SWidgetPair& parent, std::function<void()> opened);
    const SStyle& GetStyle() const { return m_styles.empty() ? m_state.style : m_styles.back(); }

    Core::IMessageLog& m_log;
    ISkinUI& m_skinUI;
    ISkinUI* m_ownerUI;
    Graphics::CGraphicResourcesManager& m_resources;
    CSkinModelFactory m_modelFactory;
    std::vector<std::unique_ptr<CCustomWidgetFactoryEntry>> m_customElements;
    ISkinWidgetOpenList* m_openList = this;
    bool m_layoutOnBuild = true;

    CHandlerState m_state;
    SWidgetPair m_lastClosed;
    std::vector<Layout::IGroupLayoutCell*> m_cells;
    std::vector<Layout::CTableLayoutCell*> m_tables;
    std::vector<SWidgetPair> m_widgets;
    std::vector<GUI::OpenGL::I3DObject*> m_3DObjects;
    std::vector<SStyle> m_styles;
    SOpenMenus m_menus;

    std::vector<SOpenWidget> m_openWidgets;
    std::vector<CSkinUICollectionItemFactory*> m_itemFactories;
};

}
