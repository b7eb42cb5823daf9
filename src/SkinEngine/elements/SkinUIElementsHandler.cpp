#include "SkinEngine/elements/SkinUIElementsHandler.h"

#include <algorithm>
#include <utility>

#include "core/FunctionCommand.h"
#include "core/IMessageLog.h"
#include "graphics/FontManager.h"
#include "gui/Cursor.h"
#include "gui/layout/TableLayoutCell.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/BuiltInActions.h"
#include "SkinEngine/elements/ItemErrors.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/elements/SkinUICollectionItemFactory.h"
#include "SkinEngine/widgets/ICustomWidget.h"

namespace Nexel::AppEngine {

using Core::C2DSize;
using Core::CFunctionCommand;
using GUI::CObjectLayoutCell;

namespace {

constexpr const std::span<const SSkinElement>* kAllElements[] = {&kLayoutElements, &kTextElements,      &kParamElements,
                                                                 &kPadElements,    &kGraphElements,     &kMenuElements,
                                                                 &kView3DElements, &kCollectionElements};

template <class Visit>
void ForEachElement(Visit visit) {
    for (const auto* elements : kAllElements)
        for (const SSkinElement& element : *elements)
            visit(element);
}

/// The start of an element, or what the first pass makes of it.
class CBeginCommand : public CSkinParser::CStartHandler {
public:
    CBeginCommand(CSkinUIElementsHandler& handler, const SSkinElement& element, bool prePass)
        : m_handler(handler), m_element(element), m_prePass(prePass) {}

    bool Execute(const CAttributes& attributes) override {
        if (!m_prePass) {
            const bool ok = m_element.begin(m_handler, attributes);
            return CheckLimits(m_handler, attributes) && ok;
        }
        ForEachName(m_element.nameAttributes,
                    [&](const char* attributeName) { m_handler.GetModelFactory().RequireAttributeObject(attributes, attributeName); });
        if (m_element.require)
            m_element.require(m_handler, attributes);
        return true;
    }

private:
    CSkinUIElementsHandler& m_handler;
    const SSkinElement& m_element;
    bool m_prePass;
};

class CEndCommand : public CSkinParser::CEndHandler {
public:
    CEndCommand(CSkinUIElementsHandler& handler, void (*end)(CSkinUIElementsHandler&)) : m_handler(handler), m_end(end) {}

    bool Execute() override {
        m_end(m_handler);
        return true;
    }

private:
    CSkinUIElementsHandler& m_handler;
    void (*m_end)(CSkinUIElementsHandler&);
};

/// The model as a custom widget sees it.
class CWidgetAppModel : public IAppModelConnect {
public:
    using CFind = std::function<Runtime::IDynamicObject*(const char* name)>;

    CWidgetAppModel(const ISkinModel& model, CFind find) : m_model(model), m_find(std::move(find)) {}

    Runtime::IDynamicObject* GetObject(const char* name) override { return m_find(name); }
    System::IThreadInvoker& GetThreadInvoker() const override { return m_model.GetThreadInvoker(); }
    System::ITimerProvider& GetTimerProvider() const override { return m_model.GetTimerProvider(); }

private:
    const ISkinModel& m_model;
    CFind m_find;
};

class CConnectCustomWidget : public Core::TIReturnCommand<bool> {
public:
    CConnectCustomWidget(CSkinUIElementsHandler& handler, ICustomWidget& widget) : m_handler(handler), m_widget(widget) {}

