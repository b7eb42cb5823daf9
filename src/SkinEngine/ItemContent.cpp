#include "SkinEngine/ItemContent.h"

#include "SkinEngine/SkinParser.h"

namespace Nexel::AppEngine {

CItemContent::CItemContent(CSkinParser& recorder, std::unique_ptr<IParsedTemplate> elements)
    : m_elements(std::move(elements)), m_budget(recorder.GetBudget()->CreateShare()) {
    recorder.GetPublicState().Serialize(m_parserState);
}

void CItemContent::Replay(CSkinParser& parser, const Containers::IConstNamedAttributes& arguments) {
    parser.GetPublicState().DeSerialize(m_parserState);
    parser.SetBudget(m_budget->CreateShare());
    m_elements->Instantiate(arguments, parser)->Replay();
}

}
