#pragma once

#include <memory>
#include <vector>

#include "core/MemDataObject.h"
#include "SkinEngine/Forward.h"
#include "SkinEngine/IParsedTemplate.h"
#include "SkinEngine/model/ISkinCollectionItemFactory.h"

namespace Nexel::AppEngine {

/// Builds the items of a collection in the MODEL section: each from the recorded content, with a model of its own. Problems
/// in it are not reported.
class CSkinModelCollectionItemFactory : public ISkinCollectionItemFactory {
public:
    /// The parent knows the items' objects too. It must outlive them. `parserState`: that of the parser that recorded the
    /// content (`CSkinParser::GetPublicState`).
    CSkinModelCollectionItemFactory(ISkinModel& parent, std::unique_ptr<IParsedTemplate> content,
                                    const Serialization::ISerialize& parserState);
    ~CSkinModelCollectionItemFactory() override;

    int GetCount() const override { return static_cast<int>(m_items.size()); }
    void BeginCountChange(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) override;
    void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) override;
    void DeleteItem(int index) override;
    ISkinCollectionItem* GetItem(int index) const override;
    void EndCountChange(int delta) override;

private:
    void BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile);

    ISkinModel& m_parent;
    std::unique_ptr<IParsedTemplate> m_content;
    Serialization::CMemDataObject m_parserState;
    std::vector<std::unique_ptr<CSkinModelCollectionItem>> m_items;
};

}
