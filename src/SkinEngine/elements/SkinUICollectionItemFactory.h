#pragma once

#include <memory>
#include <vector>

#include "core/MemDataObject.h"
#include "SkinEngine/IParsedTemplate.h"
#include "SkinEngine/elements/SkinUIElementsHandler.h"
#include "SkinEngine/model/ISkinCollectionItemFactory.h"

namespace Nexel::AppEngine {

class CSkinUICollectionItem;

/// Builds the items of a collection in the SKIN section: widgets in the place of the element, one item behind the other. Each has a
/// model of its own, whose objects the skin's model knows, too. What is wrong in an item is shown at once.
class CSkinUICollectionItemFactory : public ISkinCollectionItemFactory {
public:
    /// `handler`: the one that reads the skin, at the end of the collection's element. `parent`: what the items belong to; it must
    /// outlive them.
    CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler, ISkinUI& parent, std::unique_ptr<IParsedTemplate> content);
    ~CSkinUICollectionItemFactory() override;

    /// Where the widgets wait that are built while the skin itself is; none afterwards: they open at once.
    void SetParentHandler(ISkinWidgetOpenList* openList) { m_openList = openList; }

    int GetCount() const override { return static_cast<int>(m_items.size()); }
    void BeginCountChange(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) override;
    void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) override;
    void DeleteItem(int index) override;
    ISkinCollectionItem* GetItem(int index) const override;
    void EndCountChange(int delta) override;

private:
    using CState = CSkinUIElementsHandler::CHandlerState;

    void BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile);
    /// Before the item of that index.
    CState GetState(int index) const;

    ISkinUI& m_parent;
    std::unique_ptr<IParsedTemplate> m_content;
    Graphics::CGraphicResourcesManager& m_resources;
    Serialization::CMemDataObject m_parserState;
    ISkinWidgetOpenList* m_openList;
    /// The collection directly before this one, if there is one: its items come first, whenever they are built.
    const CSkinUICollectionItemFactory* m_previous = nullptr;
    /// At the element, and after each item.
    std::vector<CState> m_states;
    std::vector<std::unique_ptr<CSkinUICollectionItem>> m_items;
    bool m_layoutWasActive = false;
};

}
