// Buttons and menus that run actions.

#include <cstring>

#include "datamodel/CaptureParam.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/DirectoryMenuBuilder.h"
#include "SkinEngine/elements/PopupMenuWidget.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/widgets/ParamButton.h"

namespace Nexel::AppEngine {

using namespace DataModel;
using Core::CCharString;
using CHandler = CSkinUIElementsHandler;

/// An element in a menu. The menu gets its item when all actions exist; by then the elements around it have got theirs.
class CMenuItemConnect : public Core::TIReturnCommand<bool> {
public:
    enum class EKind { Item, Separator, Folder };

    CMenuItemConnect(CHandler& handler, EKind kind, const CAttributes& attributes)
        : m_factory(handler.GetModelFactory()),
          m_kind(kind),
          m_name(attributes.GetAttribute("name")),
          m_actionId(attributes.GetAttribute("action") ? attributes.GetAttribute("action") : attributes.GetAttribute("action_id")),
          m_checkedParamId(attributes.GetAttribute("checked_param_id")) {
        const CHandler::SOpenMenus& open = handler.GetOpenMenus();
        if (!open.items.empty()) {
            m_parent = open.items.back();
            m_parent->GetOwnMenu();
        } else {
            m_menu = &open.popup->GetMenu();
        }
    }

    /// The menu that it opens. With one, it does nothing else.
    GUI::IMenu& GetOwnMenu() {
        if (!m_ownMenu) {
            // The model lets go of all menus before it deletes them.
            m_ownMenu = new GUI::CMenu(m_name.GetString());
            m_factory.GetTargetModel().AddDestroyable(new CoreUtilities::TDestroyAdapter(m_ownMenu));
        }
        return *m_ownMenu;
    }

    bool Execute() override {
        GUI::IMenu& menu = m_parent ? m_parent->GetOwnMenu() : *m_menu;
        bool ok = true;
        int index;
        if (m_ownMenu) {
            index = menu.AddSubMenu(m_ownMenu, false);
        } else if (m_kind == EKind::Separator) {
            index = menu.AddSeparator();
        } else if (m_actionId.IsEmpty()) {
            index = menu.AddItem(m_name.GetString());
        } else if (auto* action = m_factory.Use<Objects::IConstAction>(m_actionId.GetString())) {
            index = menu.AddItem(action, false);
        } else {
            index = menu.AddItem("Action Not Found");
            ok = false;
        }
        if (m_checkedParamId.IsEmpty())
            return ok;
        auto* param = m_factory.Use<IConstCaptureParam>(m_checkedParamId.GetString());
        if (!param)
            return false;
        m_factory.GetTargetModel().AddLink(new CCheckMark(menu, index, *param), true);
        return ok;
    }

private:
    /// Ticks an item while the parameter isn't 0.
    class CCheckMark : public virtual Core::IDisconnect {
    public:
        CCheckMark(GUI::IMenu& menu, int index, IConstCaptureParam& param) : m_menu(menu), m_index(index), m_param(&param) {
            param.GetValueChangedEvent().AddListener(m_onValue);
            Update();
        }
        ~CCheckMark() override { CCheckMark::Disconnect(); }

        void Disconnect() override {
            if (m_param)
                m_param->GetValueChangedEvent().RemoveListener(&m_onValue);
            m_param = nullptr;
        }

    private:
        void Update() { m_menu.SetItemChecked(m_index, m_param->GetValue() != 0.0); }

        GUI::IMenu& m_menu;
        int m_index;
        IConstCaptureParam* m_param;
        Core::TCommand<CCheckMark> m_onValue{this, &CCheckMark::Update};
    };