    bool Execute() override {
        CWidgetAppModel model(m_handler.GetModel(), [this](const char* name) {
            Runtime::IDynamicObject* object = m_handler.GetModelFactory().GetObjects().GetObject(name);
            m_handler.GetModel().AddHold(DataModel::HoldObject(object));
            return object;
        });
        return m_widget.Connect(model);
    }

private:
    CSkinUIElementsHandler& m_handler;
    ICustomWidget& m_widget;
};

/// What all widgets have, whether they have a view or not.
bool ReadCommonWidgetAttributes(CSkinUIElementsHandler& handler, GUI::IWidgetBase& widget, const CAttributes& attributes) {
    widget.SetAlpha(static_cast<float>(GetRealAttribute(attributes, "opacity", 1.0)));
    widget.SetMouseFlag(IsOn(attributes, "auto_focus"));
    // In the order of ESystemCursor.
    const int cursor = GetKeywordAttribute(
        attributes, "cursor", "normal;hand;cross;wait;up;size;size_h;size_v;size_up_left;size_up_right;no;working;Ibeam;open_hand",
        -1);
    if (cursor >= 0)
        widget.SetCursor(
            std::unique_ptr<GUI::ICursor>(GUI::CCursor::CreateSystemCursor(static_cast<GUI::ESystemCursor>(cursor))).get());
    const bool ok = handler.GetModelFactory().ExposeEnabledState(widget, attributes, "");
    return ExposeSetting(handler, attributes, {"opacity", nullptr, DataModel::Objects::kReal, 0.0, 1.0}, widget,
                         &GUI::IObject::GetAlpha, &GUI::IObject::SetAlpha, &widget.GetAlphaEventProvider()) &&
           ok;
}

/// Completes the cell of a widget.
bool SetUpWidgetCell(CSkinUIElementsHandler& handler, CObjectLayoutCell& cell, const CAttributes& attributes,
                     const CSkinUIElementsHandler::SWidgetSize& size) {
    if (size.apply)
        cell.SetExplicitSize(size.size);
    if (size.text)
        cell.SetText(*size.text);
    cell.SetAutoWidth(size.autoWidth);
    cell.SetAutoHeight(size.autoHeight);
    cell.SetObjectShown(!IsOff(attributes, "visible"));
    const bool ok = ApplyGroupCellAttributes(handler, cell, attributes);
    return ExposeSetting(handler, attributes, {"visible", nullptr, DataModel::Objects::kTwoState, 0.0, 1.0, "false;true"}, cell,
                         &CObjectLayoutCell::IsObjectShown, &CObjectLayoutCell::SetObjectShown) &&
           ok;
}

template <class TCell, class TWidget>
std::unique_ptr<TCell> MakeWidgetCell(TWidget& widget, const CAttributes& attributes) {
    const SMargins margins = GetMarginAttributes(attributes);
    return std::make_unique<TCell>(widget, margins.h, margins.v, GetPixelsAttribute(attributes, "spacing", 0),
                                   GetKeywordAttribute(attributes, "layout_type", "row;column;layer_stack", 1));
}

template <class T>
void Pop(std::vector<T>& stack) {
    if (!stack.empty())
        stack.pop_back();
}

}

/// An element that an application has added to the language.
class CCustomWidgetFactoryEntry {
public:
    CCustomWidgetFactoryEntry(CSkinUIElementsHandler& handler, const char* elementName, const ICustomWidgetFactory* factory,
                              bool owned)
        : m_handler(handler), m_name(elementName), m_factory(factory, owned) {}

    void Register(bool prePass) {
        CSkinParser& parser = m_handler.GetParser();
        parser.AddStartElementHandler(
            m_name.GetString(),
            new Core::TArgReturnCommand(this, prePass ? &CCustomWidgetFactoryEntry::PrePass : &CCustomWidgetFactoryEntry::Begin));
        if (!prePass)
            parser.AddEndElementHandler(m_name.GetString(), new CEndCommand(m_handler, &EndWidgetElement));
    }

private:
    bool PrePass(const CAttributes& attributes) {
        const std::unique_ptr<ICustomWidget> widget(m_factory.GetObject()->CreateWidget(attributes));
        if (!widget)
            return true;
        CWidgetAppModel model(m_handler.GetModel(), [this](const char* name) {
            m_handler.GetModelFactory().GetUsedNames().Expose(name);
            return nullptr;
        });
        widget->Connect(model);
        widget->Disconnect();
        return true;
    }

