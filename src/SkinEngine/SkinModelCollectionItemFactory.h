#pragma once

#include <memory>

#include "SkinEngine/Forward.h"
#include "SkinEngine/ItemContent.h"
#include "SkinEngine/model/SkinCollectionItems.h"
#include "SkinEngine/model/SkinModelCollectionItem.h"

namespace Nexel::AppEngine {

/// Builds the items of a collection in the MODEL section: each from the recorded content, with a model of its own. Problems
/// in it are not reported.
class CSkinModelCollectionItemFactory : public TSkinCollectionItems<CSkinModelCollectionItem> {
public:
    /// The parent knows the items' objects too. It must outlive them. `recorder`: the parser that has just recorded the
    /// content.
    CSkinModelCollectionItemFactory(ISkinModel& parent, std::unique_ptr<IParsedTemplate> content, CSkinParser& recorder);

    void CreateItem(int index, const Containers::IConstNamedAttributes& attributes) override;
    void PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) override;

private:
    void BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile);

    ISkinModel& m_parent;
    CItemContent m_content;
};

}
