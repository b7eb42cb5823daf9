#include "SkinEngine/ItemContent.h"

#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/SkinItemBase.h"

namespace Nexel::AppEngine {

CItemContent::CItemContent(CSkinParser& recorder, std::unique_ptr<IParsedTemplate> elements)
    : m_elements(std::move(elements)), m_budget(recorder.GetBudget()) {
    recorder.GetPublicState().Serialize(m_parserState);
}

bool CItemContent::Replay(CSkinParser& parser, const Containers::IConstNamedAttributes& arguments, CSkinItemBase& item) {
    parser.GetPublicState().DeSerialize(m_parserState);
    parser.SetBudget(std::make_shared<CSkinBudget>(m_budget));
    item.SetBudget(parser.GetBudget());
    parser.Spend(CSkinBudget::kItem);
    m_elements->Instantiate(arguments, parser)->Replay();
    return !parser.HasStopped();
}

}