    bool Begin(const CAttributes& attributes) {
        m_handler.PushStyles(attributes);
        std::unique_ptr<ICustomWidget> created(m_factory.GetObject()->CreateWidget(attributes));
        if (!created) {
            // Its end takes a widget and a cell from the stacks.
            m_handler.PushWidget(m_handler.GetWidget());
            m_handler.PushCell(m_handler.GetCell());
            return m_handler.GetModelFactory().ReportError({m_name.GetString(), ": cannot create this widget"});
        }
        ICustomWidget& widget = *created;
        m_handler.GetModelFactory().AddLinkCommand(std::make_unique<CConnectCustomWidget>(m_handler, widget));
        m_handler.AddDisconnectCommand([&widget] { widget.Disconnect(); });
        C2DSize size = GetSizeAttributes(attributes);
        const C2DSize own = widget.GetSize();
        size = {size.width == -1 ? own.width : size.width, size.height == -1 ? own.height : size.height};
        return m_handler.AttachWidget(std::move(created), attributes, true, {size}) && CheckLimits(m_handler, attributes);
    }

    CSkinUIElementsHandler& m_handler;
    Core::CCharString m_name;
    Core::TOwnership<const ICustomWidgetFactory> m_factory;
};

CSkinUIElementsHandler::CHandlerState::CHandlerState()
    : order(std::make_shared<CSkinOrder>()), itemErrors(std::make_shared<CItemErrors>()) {
    const auto font = std::make_shared<Graphics::CSharedFont>(Graphics::GetFontManager(), Graphics::GetDefaultFontDescription());
    font->SetWeight(400);
    font->SetUnderline(false);
    style.font = font;
}

CSkinUIElementsHandler::CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI,
                                               Graphics::CGraphicResourcesManager& resources, ISkinUI* ownerUI)
    : m_log(log),
      m_skinUI(skinUI),
      m_ownerUI(ownerUI),
      m_resources(resources),
      m_modelFactory(log, parser, skinUI.GetSkinModel(), ownerUI ? &ownerUI->GetSkinModel() : nullptr) {
    m_modelFactory.SetSkinUI(&skinUI);
    CBuiltInAction::RegisterAll(m_modelFactory);
    RegisterElementHandlers();
}

CSkinUIElementsHandler::~CSkinUIElementsHandler() {
    for (CSkinUICollectionItemFactory* factory : m_itemFactories)
        factory->SetParentHandler(nullptr);
}

void CSkinUIElementsHandler::Reset() {
    m_openWidgets.clear();
    m_cells.clear();
    m_tables.clear();
    m_widgets.clear();
    m_styles.clear();
    m_3DObjects.clear();
    m_menus = {};
    m_modelFactory.Reset();
}

void CSkinUIElementsHandler::RegisterPrePassHandlers() {
    m_modelFactory.RegisterPreParseHandlers();
    ForEachElement([this](const SSkinElement& element) {
        if (element.nameAttributes || element.require)
            GetParser().AddStartElementHandler(element.name, new CBeginCommand(*this, element, true));
    });
    for (const auto& element : m_customElements)
        element->Register(true);
}

void CSkinUIElementsHandler::RegisterElementHandlers() {
    m_modelFactory.RegisterModelHandlers();
    GetParser().AddEndElementHandler("MODEL", new Core::TReturnCommand(this, &CSkinUIElementsHandler::EndModel));
    ForEachElement([this](const SSkinElement& element) {
        GetParser().AddStartElementHandler(element.name, new CBeginCommand(*this, element, false));
        if (element.end)
            GetParser().AddEndElementHandler(element.name, new CEndCommand(*this, element.end));
    });
    for (const auto& element : m_customElements)
        element->Register(false);
}

bool CSkinUIElementsHandler::AddCustomWidgetFactory(const char* elementName, const ICustomWidgetFactory* factory, bool owned) {
    m_customElements.push_back(std::make_unique<CCustomWidgetFactoryEntry>(*this, elementName, factory, owned));
    return true;
}

CSkinUIElementsHandler::CHandlerState CSkinUIElementsHandler::CaptureState() {
    CHandlerState state = m_state;
    state.cell = GetCell();
    state.table = GetTable();
    state.widget = GetWidget();
    state.object3D = Get3DObject();
    state.style = GetStyle();
    state.position = TakePosition();
    return state;
}

