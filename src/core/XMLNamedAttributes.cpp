#include "core/XMLNamedAttributes.h"

#include <xercesc/util/TransService.hpp>

namespace Nexel::AppEngine {

void CXMLNamedAttributes::SetAttribute(const XMLCh* name, const XMLCh* value) {
    const xercesc::TranscodeToStr nameText(name, "UTF-8");
    const xercesc::TranscodeToStr valueText(value, "UTF-8");
    SetAttribute(reinterpret_cast<const char*>(nameText.str()), reinterpret_cast<const char*>(valueText.str()));
}

}
