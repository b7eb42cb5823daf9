#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/MemMessageLog.h"
#include "SkinEngine/ItemContent.h"
#include "SkinEngine/elements/SkinUIElementsHandler.h"
#include "SkinEngine/model/SkinCollectionItems.h"

namespace Nexel::AppEngine {

/// An item made of widgets, with a model of its own, whose objects the skin's model knows too. Both are switched on and off together.
class CSkinUICollectionItem : public ISkinCollectionItem {
public:
    explicit CSkinUICollectionItem(ISkinUI& parent);
    ~CSkinUICollectionItem() override;

    CGUISkinData& GetSkinData() { return *m_data; }

    /// For the time when everything in it is connected.
    void FollowParent();

    /// Takes the item's widgets from the screen, and its objects out of the skin's model.
    void Disconnect() override;

private:
    void UpdateEnabled();

    ISkinUI& m_parent;
    std::unique_ptr<CGUISkinData> m_data;
    Core::TCommand<CSkinUICollectionItem> m_onParentEnabled{this, &CSkinUICollectionItem::UpdateEnabled};
    std::optional<CoreUtilities::CCallbackHelper> m_parentListener;
};

/// Builds the items of a collection in the SKIN section: in the place of the element, one behind the other. If something is wrong in
/// them, the user is told at once, but only once, and only of the first few collections of a skin.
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
    class C3DItem;
    using CState = CSkinUIElementsHandler::CHandlerState;

    /// Where the items are.
    struct SPlaces {
        CState GetStart() const;
        CState GetEnd() const { return states.size() == 1 ? GetStart() : states.back(); }

        /// At the element, and after each item.
        std::vector<CState> states;
        /// Those of a collection directly before this one.
        std::shared_ptr<const SPlaces> previous;
    };

    void BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile);
    /// What is around the items goes, before the collection itself does.
    void LeavePlaces();

    std::shared_ptr<const void> m_life = std::make_shared<char>();
    ISkinUI& m_parent;
    CItemContent m_content;
    Graphics::CGraphicResourcesManager& m_resources;
    CSkinUIElementsHandler* m_handler;
    std::shared_ptr<SPlaces> m_places = std::make_shared<SPlaces>();
    /// Nothing is built any more.
    bool m_left = false;
    bool m_layoutWasActive = false;
    /// Of all items that one change of the count has built.
    CoreUtilities::CMemMessageLog m_log;
    bool m_reported = false;
};

}
