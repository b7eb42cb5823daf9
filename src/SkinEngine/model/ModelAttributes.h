#pragma once

namespace Nexel::Containers {
class IConstNamedAttributes;
}

namespace Nexel::AppEngine {

// What attributes of skin elements mean. Keywords differ by letter case too.

/// A response curve by its keyword ("log3" ... "exp3"): its code in math/ResponseCurves.h, the linear one for anything else.
int GetResponseCurveAttribute(const Containers::IConstNamedAttributes& attributes, const char* name);

/// The value type (math/ValueType.h) of "boolean", "integer" and "enumeration"; real for anything else.
int GetParamTypeAttribute(const Containers::IConstNamedAttributes& attributes, const char* name);

}
