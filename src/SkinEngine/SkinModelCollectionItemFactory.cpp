#include "SkinEngine/SkinModelCollectionItemFactory.h"

#include "core/MemMessageLog.h"
#include "core/NamedAttributes.h"
#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"

namespace Nexel::AppEngine {

CSkinModelCollectionItemFactory::CSkinModelCollectionItemFactory(ISkinModel& parent, std::unique_ptr<IParsedTemplate> content,
                                                                 CSkinParser& recorder)
    : m_parent(parent), m_content(recorder, std::move(content)) {}

void CSkinModelCollectionItemFactory::CreateItem(int index, const Containers::IConstNamedAttributes& attributes) {
    BuildItem(index, attributes, false);
}

void CSkinModelCollectionItemFactory::PreCompileItem(int index, const Containers::IConstNamedAttributes& attributes) {
    BuildItem(index, attributes, true);
}

void CSkinModelCollectionItemFactory::BuildItem(int index, const Containers::IConstNamedAttributes& attributes, bool preCompile) {
    auto item = std::make_unique<CSkinModelCollectionItem>(m_parent);
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser(log);
    CSkinModelFactory factory(log, parser, item->GetModel(), &m_parent);
    factory.SetEnablesModel(false);
    factory.ApplyRefreshAttributes(Containers::CNamedAttributes());
    if (!m_content.Replay(parser, attributes, *item))
        return CSkinItemBase::Remove(std::move(item));
    factory.FinishModel(preCompile);
    SetItem(index, std::move(item));
    if (!preCompile)
        GetItem(index)->FollowSkin();
}

}