    CSkinModelFactory& m_factory;
    EKind m_kind;
    CCharString m_name;
    CCharString m_actionId;
    CCharString m_checkedParamId;
    CMenuItemConnect* m_parent = nullptr;
    GUI::IMenu* m_menu = nullptr;
    GUI::CMenu* m_ownMenu = nullptr;
};

namespace {

bool IsInMenu(CHandler& handler) {
    return handler.GetOpenMenus().popup || !handler.GetOpenMenus().items.empty();
}

/// None, and reported, outside of any menu.
CMenuItemConnect* AddMenuItem(CHandler& handler, CMenuItemConnect::EKind kind, const CAttributes& attributes) {
    if (!IsInMenu(handler)) {
        handler.GetModelFactory().ReportError({"Cannot instantiate a menu item outside of a menu"});
        return nullptr;
    }
    auto item = std::make_unique<CMenuItemConnect>(handler, kind, attributes);
    CMenuItemConnect* added = item.get();
    handler.GetModelFactory().AddLinkCommand(std::move(item));
    return added;
}

bool BeginMenuItem(CHandler& handler, const CAttributes& attributes) {
    CMenuItemConnect* item = AddMenuItem(handler, CMenuItemConnect::EKind::Item, attributes);
    if (item)
        handler.GetOpenMenus().items.push_back(item);
    return item;
}

void EndMenuItem(CHandler& handler) {
    if (!handler.GetOpenMenus().items.empty())
        handler.GetOpenMenus().items.pop_back();
}

bool BeginSeparator(CHandler& handler, const CAttributes& attributes) {
    return AddMenuItem(handler, CMenuItemConnect::EKind::Separator, attributes);
}

/// With its action ".Popup".
CPopupMenuWidget& CreatePopupMenu(CHandler& handler, const CAttributes& attributes, bool& ok) {
    auto* popup = new CPopupMenuWidget;
    handler.GetModel().AddLink(popup, true);
    handler.QueueOpenWindow(*popup);
    const char* name = attributes.GetAttribute("name");
    ok = ExposeAction(handler, attributes, "Popup", name, new Core::TCommand(popup, &CPopupMenuWidget::Popup));
    return *popup;
}

bool BeginPopupMenu(CHandler& handler, const CAttributes& attributes) {
    CHandler::SOpenMenus& open = handler.GetOpenMenus();
    ++open.popupDepth;
    if (open.popup)
        return handler.GetModelFactory().ReportError({"Cannot instantiate a popup menu within another"});
    bool ok = true;
    open.popup = &CreatePopupMenu(handler, attributes, ok);
    return ExposeEvent(handler, attributes, "item_selected", open.popup->GetMenu().GetSelectEventProvider()) && ok;
}

void EndPopupMenu(CHandler& handler) {
    CHandler::SOpenMenus& open = handler.GetOpenMenus();
    if (--open.popupDepth == 0)
        open.popup = nullptr;
}

/// A number that no file has would be brought into the range, and so choose another file.
class CFileSelection : public Objects::CCaptureParam {
public:
    void SetValue(double value) override {
        if (value >= GetInfo().GetMin() && value < GetInfo().GetMax() + 1.0)
            CCaptureParam::SetValue(value);
    }
};

bool BeginFileMenu(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    GUI::IMenu& menu = IsInMenu(handler) ? AddMenuItem(handler, CMenuItemConnect::EKind::Folder, attributes)->GetOwnMenu()
                                         : CreatePopupMenu(handler, attributes, ok).GetMenu();
    auto* builder = new CDirectoryMenuBuilder(menu);
    handler.GetModel().AddLink(builder, true);
    ForEachName(attributes.GetAttribute("directories"), [builder](const char* folder) { builder->AddFolder(folder); });
    bool all = !HasText(attributes, "file_types");
    ForEachName(attributes.GetAttribute("file_types"), [&](const char* type) {
        const char* extension = std::strncmp(type, "*.", 2) == 0 ? type + 1 : type;
        all = all || std::strcmp(extension, ".*") == 0;
        builder->AddExtension(extension);
    });
    if (all)
        builder->ClearExtensions();
    if (HasText(attributes, "root_path"))
        builder->SetRootPath(attributes.GetAttribute("root_path"));

    CSkinModelFactory& factory = handler.GetModelFactory();
    if (HasText(attributes, "file_path_string_id"))
        factory.ConnectLater<ICaptureString>(attributes.GetAttribute("file_path_string_id"),
                                             [builder](ICaptureString& string) { builder->SetFilePathString(&string); });
    if (HasText(attributes, "file_name_string_id"))
        factory.ConnectLater<ICaptureString>(attributes.GetAttribute("file_name_string_id"),
                                             [builder](ICaptureString& string) { builder->SetFileNameString(&string); });

    ok = ExposeAction(handler, attributes, "Refresh", "Refresh", new Core::TCommand(builder, &CDirectoryMenuBuilder::Refresh)) && ok;
    const CCharString selectionName = GetUsedSettingName(handler, attributes, "selected_file_index");
    if (!selectionName.IsEmpty()) {
        auto* selection = new CFileSelection;
        selection->GetWritableInfo() = Objects::CParamInfo(Objects::kInteger, -1.0, -1.0, -1.0, "Selection", "", "");
        builder->SetSelection(selection);
        ok = handler.GetModel().AddEditableParam(selectionName.GetString(), selection, &factory.GetUsedNames(), true) && ok;
    }
    ok = ExposeEvent(handler, attributes, "item_selected", menu.GetSelectEventProvider()) && ok;
    builder->Refresh();
    return ok;
}

template <class TButton>
bool BeginActionButton(CHandler& handler, const CAttributes& attributes) {
    using namespace GUIWidgets;
    handler.PushStyles(attributes);
    auto button = std::make_unique<TButton>(handler.GetModel().GetNotFoundAction());
    ConnectAction(handler, button->GetViewer(), attributes);
    CHandler::SWidgetSize size;
    if constexpr (std::is_same_v<TButton, CGUIImageActionButton>) {
        ReadPushableImages(handler, button->GetGraphics(), attributes);
        size.size = button->GetSize();
    } else {
        size = FollowContent(GetSizeAttributes(attributes));
    }
    button->SetExecuteOnMouseDown(IsOn(attributes, "execute_on_mouse_down"));
    handler.GetSkinUI().TrackCapture(button->GetViewer());
    const bool ok = ExposePushedState(handler, button->GetPushedState(), attributes);
    return handler.AttachWidget(std::move(button), attributes, true, size) && ok;
}

constexpr SSkinElement kElements[] = {
    {"IMAGE_ACTION_BUTTON", "action_id;action", BeginActionButton<GUIWidgets::CGUIImageActionButton>, EndWidgetElement},
    {"INVISIBLE_ACTION_BUTTON", "action_id;action", BeginActionButton<GUIWidgets::CGUIInvisibleActionButton>, EndWidgetElement},
    {"POPUP_MENU", nullptr, BeginPopupMenu, EndPopupMenu},
    {"MENU_ITEM", "action_id;action;checked_param_id", BeginMenuItem, EndMenuItem},
    {"MENU_SEPARATOR", nullptr, BeginSeparator, nullptr},
    {"FILE_SELECT_MENU", "file_path_string_id;file_name_string_id;checked_param_id", BeginFileMenu, nullptr},
};

}

constinit const std::span<const SSkinElement> kMenuElements(kElements);

}
