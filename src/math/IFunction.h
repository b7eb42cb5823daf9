#pragma once

#include "core/ISerializable.h"

// Every mathematical value that the system exchanges is one of these three objects. Documents hold them in their
// polymorphic form: the class identifier, then the parameters.
//
// Functions are held with an owned flag: owned when they were created for their holder or came from `Clone`, else
// shared, such as the library functions of math/Function.h. Nothing here checks a domain; infinities and NaN reach
// the caller. Evaluating never changes an object, so several threads may do it at once.

namespace Nexel::Math {

/// y = f(x): curves, response curves, mappings.
class IFunction : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* kTypeName = "IFunction";
    static constexpr const char* kTypeId = "{EC7456EE-AA8C-421c-B49E-3E5CA6519665}";

    virtual double GetValue(double x) const = 0;

    /// A new object of the same class with equal parameters, owned by the caller and independent of this one.
    virtual IFunction* Clone() const = 0;
};

/// z = f(x, y): surfaces, and the rules that join two values.
class IBinaryFunction : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* kTypeName = "IBinaryFunction";
    static constexpr const char* kTypeId = "{C3FE0CFA-7AAC-413b-B803-A9B885B86EE1}";

    virtual double GetValue(double x, double y) const = 0;

    /// As `IFunction::Clone`.
    virtual IBinaryFunction* Clone() const = 0;
};

/// A number held as an object: constant formulas and parameters of composite functions.
class IConstant : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* kTypeName = "IConstant";
    static constexpr const char* kTypeId = "{EAD44198-7EE3-4880-BC12-476597EF40AA}";

    virtual double GetValue() const = 0;

    /// As `IFunction::Clone`.
    virtual IConstant* Clone() const = 0;
};

}