void CSkinUIElementsHandler::SetItemState(CHandlerState collection, int index) {
    m_state = std::move(collection);
    m_state.position.insert(m_state.position.end(), {index, 0});
    // The row first: it has an insertion point of its own.
    if (m_state.table)
        m_state.table->SetRowInsertAfter(m_state.order->GetRowBefore(m_state.position, *m_state.table));
    if (m_state.cell)
        m_state.cell->SetInsertAfter(m_state.order->GetCellBefore(m_state.position, GetGroup()));
}

CSkinOrder::CPosition CSkinUIElementsHandler::TakePosition() {
    const CSkinOrder::CPosition position = m_state.position;
    ++m_state.position.back();
    return position;
}

const void* CSkinUIElementsHandler::GetGroup() const {
    if (GetTable() && GetCell() == GetTable())
        return GetTable()->GetRowInsertAfter();
    return GetCell();
}

bool CSkinUIElementsHandler::ApplyRootAttributes(const CAttributes& attributes) {
    if (m_ownerUI)
        m_skinUI.SetRefreshPriority(m_ownerUI->GetRefreshPriority());
    return m_modelFactory.ApplyRefreshAttributes(attributes);
}

bool CSkinUIElementsHandler::Build(bool preCompile) {
    const bool ok = m_modelFactory.FinishModel(preCompile);
    if (!preCompile && m_state.cell)
        m_state.cell->SetLayoutActive(m_layoutOnBuild);
    m_log.Log(Core::IMessageLog::Info, "Building widgets...", 0);
    // What opens may do anything, even unload widgets that still wait.
    while (!m_openWidgets.empty()) {
        const SOpenWidget next = std::move(m_openWidgets.front());
        m_openWidgets.erase(m_openWidgets.begin());
        if (!preCompile)
            next.open->Execute();
    }
    for (CSkinUICollectionItemFactory* factory : std::exchange(m_itemFactories, {}))
        factory->SetParentHandler(nullptr);
    return ok;
}

void CSkinUIElementsHandler::AddOpenWidget(const GUI::IChildCreate& widget, std::unique_ptr<Core::ICommand> open) {
    m_openWidgets.push_back({&widget, std::move(open)});
}

void CSkinUIElementsHandler::RemoveOpenWidget(const GUI::IChildCreate& widget) {
    std::erase_if(m_openWidgets, [&widget](const SOpenWidget& waiting) { return waiting.widget == &widget; });
}

void CSkinUIElementsHandler::PushStyles(const CAttributes& attributes) {
    const auto font = std::make_shared<Graphics::CSharedFont>(GetFont());
    ApplyFontAttributes(*font, attributes);
    m_styles.push_back({font, Containers::GetColorAttribute(attributes, "text_color", GetTextColor())});
}

void CSkinUIElementsHandler::PopStyles() {
    Pop(m_styles);
}

void CSkinUIElementsHandler::PopCellAndStyles() {
    Pop(m_cells);
    PopStyles();
}

void CSkinUIElementsHandler::PopTable() {
    Pop(m_tables);
}

void CSkinUIElementsHandler::Pop3DObject() {
    Pop(m_3DObjects);
}

void CSkinUIElementsHandler::PopWidget() {
    Pop(m_widgets);
}

bool CSkinUIElementsHandler::AttachCell(std::unique_ptr<Layout::IGroupLayoutCell> cell, const CAttributes& attributes) {
    GetParser().Spend(CSkinBudget::kCell);
    Layout::IGroupLayoutCell* parent = GetCell();
    Layout::IGroupLayoutCell& added = *cell;
    // The skin's own cells belong to the skin, others to the one around them.
    const bool owned = parent && parent != m_state.cell;
    Layout::ILayoutOptions* options = parent ? parent->AddCell(&added, Layout::CLayoutOptions(), owned) : nullptr;
    if (owned && options)
        cell.release();
    else
        m_skinUI.AddLayoutCell(std::move(cell));
    if (options)
        m_state.order->AddCell(m_skinUI, TakePosition(), GetGroup(), added);
    PushCell(&added);
    if (parent && !options)
        m_modelFactory.ReportWarning({GetParser().GetCurrentElementName(), ": lies in a TABLE, but not in a TABLE_ROW"});
    return ApplyLayoutOptions(*this, added, options, attributes);
}

