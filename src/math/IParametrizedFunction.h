#pragma once

#include "core/IIterator.h"
#include "math/IFunction.h"

namespace Nexel::Math {

/// A compiled formula with names that its user binds to numbers and functions, as often as they change. The function
/// follows at once. A name that was never bound is 0, the identity, or the average of its two arguments.
///
/// There is no lock: nobody may evaluate the function while a name is bound.
template <class T>
class TIParametrizedFunction {
public:
    /// Belongs to this object.
    virtual const T* GetFunction() const = 0;

    // Functions are copied. False when the formula does not use the name in this role.
    virtual bool SetConstantParameter(const char* name, double value) = 0;
    virtual bool SetFunctionParameter(const char* name, const IFunction& function) = 0;
    virtual bool SetBinaryFunctionParameter(const char* name, const IBinaryFunction& function) = 0;

    // Each name once, in no particular order. The caller deletes the iterator, before this object.
    virtual Containers::IConstValueIterator<const char*>* CreateConstantParameterNamesIterator() const = 0;
    virtual Containers::IConstValueIterator<const char*>* CreateFunctionParameterNamesIterator() const = 0;
    virtual Containers::IConstValueIterator<const char*>* CreateBinaryFunctionParameterNamesIterator() const = 0;

    virtual ~TIParametrizedFunction() = default;
};

}
