#pragma once

#include <memory>

#include "core/MemDataObject.h"
#include "SkinEngine/Forward.h"
#include "SkinEngine/IParsedTemplate.h"

namespace Nexel::AppEngine {

/// What the element of a collection holds, to be read again for each item as if it stood in the skin's file.
class CItemContent {
public:
    /// `recorder`: the parser that has just recorded the elements.
    CItemContent(CSkinParser& recorder, std::unique_ptr<IParsedTemplate> elements);

    /// Hands the elements to a new parser, whose commands are registered and build the item. False when a limit has stopped it.
    bool Replay(CSkinParser& parser, const Containers::IConstNamedAttributes& arguments, CSkinItemBase& item);

private:
    std::unique_ptr<IParsedTemplate> m_elements;
    Serialization::CMemDataObject m_parserState;
    std::shared_ptr<CSkinBudget> m_budget;
};

}
