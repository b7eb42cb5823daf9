#pragma once

#include <memory>

#include "core/MemDataObject.h"
#include "SkinEngine/Forward.h"
#include "SkinEngine/IParsedTemplate.h"
#include "SkinEngine/model/SkinCollectionItems.h"
#include "SkinEngine/model/SkinModelCollectionItem.h"

namespace Nexel::AppEngine {

/// Builds the items of a collection in the MODEL section: each from the recorded content, with a model of its own. Problems
/// in it are not reported.
class CSkinModelCollectionItemFactory : public TSkinCollectionItems<CSkinModelCollectionItem> {
public:
    /// The parent knows the items' objects too. It must outlive them. `parserState`: that of the parser that recorded the
    /// content (`CSkinParser::GetPublicState`).
    CSkinModelCollectionItemFactory(ISkinModel& parent, std::unique_ptr<IParsedTemplate> content,
                                    const Serialization::ISerialize& parserState);

    void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) override;
    void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) override;

private:
    void BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile);

    ISkinModel& m_parent;
    std::unique_ptr<IParsedTemplate> m_content;
    Serialization::CMemDataObject m_parserState;
};

}
