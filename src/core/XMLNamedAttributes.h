#pragma once

#include "core/NamedAttributes.h"

#include <xercesc/util/XercesDefs.hpp>

namespace Nexel::AppEngine {

/// The attributes that the XML parser reports for an element, as UTF-8 texts of their own.
class CXMLNamedAttributes : public Containers::CNamedAttributes {
public:
    using CNamedAttributes::SetAttribute;
    virtual void SetAttribute(const XMLCh* name, const XMLCh* value);
};

}
