#pragma once

#include "core/TypeInfo.h"
#include "math/IFunction.h"

namespace Nexel::Math {

/// What every function class answers alike: derive class C from `TFunctionClass<C, I>` in place of its interface I, and
/// give it a type name, an identifier and a copy constructor that makes an independent copy. Its unit registers it with
/// `Runtime::TStaticFactory<C, I>::Register()`, so that documents can create it.
template <class C, class I>
class TFunctionClass : public virtual I {
public:
    const char* GetTypeId() const override { return Runtime::TypeIdOf<C>(); }
    I* Clone() const override { return new C(static_cast<const C&>(*this)); }
};

}
