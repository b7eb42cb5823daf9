#pragma once

#include <memory>

#include "core/Life.h"
#include "SkinEngine/ItemContent.h"
#include "SkinEngine/elements/SkinUIElementsHandler.h"
#include "SkinEngine/model/SkinCollectionItems.h"

namespace Nexel::AppEngine {

/// An item made of widgets.
class CSkinUICollectionItem : public CSkinItemBase {
public:
    explicit CSkinUICollectionItem(ISkinUI& parent);
    ~CSkinUICollectionItem() override;

    CGUISkinData& GetSkinData() { return *m_data; }

    void DeleteWidgets() override;

private:
    /// Takes its widgets from the screen too.
    void DisconnectContent() override;
    void Close() override;

    ISkinUI& m_parent;
    std::unique_ptr<CGUISkinData> m_data;
};

/// Builds the items of a collection in the SKIN section: as if they were written in the place of the element, one behind the other. If
/// something is wrong in them, the user is told at once.
class CSkinUICollectionItemFactory : public TSkinCollectionItems<CSkinUICollectionItem> {
public:
    /// `handler`: the one that reads the skin, at the end of the collection's element. `parent`: what the items belong to; it must
    /// outlive them.
    CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, ISkinUI& parent, std::unique_ptr<IParsedTemplate> content);
    ~CSkinUICollectionItemFactory() override;

    /// While there is one, the items' widgets open together with its own; otherwise at once.
    void SetParentHandler(CSkinUIElementsHandler* handler) { m_handler = handler; }

    void BeginCountChange(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) override { BuildItem(index, attributes, false); }
    void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) override {
        BuildItem(index, attributes, true);
    }
    void DeleteItem(int index) override;
    void EndCountChange(int delta) override;

private:
    class C3DItems;

    void BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile);
    /// What is around the items goes, before the collection itself does.
    void LeavePlace();

    Core::CLife m_life;
    ISkinUI& m_parent;
    CItemContent m_content;
    Graphics::CGraphicResourcesManager& m_resources;
    CSkinUIElementsHandler* m_handler;
    CSkinUIElementsHandler::CHandlerState m_place;
    /// In a 3D view, which owns it.
    C3DItems* m_items3D = nullptr;
    /// Nothing is built any more.
    bool m_left = false;
    bool m_layoutWasActive = false;
};

}