void CSkinUIElementsHandler::AttachTableRow() {
    Layout::ITableLayoutRow* row = GetTable()->GetRowInsertAfter();
    m_state.order->AddRow(m_skinUI, TakePosition(), *GetTable(), *row);
    // A table around the content of a collection outlives it.
    if (GetTable() == m_state.table)
        m_skinUI.AddTableRow(row);
}

bool CSkinUIElementsHandler::AttachWidget(std::unique_ptr<GUI::ILightWidget> widget, const CAttributes& attributes,
                                          bool mouseSensitive, const SWidgetSize& size) {
    GUI::ILightWidget& added = *widget;
    added.SetHitTestEnabled(mouseSensitive ? !IsOff(attributes, "mouse_sensitive") : IsOn(attributes, "mouse_sensitive"));

    GUI::ILightWidget* parent = GetWidget().light;
    if (!parent || !m_state.lightMode || IsOn(attributes, "system_widget")) {
        return AttachNativeWidget(std::make_unique<GUI::CLightWidgetAdapter>(widget.release(), true), attributes, size, &added);
    }

    bool ok = ReadCommonWidgetAttributes(*this, added, attributes);
    auto cell = MakeWidgetCell<GUI::CLightWidgetLayoutCell>(added, attributes);
    ok = SetUpWidgetCell(*this, *cell, attributes, size) && ok;
    ok = AttachCell(std::move(cell), attributes) && ok;
    parent->AddChild(&added, false);
    m_state.order->AddLightWidget(m_skinUI, TakePosition(), added);
    m_skinUI.AddLightWidget(std::move(widget));
    PushWidget({nullptr, &added});
    return ok;
}

bool CSkinUIElementsHandler::AttachNativeWidget(std::unique_ptr<GUI::ICreatableWidget> widget, const CAttributes& attributes,
                                                const SWidgetSize& size, GUI::ILightWidget* inner) {
    GUI::ICreatableWidget& added = *widget;
    m_skinUI.AddNativeWidget(std::move(widget));

    bool ok = ReadCommonWidgetAttributes(*this, added, attributes);
    auto cell = MakeWidgetCell<GUI::CWidgetLayoutCell>(added, attributes);
    cell->SetParentWidget(GetWidget().light);
    ok = SetUpWidgetCell(*this, *cell, attributes, size) && ok;
    ok = AttachCell(std::move(cell), attributes) && ok;

    QueueOpen(added, GetWidget(), [&added, &owner = m_skinUI, order = m_state.order, position = TakePosition()] {
        order->AddNativeWidget(owner, position, added);
    });
    PushWidget({&added, inner});
    return ok;
}

void CSkinUIElementsHandler::QueueOpenWindow(GUI::IChildCreate& window) {
    QueueOpen(window, GetWidget(), [] {});
}

void CSkinUIElementsHandler::QueueOpenAndShow(GUI::ICreatableWidget& widget, GUI::IWidget& parent) {
    QueueOpen(widget, {&parent, nullptr}, [&widget] { widget.Show(true); });
}

void CSkinUIElementsHandler::QueueOpen(GUI::IChildCreate& object, const SWidgetPair& parent, std::function<void()> opened) {
    if (!parent.light && !parent.native)
        return;
    // The list may be that of the skin around an item, which can go before its turn has come.
    const auto wanted = std::make_shared<bool>(true);
    AddDisconnectCommand([wanted] { *wanted = false; });
    m_openList->AddOpenWidget(
        object, std::make_unique<CFunctionCommand>([&object, parent, wanted, opened = std::move(opened)] {
            if (*wanted && (parent.light ? object.Create(*parent.light) : object.Create(*parent.native)) && *wanted)
                opened();
        }));
}

void CSkinUIElementsHandler::AddDisconnectCommand(std::function<void()> command) {
    m_skinUI.AddDisconnectCommand(std::make_unique<CFunctionCommand>(std::move(command)));
}

void EndWidgetElement(CSkinUIElementsHandler& handler) {
    handler.PopWidget();
    handler.PopCellAndStyles();
}

}
